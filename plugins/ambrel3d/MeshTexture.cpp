#include "plugins/ambrel3d/MeshTexture.h"

#include <algorithm>
#include <bit>
#include <chrono>

namespace ambrel {

void TextureLevel::CopyEdgesToBorder() {
    for (int y = 0; y < size_; ++y) std::copy_n(Row(y), Border, Row(y) + size_);
    for (int y = 0; y < Border; ++y) std::copy_n(Row(y), PixelsPerRow(), Row(size_ + y));
}

int MeshTexture::TextureSizeFor(int width, int height) {
    const int longer = std::clamp(std::max(width, height), 2, LargestSize);
    return longer > 256 ? longer : static_cast<int>(std::bit_ceil(static_cast<unsigned>(longer)));
}

const TextureLevel* MeshTexture::FindReducedCopy(float pixels) const {
    // Also accept a copy with slightly too few pixels. The next larger copy would have too many and flicker.
    const float least = pixels * SharpEnough;
    const auto tooSmall = std::ranges::find_if(read_.levels, [least](const TextureLevel& level) {
        return static_cast<float>(level.Size()) < least;
    });
    if (tooSmall != read_.levels.begin()) return &tooSmall[-1];
    return IsEmpty() ? nullptr : &LargestTextureLevel();
}

void MeshTexture::SetPendingRead(std::future<ReadTexture> reading, int size) {
    reading_ = std::move(reading);
    readingSize_ = size;
}

bool MeshTexture::IsReady() const {
    return reading_.valid() && reading_.wait_for(std::chrono::seconds(0)) != std::future_status::timeout;
}

void MeshTexture::Take(bool waits) {
    if (!reading_.valid() || (!waits && !IsReady())) return;
    ReadTexture read = reading_.get();
    // If the file can no longer be read, keep the old picture.
    if (read.levels.empty() && !IsEmpty())
        read_.isWhole = true;
    else
        read_ = std::move(read);
}

void MeshTexture::DiscardTextureContents() {
    Take(true);
    read_ = {.levels = {}, .isWhole = false};
    isShared_ = false;
}

size_t MeshTexture::Memory() const {
    size_t pixels = 0;
    for (const TextureLevel& level : read_.levels) pixels += static_cast<size_t>(level.Size()) * level.Size();
    const auto size = static_cast<size_t>(PendingTextureSize());
    return std::max(pixels, size * size * 4 / 3) * sizeof(uint32_t);
}

RenderTarget MeshTexture::Surface() {
    isShared_ = true;
    // Remove the smaller copies of the texture, because they would not contain what is drawn into it later.
    read_.levels.resize(1, TextureLevel(2));
    read_.isWhole = true;
    TextureLevel& level = read_.levels.front();
    return {.pixels = reinterpret_cast<uint8_t*>(level.Row(0)),
            .pitch = level.PixelsPerRow() * static_cast<int>(sizeof(uint32_t)),
            .width = level.Size(),
            .height = level.Size()};
}

} // namespace ambrel
