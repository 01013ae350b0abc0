#include "bench/Compare.h"
#include "engine/display/Bitmap.h"

#include <cstring>
#include <pixman.h>

namespace ambrel {

namespace {

struct Image {
    Image(pixman_format_code_t format, Bitmap& bitmap)
        : image(pixman_image_create_bits(format, bitmap.GetWidth(), bitmap.GetHeight(),
                                         reinterpret_cast<uint32_t*>(bitmap.GetPixels()),
                                         bitmap.GetPitch())) {}
    explicit Image(pixman_color_t colour) : image(pixman_image_create_solid_fill(&colour)) {}
    ~Image() { pixman_image_unref(image); }
    pixman_image_t* image;
};

/// Three bitmaps of a size and depth; every seventh group of the source's pixels is transparent.
class Pictures {
public:
    Pictures(int width, int height, int depth) {
        for (Bitmap* bitmap : {&source, &dest, &mask}) {
            bitmap->Create({.width = width, .height = height, .depth = bitmap == &mask ? 8 : depth});
            bitmap->Lock();
        }
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x) {
                const bool open = (x / 5 + y / 3) % 7 == 0;
                const Colour colour = open ? Key : Colour(x, y, x ^ y);
                source.SetPixel(x, y, source.ColourToPixel(colour) | (open || depth != 32 ? 0 : 0xFF000000));
                dest.SetPixelColour(x, y, Colour(y, x, 90));
                mask.SetPixel(x, y, open ? 0 : 255);
            }
    }
    static constexpr Colour Key{0, 0, 0};
    Bitmap source, dest, mask;
};

int Repeats(const benchmark::State& state) {
    return state.range(0) < 100 ? 200 : 1;
}

void Copy(benchmark::State& state) {
    Pictures p(static_cast<int>(state.range(0)), static_cast<int>(state.range(1)),
               static_cast<int>(state.range(2)));
    Compare(
        state, [&] { p.dest.Blit(p.source); },
        [&] {
            const size_t size = size_t(p.source.GetWidth()) * p.source.GetBytesPerPixel();
            for (int y = 0; y < p.source.GetHeight(); ++y)
                std::memcpy(p.dest.GetPixelAddress(0, y), p.source.GetPixelAddress(0, y), size);
        },
        Repeats(state));
}

/// `mode` against a composition of the same pixels; shadows are drawn through the mask.
void Blend(benchmark::State& state, uint32_t mode, const BlitParams& params) {
    const int depth = static_cast<int>(state.range(2));
    Pictures p(static_cast<int>(state.range(0)), static_cast<int>(state.range(1)), depth);
    const bool keyed = mode & BLIT_SRCKEY;
    const bool shadow = mode & BLIT_SHADOW;
    const auto destFormat = depth == 16 ? PIXMAN_r5g6b5 : PIXMAN_x8r8g8b8;
    const auto sourceFormat = depth == 16 ? PIXMAN_r5g6b5 : keyed ? PIXMAN_a8r8g8b8 : PIXMAN_x8r8g8b8;
    const Image source(sourceFormat, p.source);
    const Image dest(destFormat, p.dest);
    const Image mask(PIXMAN_a8, p.mask);
    const Image half(pixman_color_t{0, 0, 0, 0x8000});
    const Image dark(pixman_color_t{0x1000, 0x1000, 0x1000, 0x8000});
    const bool throughMask = shadow || (depth == 16 && keyed);
    pixman_image_t* const maskImage = throughMask ? mask.image : mode & BLIT_ALPHA ? half.image : nullptr;
    const int width = p.source.GetWidth();
    const int height = p.source.GetHeight();
    Compare(
        state, [&] { p.dest.Blit(p.source, {}, {}, mode, params); },
        [&] {
            pixman_image_composite32(PIXMAN_OP_OVER, shadow ? dark.image : source.image, maskImage,
                                     dest.image, 0, 0, 0, 0, 0, 0, width, height);
        },
        Repeats(state));
}

/// 40 pictures that are soft everywhere, against half transparent blits of the same pictures without an
/// alpha channel. Target: 0.25 times as fast.
void SeeThrough(benchmark::State& state) {
    constexpr int Side = 150, Count = 40;
    Pictures p(Side, Side, 32);
    Bitmap frame, soft;
    frame.Create({.width = 1280, .height = 720, .depth = 32});
    soft.CloneFrom(p.source);
    soft.SetCoverage(true);
    for (int y = 0; y < Side; ++y)
        for (int x = 0; x < Side; ++x) soft.GetCoverageRow(y)[x] = static_cast<uint8_t>(x + y / 2);
    const auto drawAll = [&](const Bitmap& picture, uint32_t mode) {
        for (int i = 0; i < Count; ++i)
            frame.Blit(picture, {}, Rect(i * 27, i * 13, Side, Side), mode, {.alpha = 128});
    };
    Compare(
        state, [&] { drawAll(soft, BLIT_COPY); }, [&] { drawAll(p.source, BLIT_ALPHA); });
}

void Sizes(benchmark::internal::Benchmark* bench) {
    for (const int depth : {32, 16}) {
        bench->Args({1920, 1080, depth});
        bench->Args({64, 64, depth});
    }
}

const BlitParams Half = {
    .alpha = 128, .srcKey = Pictures::Key, .shadowAlpha = 128, .shadowColour = Colour(16, 16, 16)};

BENCHMARK(Copy)->Apply(Sizes);
BENCHMARK(SeeThrough);
BENCHMARK_CAPTURE(Blend, Translucent, BLIT_ALPHA, Half)->Apply(Sizes);
BENCHMARK_CAPTURE(Blend, Keyed, BLIT_SRCKEY, Half)->Apply(Sizes);
BENCHMARK_CAPTURE(Blend, KeyedTranslucent, BLIT_SRCKEY | BLIT_ALPHA, Half)->Apply(Sizes);
BENCHMARK_CAPTURE(Blend, TranslucentShadow, BLIT_SHADOW | BLIT_SRCKEY | BLIT_ALPHA, Half)->Apply(Sizes);

} // namespace

} // namespace ambrel
