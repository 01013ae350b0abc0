#include "plugins/ambrel3d/MeshTexture.h"

#include <algorithm>
#include <bit>

namespace ambrel {

namespace {

int SizeFor(int width, int height) {
    const int longer = std::clamp(std::max(width, height), 2, MeshTexture::LargestSize);
    return longer > 256 ? longer : static_cast<int>(std::bit_ceil(static_cast<unsigned>(longer)));
}

} // namespace

MeshTexture::MeshTexture(int width, int height)
    : size_(SizeFor(width, height)), pixels_(static_cast<size_t>(Pitch()) * Pitch()) {}

void MeshTexture::RepeatEdges() {
    for (int y = 0; y < size_; ++y) std::copy_n(Row(y), Border, Row(y) + size_);
    for (int y = 0; y < Border; ++y) std::copy_n(Row(y), Pitch(), Row(size_ + y));
}

RenderTarget MeshTexture::Surface() {
    isShared_ = true;
    return {.pixels = reinterpret_cast<uint8_t*>(pixels_.data()),
            .pitch = Pitch() * static_cast<int>(sizeof(uint32_t)),
            .width = size_,
            .height = size_};
}

} // namespace ambrel
