#include "bench/Compare.h"
#include "engine/display/Bitmap.h"
#include "engine/display/SmoothStretch.h"

#include <algorithm>
#include <cmath>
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

/// Source, destination and mask for drawing. All have the same size. Some pixels of the source are
/// transparent.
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
    CompareSpeed(
        state, [&] { p.dest.Blit(p.source); },
        [&] {
            const size_t size = size_t(p.source.GetWidth()) * p.source.GetBytesPerPixel();
            for (int y = 0; y < p.source.GetHeight(); ++y)
                std::memcpy(p.dest.GetPixelAddress(0, y), p.source.GetPixelAddress(0, y), size);
        },
        Repeats(state));
}

/// Compares the time of a drawing mode with that of the pixman library for the same pixels.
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
    CompareSpeed(
        state, [&] { p.dest.Blit(p.source, {}, {}, mode, params); },
        [&] {
            pixman_image_composite32(PIXMAN_OP_OVER, shadow ? dark.image : source.image, maskImage,
                                     dest.image, 0, 0, 0, 0, 0, 0, width, height);
        },
        Repeats(state));
}

/// Draws 40 transparent pictures with our code and with the pixman library, and compares the times. They
/// should be about the same. The pictures are either round with soft edges, or translucent everywhere.
void SeeThrough(benchmark::State& state, bool isCutOut) {
    constexpr int Side = 150, Count = 40;
    const int depth = static_cast<int>(state.range(0));
    Pictures p(Side, Side, depth), whole(1280, 720, depth), theirs(1280, 720, depth),
        premultiplied(Side, Side, 32);
    p.source.SetPixelOpacityEnabled(true);
    for (int y = 0; y < Side; ++y)
        for (int x = 0; x < Side; ++x) {
            const double edge = Side / 2.0 - std::hypot(x - Side / 2.0, y - Side / 2.0);
            const int covers =
                isCutOut ? std::clamp(static_cast<int>(edge * 128), 0, 255) : (x + y / 2) & 255;
            p.source.GetPixelOpacityRow(y)[x] = static_cast<uint8_t>(covers);
            const Colour colour = p.source.GetPixelColour(x, y);
            const auto part = [covers](int channel) { return static_cast<uint32_t>(channel * covers / 255); };
            const uint32_t pixel = static_cast<uint32_t>(covers) << 24 | part(colour.Red()) << 16 |
                                   part(colour.Green()) << 8 | part(colour.Blue());
            std::memcpy(premultiplied.source.GetPixelAddress(x, y), &pixel, sizeof(pixel));
        }
    const Image source(PIXMAN_a8r8g8b8, premultiplied.source);
    const Image dest(depth == 16 ? PIXMAN_r5g6b5 : PIXMAN_x8r8g8b8, theirs.dest);
    CompareSpeed(
        state,
        [&] {
            for (int i = 0; i < Count; ++i) whole.dest.Blit(p.source, {}, Rect(i * 27, i * 13, Side, Side));
        },
        [&] {
            for (int i = 0; i < Count; ++i)
                pixman_image_composite32(PIXMAN_OP_OVER, source.image, nullptr, dest.image, 0, 0, 0, 0,
                                         i * 27, i * 13, Side, Side);
        });
}

/// Measures scaling a picture of a film with 1920 x 1080 pixels. This should take less than half of a frame
/// at 60 Hz, because the player has other work, too. Also compares the time with bilinear scaling by pixman.
void Film(benchmark::State& state) {
    Pictures film(1920, 1080, 32);
    Pictures shown(static_cast<int>(state.range(0)), static_cast<int>(state.range(1)), 32);
    const Image source(PIXMAN_x8r8g8b8, film.source), dest(PIXMAN_x8r8g8b8, shown.source);
    const int width = shown.dest.GetWidth(), height = shown.dest.GetHeight();
    pixman_transform_t transform;
    pixman_transform_init_scale(&transform, pixman_double_to_fixed(1920.0 / width),
                                pixman_double_to_fixed(1080.0 / height));
    pixman_image_set_transform(source.image, &transform);
    pixman_image_set_filter(source.image, PIXMAN_FILTER_BILINEAR, nullptr, 0);
    CompareSpeed(
        state, [&] { StretchSmoothly(shown.dest, {}, film.source); },
        [&] {
            pixman_image_composite32(PIXMAN_OP_SRC, source.image, nullptr, dest.image, 0, 0, 0, 0, 0, 0,
                                     width, height);
        });
    constexpr double Frame = 1e6 / 60;
    state.counters["of_a_frame"] = state.counters["us"] / Frame;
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
BENCHMARK(Film)->Args({1280, 720})->Args({1600, 900})->Args({2560, 1440})->Args({3840, 2160});
BENCHMARK_CAPTURE(SeeThrough, CutOut, true)->Arg(32)->Arg(16);
BENCHMARK_CAPTURE(SeeThrough, Soft, false)->Arg(32)->Arg(16);
BENCHMARK_CAPTURE(Blend, Translucent, BLIT_ALPHA, Half)->Apply(Sizes);
BENCHMARK_CAPTURE(Blend, Keyed, BLIT_SRCKEY, Half)->Apply(Sizes);
BENCHMARK_CAPTURE(Blend, KeyedTranslucent, BLIT_SRCKEY | BLIT_ALPHA, Half)->Apply(Sizes);
BENCHMARK_CAPTURE(Blend, TranslucentShadow, BLIT_SHADOW | BLIT_SRCKEY | BLIT_ALPHA, Half)->Apply(Sizes);

} // namespace

} // namespace ambrel
