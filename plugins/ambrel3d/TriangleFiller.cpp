#include "plugins/ambrel3d/TriangleFiller.h"

#include "engine/host/DrawnPixel.h"

#include <algorithm>
#include <cstring>

namespace ambrel {

namespace {

using Int4 = int32_t __attribute__((vector_size(16)));
using Short8 = uint16_t __attribute__((vector_size(16)));
using Byte8 = uint8_t __attribute__((vector_size(8)));
using Byte16 = uint8_t __attribute__((vector_size(16)));
using Long2 = uint64_t __attribute__((vector_size(16)));

/// Number of bits for a position within a texture. Higher bits are ignored, so that textures repeat.
constexpr int PlaceBits = 20;
constexpr float PlaceUnit = 1 << PlaceBits;
constexpr uint32_t PlaceMask = (1u << PlaceBits) - 1;

/// Loads two neighbouring pixels and converts their channels to 16 bits.
Short8 LoadPixels(const uint32_t* from) {
    uint64_t both;
    std::memcpy(&both, from, sizeof(both));
    const Byte16 bytes = reinterpret_cast<Byte16>(Long2{both, 0});
    const Byte16 wide =
        __builtin_shufflevector(bytes, Byte16{}, 0, 16, 1, 17, 2, 18, 3, 19, 4, 20, 5, 21, 6, 22, 7, 23);
    return reinterpret_cast<Short8>(wide);
}

void StorePixel(uint32_t* to, Short8 pixel) {
    const Byte8 bytes = __builtin_convertvector(pixel, Byte8);
    uint32_t value;
    std::memcpy(&value, &bytes, sizeof(value));
    *to = AvoidTransparentBlack(value, 255);
}

Short8 Spread(uint32_t value) {
    return Short8{} + static_cast<uint16_t>(value);
}

/// Returns a mixture of two pixels. `part` is the share of `to`, from 0 to 256. Intermediate values may
/// overflow, but the result is correct.
Short8 Mix(Short8 from, Short8 to, uint32_t part) {
    return ((from << 8) + (to - from) * Spread(part)) >> 8;
}

/// Divides the product of two channels by 255, rounded.
Short8 DivideBy255(Short8 product) {
    product += 128;
    return (product + (product >> 8)) >> 8;
}

Float4 ColourOf(uint32_t argb) {
    return Float4{float(argb & 0xFF), float(argb >> 8 & 0xFF), float(argb >> 16 & 0xFF), float(argb >> 24)};
}

Short8 ChannelsOf(Float4 colour) {
    const Float4 inside = ComponentMaximum(ComponentMinimum(colour + 0.5f, Float4{} + 255), Float4{});
    // Convert the numbers in three steps, each of which is a single processor instruction.
    const Short8 halves = reinterpret_cast<Short8>(__builtin_convertvector(inside, Int4));
    const Short8 low = __builtin_shufflevector(halves, halves, 0, 2, 2, 3, 4, 5, 6, 7);
    const Int4 both = reinterpret_cast<Int4>(__builtin_shufflevector(low, low, 0, 1, 2, 3, 4, 6, 6, 7));
    return reinterpret_cast<Short8>(__builtin_shufflevector(both, both, 0, 2, 0, 2));
}

int RoundUp(float value) {
    const int whole = static_cast<int>(value);
    return whole + (static_cast<float>(whole) < value);
}

} // namespace

/// An edge of a triangle. It always runs from the upper to the lower corner, so that neighbouring triangles
/// have exactly the same edge.
class TriangleFiller::Edge {
public:
    Edge(const Corner& top, const Corner& bottom)
        : x_(top.x), y_(top.y), slope_((bottom.x - top.x) / (bottom.y - top.y)) {}
    /// Returns the first pixel of a row that is not left of the edge.
    int FirstPixel(int row) const { return RoundUp(x_ + (static_cast<float>(row) - y_) * slope_); }

private:
    float x_;
    float y_;
    float slope_;
};

TriangleFiller::TriangleFiller(const Canvas& canvas, const TextureLevel* texture, uint32_t flags,
                               bool filtering)
    : canvas_(canvas) {
    if (!texture) return;
    texels_ = texture->Pixels();
    pitch_ = texture->PixelsPerRow();
    size_ = texture->Size();
    mixMask_ = filtering ? 0xFF : 0;
    // With interpolation, positions are measured from the centres of the texture pixels, not from their
    // edges. The difference is half a pixel.
    const float half = filtering ? PlaceUnit / 2 / size_ : 0;
    scale_ = Float4{PlaceUnit, PlaceUnit, 0, 0};
    shift_ = Float4{-half, -half, 1, 0};
    // Limit for the coordinates of a repeated texture. Much larger numbers could not be converted to
    // integers.
    constexpr float endless = PlaceUnit * 1000;
    const float last = PlaceUnit - PlaceUnit / size_;
    const bool clampU = flags & MeshMaterial::ClampU;
    const bool clampV = flags & MeshMaterial::ClampV;
    lowest_ = Float4{clampU ? 0 : -endless, clampV ? 0 : -endless, 0, 0};
    highest_ = Float4{clampU ? last : endless, clampV ? last : endless, 0, 0};
}

void TriangleFiller::FillConvexPolygon(std::span<const ScreenVertex> corners) {
    const bool blended =
        std::ranges::any_of(corners, [](const ScreenVertex& c) { return c.argb < 0xFF000000; });
    if (texels_) {
        blended ? Fill<true, true>(corners) : Fill<true, false>(corners);
    } else {
        blended ? Fill<false, true>(corners) : Fill<false, false>(corners);
    }
}

TriangleFiller::Corner TriangleFiller::Prepare(const ScreenVertex& vertex) const {
    const Float4 place = Float4{vertex.u, vertex.v, 0, 0} * scale_ + shift_;
    return {vertex.x, vertex.y, place * vertex.nearness, ColourOf(vertex.argb)};
}

template <bool Textured, bool Blended>
void TriangleFiller::Fill(std::span<const ScreenVertex> corners) {
    const Corner first = Prepare(corners[0]);
    Corner previous = Prepare(corners[1]);
    for (const ScreenVertex& vertex : corners.subspan(2)) {
        const Corner next = Prepare(vertex);
        FillTriangle<Textured, Blended>(first, previous, next);
        previous = next;
    }
}

template <bool Textured, bool Blended>
void TriangleFiller::FillTriangle(const Corner& a, const Corner& b, const Corner& c) {
    const Corner* top = &a;
    const Corner* middle = &b;
    const Corner* bottom = &c;
    if (middle->y < top->y) std::swap(middle, top);
    if (bottom->y < middle->y) std::swap(bottom, middle);
    if (middle->y < top->y) std::swap(middle, top);
    const int firstRow = RoundUp(top->y);
    const int middleRow = RoundUp(middle->y);
    const int endRow = RoundUp(bottom->y);
    if (firstRow == endRow) return;

    const float toMiddleX = middle->x - top->x;
    const float toMiddleY = middle->y - top->y;
    const float toBottomX = bottom->x - top->x;
    const float toBottomY = bottom->y - top->y;
    const float area = toMiddleX * toBottomY - toBottomX * toMiddleY;
    // A triangle with a smaller area than this is almost a line. The changes of its colour from pixel to
    // pixel would be extremely large, so they are set to 0.
    constexpr float sliver = 1e-4f;
    const Float4 scale = Float4{} + (std::fabs(area) > sliver ? 1 / area : 0);
    const auto slopes = [&](Float4 atTop, Float4 atMiddle, Float4 atBottom, Float4& alongX, Float4& alongY) {
        const Float4 toMiddle = (atMiddle - atTop) * scale;
        const Float4 toBottom = (atBottom - atTop) * scale;
        alongX = toMiddle * toBottomY - toBottom * toMiddleY;
        alongY = toBottom * toMiddleX - toMiddle * toBottomX;
    };
    slopes(top->place, middle->place, bottom->place, placeAlongX_, placeAlongY_);
    slopes(top->colour, middle->colour, bottom->colour, colourAlongX_, colourAlongY_);

    const Edge along(*top, *bottom);
    const bool middleIsRight = area > 0;
    if (firstRow < middleRow) {
        const Edge upper(*top, *middle);
        FillRows<Textured, Blended>(firstRow, middleRow, middleIsRight ? along : upper,
                                    middleIsRight ? upper : along, *top);
    }
    if (middleRow < endRow) {
        const Edge lower(*middle, *bottom);
        FillRows<Textured, Blended>(middleRow, endRow, middleIsRight ? along : lower,
                                    middleIsRight ? lower : along, *top);
    }
}

template <bool Textured, bool Blended>
void TriangleFiller::FillRows(int from, int to, const Edge& left, const Edge& right, const Corner& origin) {
    for (int row = from; row < to; ++row) {
        const int first = left.FirstPixel(row);
        const int end = right.FirstPixel(row);
        if (first >= end) continue;
        const float x = static_cast<float>(first) - origin.x;
        const float y = static_cast<float>(row) - origin.y;
        FillSpan<Textured, Blended>(canvas_.pixels + row * canvas_.rowLength + first,
                                    canvas_.nearness + static_cast<size_t>(row) * canvas_.width + first,
                                    end - first, origin.place + placeAlongX_ * x + placeAlongY_ * y,
                                    origin.colour + colourAlongX_ * x + colourAlongY_ * y);
    }
}

template <bool Textured, bool Blended>
void TriangleFiller::FillSpan(uint32_t* pixel, float* nearest, int count, Float4 place, Float4 colour) const {
    const auto sample = [this](Float4 at) {
        const Int4 whole =
            __builtin_convertvector(ComponentMaximum(ComponentMinimum(at, highest_), lowest_), Int4);
        const uint32_t x = (whole[0] & PlaceMask) * size_;
        const uint32_t y = (whole[1] & PlaceMask) * size_;
        const uint32_t right = x >> (PlaceBits - 8) & mixMask_;
        const uint32_t below = y >> (PlaceBits - 8) & mixMask_;
        const uint32_t* texel = texels_ + (y >> PlaceBits) * pitch_ + (x >> PlaceBits);
        const Short8 columns = Mix(LoadPixels(texel), LoadPixels(texel + pitch_), below);
        return Mix(columns, __builtin_shufflevector(columns, columns, 4, 5, 6, 7, 4, 5, 6, 7), right);
    };
    for (; count > 0; --count, ++pixel, ++nearest, place += placeAlongX_, colour += colourAlongX_) {
        const float nearness = place[2];
        if (nearness < *nearest) continue;
        if (canvas_.writesNearness) *nearest = nearness;
        Short8 shown = ChannelsOf(colour);
        const uint32_t alpha = shown[3];
        if constexpr (Textured) shown = DivideBy255(shown * sample(place * (1 / nearness)));
        if constexpr (Blended)
            shown = DivideBy255(shown * Spread(alpha) + LoadPixels(pixel) * Spread(255 - alpha));
        StorePixel(pixel, shown);
    }
}

} // namespace ambrel
