#pragma once

#include "engine/display/PixelFormat.h"

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <iterator>
#include <type_traits>

/// Functions that calculate with pixels of all formats. They process 16 bytes at a time, so that compilers
/// can use vector instructions.
///
/// In the usual pixel formats, pixels mixed with a constant opacity become slightly too dark: the sum of
/// their weights is 255, but the result is divided by 256. Existing presentations rely on this.
namespace ambrel {

/// A 24-bit pixel in memory.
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

using Block = uint16_t __attribute__((vector_size(16)));

inline Block LoadBlock(const void* from) {
    Block block;
    std::memcpy(&block, from, sizeof(block));
    return block;
}
inline void StoreBlock(void* to, Block block) {
    std::memcpy(to, &block, sizeof(block));
}

/// Finds the pixels of a block that have the colour `key`. In the result, all bits of these pixels are 1, and
/// all other bits are 0.
template <typename Pixel>
Block MaskPixelsOfColour(Block pixels, Pixel key) {
    typedef Pixel Pixels __attribute__((vector_size(16))); // g++ does not accept `using` here
    return reinterpret_cast<Block>(reinterpret_cast<Pixels>(pixels) == Pixels{} + key);
}

/// A pattern of equal pixels for filling areas, which is read in blocks of 16 bytes. With 24 bits per pixel,
/// a block ends within a pixel, so the next block begins with the rest of that pixel. After three blocks, the
/// pattern repeats.
template <typename Pixel>
class Plain {
public:
    explicit Plain(uint32_t value) { std::fill_n(pixels_, std::size(pixels_), PixelFromValue<Pixel>(value)); }
    Block At(int offset) const {
        const auto* bytes = reinterpret_cast<const uint8_t*>(pixels_);
        return LoadBlock(sizeof(Pixel) == 3 ? bytes + offset % sizeof(pixels_) : bytes);
    }

private:
    Pixel pixels_[(sizeof(Pixel) == 3 ? 3 : 1) * sizeof(Block) / sizeof(Pixel)];
};

/// Sets each pixel of the row `to` to the result of compose(from, to, offset in the row). If the pixel in
/// `from` has the value `key`, it is transparent, and the pixel in `to` stays unchanged. If `key` is null, no
/// pixel is transparent.
template <typename Pixel, typename Compose>
void ComposeRow(Pixel* to, const Pixel* from, int count, const Pixel* key, Compose&& compose) {
    constexpr int Size = sizeof(Block);
    if constexpr (std::is_same_v<Pixel, Bytes3>) {
        if (key) {
            // Calculate a group of pixels as if none were transparent. Then copy them one by one, except the
            // transparent ones.
            constexpr int Group = Size;
            for (int x = 0; x < count; x += Group) {
                const int part = std::min(Group, count - x);
                Bytes3 result[Group] = {};
                std::copy_n(to + x, part, result);
                ComposeRow<Bytes3>(result, from + x, part, nullptr, compose);
                for (int i = 0; i < part; ++i)
                    if (from[x + i] != *key) to[x + i] = result[i];
            }
            return;
        }
    }
    const auto block = [&](const void* source, void* dest, int offset) {
        const Block s = LoadBlock(source);
        const Block d = LoadBlock(dest);
        Block result = compose(s, d, offset);
        if constexpr (!std::is_same_v<Pixel, Bytes3>) {
            if (key) {
                const Block open = MaskPixelsOfColour(s, *key);
                result = (d & open) | (result & ~open);
            }
        }
        StoreBlock(dest, result);
    };
    const int bytes = count * static_cast<int>(sizeof(Pixel));
    auto* t = reinterpret_cast<uint8_t*>(to);
    auto* f = reinterpret_cast<const uint8_t*>(from);
    int i = 0;
    for (; i + Size <= bytes; i += Size) block(f + i, t + i, i);
    if (i == bytes) return;
    uint8_t source[Size] = {};
    uint8_t dest[Size] = {};
    std::memcpy(source, f + i, bytes - i);
    std::memcpy(dest, t + i, bytes - i);
    block(source, dest, i);
    std::memcpy(t + i, dest, bytes - i);
}

/// Calculates with pixel formats that have eight bits for each colour channel. All bytes are treated alike.
template <typename PixelType>
struct ByteChannels {
    using Pixel = PixelType;

    ByteChannels() = default;
    explicit ByteChannels(const PixelFormat&) {}

    /// Mixes two blocks of pixels with a constant weight. Returns (a * weight + b * (255 - weight)) >> 8 for
    /// each byte.
    static Block MixPixelBlocks(Block a, Block b, uint16_t weight) {
        const uint16_t rest = 255 - weight;
        const Block low = ((a & 0xFF) * weight + (b & 0xFF) * rest) >> 8;
        const Block high = ((a >> 8) * weight + (b >> 8) * rest) & 0xFF00;
        return low | high;
    }

    /// Mixes two blocks of pixels. There is a separate weight (0 to 256) for each 16-bit word. The result is
    /// b + (a - b) * weight / 256. Intermediate values may exceed 16 bits, but the final result is correct.
    static Block MixWithWeights(Block a, Block b, Block weights) {
        const Block low = ((b << 8) + ((a & 0xFF) - (b & 0xFF)) * weights) >> 8;
        const Block high = ((b & 0xFF00) + ((a >> 8) - (b >> 8)) * weights) & 0xFF00;
        return low | high;
    }
    /// Converts the opacity of pixels (0 to 255) into weights for MixWithWeights (0 to 256), so that an
    /// opacity of 255 is completely opaque.
    static Block OpacityToWeight(Block coverage) {
        if constexpr (std::is_same_v<Pixel, uint32_t>) return coverage + (coverage >> 7);
        return coverage + ((coverage + 1) >> 8);
    }
};

/// Calculates with 16-bit pixels: 5 bits for red, GreenBits (5 or 6) for green, and 5 for blue.
template <int GreenBits>
struct PackedChannels {
    using Pixel = uint16_t;
    static constexpr int RedShift = 5 + GreenBits;
    static constexpr uint16_t GreenMax = (1 << GreenBits) - 1;

    explicit PackedChannels(const PixelFormat&) {}

    static Block MixPixelBlocks(Block a, Block b, uint16_t weight) {
        const uint16_t rest = 255 - weight;
        const Block red = ((a >> RedShift) * weight + (b >> RedShift) * rest) >> 8;
        const Block green = ((a >> 5 & GreenMax) * weight + (b >> 5 & GreenMax) * rest) >> 8;
        const Block blue = ((a & 31) * weight + (b & 31) * rest) >> 8;
        return red << RedShift | green << 5 | blue;
    }

    /// Mixes two blocks of pixels with a separate weight for each pixel. A weight of 0 returns exactly the
    /// pixel of `b`, and the largest weight exactly that of `a`.
    static Block MixWithWeights(Block a, Block b, Block weights) {
        // If green has 6 bits, move it one bit to the right. Otherwise, the products would not fit into 16
        // bits.
        constexpr int GreenDown = GreenBits - 5;
        constexpr uint16_t GreenPlace = GreenMax << (5 - GreenDown);
        constexpr uint16_t GreenPlaceInPixel = GreenMax << 5;
        const Block w = weights >> 3, v = 31 - w;
        const Block wg = weights >> (8 - GreenBits), vg = GreenMax - wg;
        const Block red = (a >> RedShift & 31) * w + (b >> RedShift & 31) * v + 16;
        const Block blue = (a & 31) * w + (b & 31) * v + 16;
        const Block green = (a >> GreenDown & GreenPlace) * wg + (b >> GreenDown & GreenPlace) * vg + 0x200;
        return (red + (red >> 5)) >> 5 << RedShift |
               ((green + (green >> GreenBits)) >> 5 & GreenPlaceInPixel) | (blue + (blue >> 5)) >> 5;
    }
    static Block OpacityToWeight(Block coverage) { return coverage; }
};

/// Calculates with unusual 16-bit formats. All colour channels of a pixel are multiplied by its weight at
/// once, in a 32-bit number. Green is moved to the upper half of this number, so that the channels do not
/// overlap.
struct SpreadChannels {
    using Pixel = uint16_t;

    explicit SpreadChannels(const PixelFormat& format) : green(format.greenMask) {}

    uint32_t SpreadColourChannels(uint32_t pixel) const { return ((pixel & green) << 16 | pixel) & ~green; }
    uint16_t MixTwoPixels(uint32_t a, uint32_t b, uint32_t wa, uint32_t wb) const {
        const uint32_t sum = (SpreadColourChannels(a) * wa + SpreadColourChannels(b) * wb) >> 5;
        return (sum >> 16 & green) | (sum & ~green);
    }

    Block MixPixelBlocks(Block a, Block b, uint16_t weight) const {
        const uint32_t w = weight * 32 / 255;
        for (int i = 0; i < 8; ++i) a[i] = MixTwoPixels(a[i], b[i], w, 32 - w);
        return a;
    }
    Block MixWithWeights(Block a, Block b, Block weights) const {
        for (int i = 0; i < 8; ++i) a[i] = MixTwoPixels(a[i], b[i], weights[i] >> 3, (256 - weights[i]) >> 3);
        return a;
    }
    static Block OpacityToWeight(Block coverage) { return coverage + ((coverage + 1) >> 8); }

    uint32_t green;
};

/// Returns x / 255, rounded, for x up to 255 * 255.
constexpr uint16_t DividedBy255(uint16_t x) {
    x += 128;
    return static_cast<uint16_t>(x + (x >> 8)) >> 8;
}

/// Number of pixels that are mixed together if each pixel has its own weight.
constexpr int GroupSize = 8;

/// Mixes a group of pixels. `weights` contains one weight for each pixel.
template <typename Channels>
void MixPixelGroup(const Channels& channels, typename Channels::Pixel* out, const typename Channels::Pixel* a,
                   const typename Channels::Pixel* b, Block weights) {
    using Pixel = typename Channels::Pixel;
    if constexpr (sizeof(Pixel) == 2) {
        StoreBlock(out, channels.MixWithWeights(LoadBlock(a), LoadBlock(b), weights));
    } else if constexpr (sizeof(Pixel) == 4) {
        const Block first = __builtin_shufflevector(weights, weights, 0, 0, 1, 1, 2, 2, 3, 3);
        const Block second = __builtin_shufflevector(weights, weights, 4, 4, 5, 5, 6, 6, 7, 7);
        StoreBlock(out, channels.MixWithWeights(LoadBlock(a), LoadBlock(b), first));
        StoreBlock(out + 4, channels.MixWithWeights(LoadBlock(a + 4), LoadBlock(b + 4), second));
    } else {
        uint32_t wideA[GroupSize] = {}, wideB[GroupSize] = {};
        for (int i = 0; i < GroupSize; ++i) {
            std::memcpy(wideA + i, a + i, sizeof(Pixel));
            std::memcpy(wideB + i, b + i, sizeof(Pixel));
        }
        MixPixelGroup(ByteChannels<uint32_t>(), wideA, wideA, wideB, weights);
        for (int i = 0; i < GroupSize; ++i) std::memcpy(out + i, wideA + i, sizeof(Pixel));
    }
}

inline Block BytesToWords(uint64_t eight) {
    typedef uint8_t Bytes __attribute__((vector_size(16)));
    typedef uint64_t Halves __attribute__((vector_size(16)));
    const Bytes bytes = reinterpret_cast<Bytes>(Halves{eight});
    return reinterpret_cast<Block>(
        __builtin_shufflevector(bytes, Bytes{}, 0, 16, 1, 17, 2, 18, 3, 19, 4, 20, 5, 21, 6, 22, 7, 23));
}

inline uint64_t LoadWeights(const uint8_t* weights) {
    uint64_t eight;
    std::memcpy(&eight, weights, sizeof(eight));
    return eight;
}

/// Mixes the last pixels of a row if they are fewer than a group. Copies them to buffers of the size of a
/// whole group and calls work(out, a, b, weights).
template <typename Pixel, typename Work>
void MixIncompleteGroup(Pixel* out, const Pixel* a, const Pixel* b, const uint8_t* weights, int count,
                        Work&& work) {
    Pixel groupA[GroupSize] = {}, groupB[GroupSize] = {};
    uint8_t groupWeights[GroupSize] = {};
    std::copy_n(a, count, groupA);
    std::copy_n(b, count, groupB);
    std::copy_n(weights, count, groupWeights);
    work(groupB, groupA, groupB, groupWeights);
    std::copy_n(groupB, count, out);
}

/// Sets `out` to a mixture of the rows `a` and `b`, with a separate weight for each pixel.
template <typename Channels>
void MixRow(const Channels& channels, typename Channels::Pixel* out, const typename Channels::Pixel* a,
            const typename Channels::Pixel* b, const uint8_t* weights, int count) {
    const auto mix = [&](auto* to, auto* left, auto* right, const uint8_t* weight) {
        MixPixelGroup(channels, to, left, right, BytesToWords(LoadWeights(weight)));
    };
    int i = 0;
    for (; i + GroupSize <= count; i += GroupSize) mix(out + i, a + i, b + i, weights + i);
    if (i < count) MixIncompleteGroup(out + i, a + i, b + i, weights + i, count - i, mix);
}

/// Blends a row of pixels over another one according to their opacity. Optimised for long runs of fully
/// transparent or fully opaque pixels.
template <typename Channels>
void BlendRow(const Channels& channels, typename Channels::Pixel* to, const typename Channels::Pixel* from,
              const uint8_t* coverage, int count) {
    const auto lay = [&](auto* below, auto* over, uint64_t covers) {
        if (covers == 0) return;
        if (covers == UINT64_MAX)
            std::memcpy(below, over, GroupSize * sizeof(*below));
        else
            MixPixelGroup(channels, below, over, below, channels.OpacityToWeight(BytesToWords(covers)));
    };
    int i = 0;
    for (; i + GroupSize <= count; i += GroupSize) lay(to + i, from + i, LoadWeights(coverage + i));
    if (i == count) return;
    if (count < GroupSize) {
        MixIncompleteGroup(to, from, to, coverage, count,
                           [&](auto* below, auto* over, auto*, const uint8_t* covers) {
                               lay(below, over, LoadWeights(covers));
                           });
        return;
    }
    // Process the last pixels as a whole group, which overlaps the previous one. Set the opacity of the
    // overlapping pixels to 0, so that they are not drawn twice.
    const int last = count - GroupSize;
    lay(to + last, from + last, LoadWeights(coverage + last) & UINT64_MAX << 8 * (i - last));
}

/// Calls `run` with the arithmetic class for the pixel format. Does nothing for 8 bits per pixel, which are
/// grey levels.
template <typename Run>
void CallWithChannelType(const PixelFormat& format, Run&& run) {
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

/// Calls `run` with a value whose type is that of one pixel, e.g. uint16_t for 16 bits.
template <typename Run>
void CallWithPixelType(int bytesPerPixel, Run&& run) {
    switch (bytesPerPixel) {
    case 1: run(uint8_t()); break;
    case 2: run(uint16_t()); break;
    case 3: run(Bytes3()); break;
    case 4: run(uint32_t()); break;
    default: break;
    }
}

} // namespace ambrel
