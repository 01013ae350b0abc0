#include "plugins/ambrel3d/Rasteriser.h"

#include <algorithm>
#include <bit>
#include <cmath>

namespace ambrel {

namespace {

bool IsCanvas(const RenderTarget& target) {
    return target.bitsPerPixel == 32 && target.redMask == 0xFF0000 && target.greenMask == 0xFF00 &&
           target.blueMask == 0xFF && target.pitch % 4 == 0 &&
           std::bit_cast<uintptr_t>(target.pixels) % 4 == 0;
}

/// Moves a colour channel to its position in another pixel format.
class ChannelPacker {
public:
    ChannelPacker(uint32_t mask, int from)
        : drop_(from + 8 - std::min(8, std::popcount(mask))), shift_(std::countr_zero(mask) & 31),
          mask_(mask) {}
    uint32_t operator()(uint32_t pixel) const { return pixel >> drop_ << shift_ & mask_; }

private:
    int drop_;
    int shift_;
    uint32_t mask_;
};

/// Returns twice the area of a triangle fan.
float AreaOf(std::span<const ScreenVertex> corners, float ScreenVertex::*across, float ScreenVertex::*down) {
    const ScreenVertex& first = corners[0];
    float area = 0;
    for (size_t i = 2; i < corners.size(); ++i) {
        const ScreenVertex &a = corners[i - 1], &b = corners[i];
        area += (a.*across - first.*across) * (b.*down - first.*down) -
                (b.*across - first.*across) * (a.*down - first.*down);
    }
    return std::fabs(area);
}

const TextureLevel* FindReducedCopy(const MeshTexture& texture, std::span<const ScreenVertex> corners) {
    if (!texture.HasReducedCopies()) return texture.FindReducedCopy(0);
    const float onScreen = AreaOf(corners, &ScreenVertex::x, &ScreenVertex::y);
    const float inTexture = AreaOf(corners, &ScreenVertex::u, &ScreenVertex::v);
    return texture.FindReducedCopy(inTexture > 0 ? std::sqrt(onScreen / inTexture)
                                                 : MeshTexture::LargestSize);
}

} // namespace

void Rasteriser::AllocateDepthBuffer(int width, int height) {
    nearness_.reserve(static_cast<size_t>(width) * height);
}

void Rasteriser::Begin(const RenderTarget& target, uint32_t clearColour, bool withDepth) {
    target_ = target;
    canvas_.width = target.width;
    canvas_.height = target.height;
    const size_t size = static_cast<size_t>(target.width) * target.height;
    if (IsCanvas(target)) {
        canvas_.pixels = reinterpret_cast<uint32_t*>(target.pixels);
        canvas_.rowLength = target.pitch / 4;
    } else {
        pixels_.resize(size);
        canvas_.pixels = pixels_.data();
        canvas_.rowLength = target.width;
    }
    for (int y = 0; y < target.height; ++y)
        std::fill_n(canvas_.pixels + y * canvas_.rowLength, target.width, clearColour);
    nearness_.assign(size, 0);
    canvas_.nearness = nearness_.data();
    hasDepth_ = withDepth;
    SetDepthWrites(true);
}

/// True if the corner is inside the picture. Returns false if a coordinate is not a number.
bool Rasteriser::IsInsidePicture(const ScreenVertex& corner) const {
    return corner.x >= 0 && corner.x <= static_cast<float>(canvas_.width - 1) && corner.y >= 0 &&
           corner.y <= static_cast<float>(canvas_.height - 1) && corner.nearness > 0;
}

void Rasteriser::DrawPolygon(std::span<const ScreenVertex> corners, const PolygonLook& look) {
    if (corners.size() < 3) return;
    for (const ScreenVertex& corner : corners)
        if (!IsInsidePicture(corner)) return;
    const TextureLevel* texture = look.texture ? FindReducedCopy(*look.texture, corners) : nullptr;
    TriangleFiller(canvas_, texture, look.flags, filtering_).FillConvexPolygon(corners);
}

void Rasteriser::End() {
    if (IsCanvas(target_)) return;
    const ChannelPacker red(target_.redMask, 16);
    const ChannelPacker green(target_.greenMask, 8);
    const ChannelPacker blue(target_.blueMask, 0);
    const int bytes = target_.bitsPerPixel / 8;
    const uint32_t* from = canvas_.pixels;
    for (int y = 0; y < target_.height; ++y) {
        uint8_t* to = target_.pixels + static_cast<ptrdiff_t>(y) * target_.pitch;
        for (int x = 0; x < target_.width; ++x, ++from) {
            const uint32_t pixel = red(*from) | green(*from) | blue(*from);
            for (int i = 0; i < bytes; ++i) *to++ = static_cast<uint8_t>(pixel >> (8 * i));
        }
    }
}

} // namespace ambrel
