#pragma once

#include "engine/display/PixelFormat.h"

#include <cstdint>
#include <cstring>

/// Pixel loops, written once for all depths. All of them are plain loops over whole rows without a branch
/// inside, which compilers turn into vector code.
///
/// Weights are 8 bits and products are shifted by 8, so that an opacity of 255 is not quite opaque; callers
/// know and stored pictures of presentations rely on it.

/// The next loop may read and write the same row: each turn touches its own pixel only.
#ifdef __clang__
#define AMBREL_PIXEL_LOOP _Pragma("clang loop vectorize(assume_safety)")
#else
#define AMBREL_PIXEL_LOOP _Pragma("GCC ivdep")
#endif

namespace ambrel {

/// A 24-bit pixel as it lies in memory.
struct Bytes3 {
    uint8_t byte[3];
    friend bool operator==(const Bytes3&, const Bytes3&) = default;
};

template <typename Pixel>
Pixel PixelFromValue(uint32_t value) {
    if constexpr (std::is_same_v<Pixel, Bytes3>)
        return {{uint8_t(value), uint8_t(value >> 8), uint8_t(value >> 16)}};
    else
        return static_cast<Pixel>(value);
}

/// out = a where the source is not the key, else b.
template <typename Pixel>
void SelectRow(Pixel* out, const Pixel* source, Pixel key, const Pixel* a, const Pixel* b, int count) {
    AMBREL_PIXEL_LOOP
    for (int i = 0; i < count; ++i) out[i] = source[i] == key ? b[i] : a[i];
}

/// Eight bits a channel, every byte alike.
template <typename PixelType>
struct ByteChannels {
    using Pixel = PixelType;

    explicit ByteChannels(const PixelFormat&) {}

    /// out = (a * weight + b * (255 - weight)) >> 8
    void Mix(Pixel* out, const Pixel* a, const Pixel* b, int weight, int count) const {
        auto* o = reinterpret_cast<uint8_t*>(out);
        auto* x = reinterpret_cast<const uint8_t*>(a);
        auto* y = reinterpret_cast<const uint8_t*>(b);
        const uint16_t wx = weight;
        const uint16_t wy = 255 - weight;
        const int bytes = count * static_cast<int>(sizeof(Pixel));
        AMBREL_PIXEL_LOOP
        for (int i = 0; i < bytes; ++i) o[i] = static_cast<uint16_t>(x[i] * wx + y[i] * wy) >> 8;
    }

    /// The same with a weight for each pixel, out of 256.
    void MixEach(Pixel* out, const Pixel* a, const Pixel* b, const uint8_t* weights, int count) const {
        constexpr int Size = sizeof(Pixel);
        auto* o = reinterpret_cast<uint8_t*>(out);
        auto* x = reinterpret_cast<const uint8_t*>(a);
        auto* y = reinterpret_cast<const uint8_t*>(b);
        AMBREL_PIXEL_LOOP
        for (int i = 0; i < count; ++i) {
            const uint16_t w = weights[i];
            for (int c = 0; c < Size; ++c, ++o, ++x, ++y)
                *o = static_cast<uint16_t>(*x * w + *y * (256 - w)) >> 8;
        }
    }
};

/// 5-6-5 (GreenBits 6) and 5-5-5 (GreenBits 5).
template <int GreenBits>
struct PackedChannels {
    using Pixel = uint16_t;
    static constexpr int RedShift = 5 + GreenBits;
    static constexpr uint16_t GreenMax = (1 << GreenBits) - 1;

    explicit PackedChannels(const PixelFormat&) {}

    void Mix(Pixel* out, const Pixel* a, const Pixel* b, int weight, int count) const {
        const uint16_t wa = weight;
        const uint16_t wb = 255 - weight;
        AMBREL_PIXEL_LOOP
        for (int i = 0; i < count; ++i) {
            const uint16_t p = a[i];
            const uint16_t q = b[i];
            const uint16_t red = uint16_t((p >> RedShift) * wa + (q >> RedShift) * wb) >> 8;
            const uint16_t green = uint16_t((p >> 5 & GreenMax) * wa + (q >> 5 & GreenMax) * wb) >> 8;
            const uint16_t blue = uint16_t((p & 31) * wa + (q & 31) * wb) >> 8;
            out[i] = red << RedShift | green << 5 | blue;
        }
    }

    /// Weights 0 and 255 give exactly one side: the sums are divided by 31 and 63, not by 32 and 64.
    void MixEach(Pixel* out, const Pixel* a, const Pixel* b, const uint8_t* weights, int count) const {
        constexpr uint16_t GreenWeightMax = GreenMax;
        constexpr int GreenDown = GreenBits - 5; // halves a 6-bit green, so that its products fit 16 bits
        AMBREL_PIXEL_LOOP
        for (int i = 0; i < count; ++i) {
            const uint16_t p = a[i];
            const uint16_t q = b[i];
            const uint16_t w = weights[i] >> 3;
            const uint16_t v = 31 - w;
            const uint16_t wg = weights[i] >> (8 - GreenBits);
            const uint16_t vg = GreenWeightMax - wg;
            const uint16_t red = (p >> RedShift & 31) * w + (q >> RedShift & 31) * v + 16;
            const uint16_t blue = (p & 31) * w + (q & 31) * v + 16;
            constexpr uint16_t GreenPlace = GreenMax << (5 - GreenDown);
            const uint16_t green =
                (p >> GreenDown & GreenPlace) * wg + (q >> GreenDown & GreenPlace) * vg + 0x200;
            out[i] = uint16_t(red + (red >> 5)) >> 5 << RedShift |
                     (uint16_t(green + (green >> GreenBits)) >> 5 & GreenMax << 5) |
                     uint16_t(blue + (blue >> 5)) >> 5;
        }
    }
};

/// Any other 16-bit layout: green moves to the upper half of 32 bits, and 5-bit weights keep the channels
/// from running into each other.
struct SpreadChannels {
    using Pixel = uint16_t;

    explicit SpreadChannels(const PixelFormat& format) : green(format.greenMask) {}

    uint32_t Spread(uint32_t pixel) const { return ((pixel & green) << 16 | pixel) & ~green; }
    uint16_t Mixed(uint32_t a, uint32_t b, uint32_t wa, uint32_t wb) const {
        const uint32_t sum = (Spread(a) * wa + Spread(b) * wb) >> 5;
        return (sum >> 16 & green) | (sum & ~green);
    }

    void Mix(Pixel* out, const Pixel* a, const Pixel* b, int weight, int count) const {
        const uint32_t w = weight * 32 / 255;
        AMBREL_PIXEL_LOOP
        for (int i = 0; i < count; ++i) out[i] = Mixed(a[i], b[i], w, 32 - w);
    }
    void MixEach(Pixel* out, const Pixel* a, const Pixel* b, const uint8_t* weights, int count) const {
        AMBREL_PIXEL_LOOP
        for (int i = 0; i < count; ++i) out[i] = Mixed(a[i], b[i], weights[i] >> 3, (256 - weights[i]) >> 3);
    }

    uint32_t green;
};

/// Calls `run` with the channel arithmetic of a format; not at all for 8 bits, which hold no colours to mix.
template <typename Run>
void WithChannels(const PixelFormat& format, Run&& run) {
    switch (format.bytesPerPixel) {
    case 2:
        if (format.GetFormatCode() == 1)
            run(PackedChannels<6>(format));
        else if (format.GetFormatCode() == 2)
            run(PackedChannels<5>(format));
        else
            run(SpreadChannels(format));
        break;
    case 3: run(ByteChannels<Bytes3>(format)); break;
    case 4: run(ByteChannels<uint32_t>(format)); break;
    default: break;
    }
}

/// Calls `run` with a value of the type that holds one pixel.
template <typename Run>
void WithPixelType(int bytesPerPixel, Run&& run) {
    switch (bytesPerPixel) {
    case 1: run(uint8_t()); break;
    case 2: run(uint16_t()); break;
    case 3: run(Bytes3()); break;
    case 4: run(uint32_t()); break;
    default: break;
    }
}

} // namespace ambrel
