#pragma once

#include "engine/display/PixelFormat.h"

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <iterator>
#include <type_traits>

/// Pixel arithmetic, written once for all depths. Rows are worked on in blocks of 16 bytes, which compilers
/// turn into vector code for whatever processor they build for.
///
/// Weights are 8 bits and products are shifted by 8, so that an opacity of 255 is not quite opaque; callers
/// know and stored pictures of presentations rely on it.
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

using Block = uint16_t __attribute__((vector_size(16)));

inline Block LoadBlock(const void* from) {
    Block block;
    std::memcpy(&block, from, sizeof(block));
    return block;
}
inline void StoreBlock(void* to, Block block) {
    std::memcpy(to, &block, sizeof(block));
}

/// All ones where a pixel is the key.
template <typename Pixel>
Block MatchKey(Block pixels, Pixel key) {
    typedef Pixel Pixels __attribute__((vector_size(16))); // g++ takes no alias here
    return reinterpret_cast<Block>(reinterpret_cast<Pixels>(pixels) == Pixels{} + key);
}

/// One pixel value again and again. 24-bit pixels fall into step with the blocks only after three of them.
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

/// to = compose(from, to, offset in the row) for a row; where the source is the key, `to` stays. A null key
/// matches nothing.
template <typename Pixel, typename Compose>
void ComposeRow(Pixel* to, const Pixel* from, int count, const Pixel* key, Compose&& compose) {
    constexpr int Size = sizeof(Block);
    if constexpr (std::is_same_v<Pixel, Bytes3>) {
        if (key) {
            // These pixels do not fit into blocks; only their result does.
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
                const Block open = MatchKey(s, *key);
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

/// Eight bits a channel, every byte alike.
template <typename PixelType>
struct ByteChannels {
    using Pixel = PixelType;

    ByteChannels() = default;
    explicit ByteChannels(const PixelFormat&) {}

    /// (a * weight + b * (255 - weight)) >> 8. The two bytes of a word are worked on in their places.
    static Block Mix(Block a, Block b, uint16_t weight) {
        const uint16_t rest = 255 - weight;
        const Block low = ((a & 0xFF) * weight + (b & 0xFF) * rest) >> 8;
        const Block high = ((a >> 8) * weight + (b >> 8) * rest) & 0xFF00;
        return low | high;
    }

    /// The same with a weight out of 256 for each word: b + (a - b) * weight, shifted up by 8. What overflows
    /// on the way comes back.
    static Block MixEach(Block a, Block b, Block weights) {
        const Block low = ((b << 8) + ((a & 0xFF) - (b & 0xFF)) * weights) >> 8;
        const Block high = ((b & 0xFF00) + ((a >> 8) - (b >> 8)) * weights) & 0xFF00;
        return low | high;
    }
    /// The weight of a pixel that covers so much of what it is laid over: 0 and 255 give exactly one side.
    static Block CoveringWeight(Block coverage) {
        if constexpr (std::is_same_v<Pixel, uint32_t>) return coverage + (coverage >> 7);
        return coverage + ((coverage + 1) >> 8);
    }
};

/// 5-6-5 (GreenBits 6) and 5-5-5 (GreenBits 5).
template <int GreenBits>
struct PackedChannels {
    using Pixel = uint16_t;
    static constexpr int RedShift = 5 + GreenBits;
    static constexpr uint16_t GreenMax = (1 << GreenBits) - 1;

    explicit PackedChannels(const PixelFormat&) {}

    static Block Mix(Block a, Block b, uint16_t weight) {
        const uint16_t rest = 255 - weight;
        const Block red = ((a >> RedShift) * weight + (b >> RedShift) * rest) >> 8;
        const Block green = ((a >> 5 & GreenMax) * weight + (b >> 5 & GreenMax) * rest) >> 8;
        const Block blue = ((a & 31) * weight + (b & 31) * rest) >> 8;
        return red << RedShift | green << 5 | blue;
    }

    /// Weights 0 and 255 give exactly one side: the sums are divided by 31 and 63, not by 32 and 64.
    static Block MixEach(Block a, Block b, Block weights) {
        constexpr int GreenDown = GreenBits - 5; // halves a 6-bit green, so that its products fit 16 bits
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
    static Block CoveringWeight(Block coverage) { return coverage; }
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

    Block Mix(Block a, Block b, uint16_t weight) const {
        const uint32_t w = weight * 32 / 255;
        for (int i = 0; i < 8; ++i) a[i] = Mixed(a[i], b[i], w, 32 - w);
        return a;
    }
    Block MixEach(Block a, Block b, Block weights) const {
        for (int i = 0; i < 8; ++i) a[i] = Mixed(a[i], b[i], weights[i] >> 3, (256 - weights[i]) >> 3);
        return a;
    }
    static Block CoveringWeight(Block coverage) { return coverage + ((coverage + 1) >> 8); }

    uint32_t green;
};

/// x / 255, rounded, for x up to 255 * 255.
constexpr uint16_t DividedBy255(uint16_t x) {
    x += 128;
    return static_cast<uint16_t>(x + (x >> 8)) >> 8;
}

/// Pixels with a weight each are worked on in groups of so many.
constexpr int GroupSize = 8;

/// Mixes a group; the block holds a weight for each of its pixels.
template <typename Channels>
void MixGroup(const Channels& channels, typename Channels::Pixel* out, const typename Channels::Pixel* a,
              const typename Channels::Pixel* b, Block weights) {
    using Pixel = typename Channels::Pixel;
    if constexpr (sizeof(Pixel) == 2) {
        StoreBlock(out, channels.MixEach(LoadBlock(a), LoadBlock(b), weights));
    } else if constexpr (sizeof(Pixel) == 4) {
        const Block first = __builtin_shufflevector(weights, weights, 0, 0, 1, 1, 2, 2, 3, 3);
        const Block second = __builtin_shufflevector(weights, weights, 4, 4, 5, 5, 6, 6, 7, 7);
        StoreBlock(out, channels.MixEach(LoadBlock(a), LoadBlock(b), first));
        StoreBlock(out + 4, channels.MixEach(LoadBlock(a + 4), LoadBlock(b + 4), second));
    } else {
        uint32_t wideA[GroupSize] = {}, wideB[GroupSize] = {};
        for (int i = 0; i < GroupSize; ++i) {
            std::memcpy(wideA + i, a + i, sizeof(Pixel));
            std::memcpy(wideB + i, b + i, sizeof(Pixel));
        }
        MixGroup(ByteChannels<uint32_t>(), wideA, wideA, wideB, weights);
        for (int i = 0; i < GroupSize; ++i) std::memcpy(out + i, wideA + i, sizeof(Pixel));
    }
}

inline Block WidenedBytes(uint64_t eight) {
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

/// Calls work(out, a, b, weights) with a whole group that begins with the last pixels of a row.
template <typename Pixel, typename Work>
void CompleteGroup(Pixel* out, const Pixel* a, const Pixel* b, const uint8_t* weights, int count,
                   Work&& work) {
    Pixel groupA[GroupSize] = {}, groupB[GroupSize] = {};
    uint8_t groupWeights[GroupSize] = {};
    std::copy_n(a, count, groupA);
    std::copy_n(b, count, groupB);
    std::copy_n(weights, count, groupWeights);
    work(groupB, groupA, groupB, groupWeights);
    std::copy_n(groupB, count, out);
}

/// out = a and b mixed by a weight for each pixel.
template <typename Channels>
void MixRow(const Channels& channels, typename Channels::Pixel* out, const typename Channels::Pixel* a,
            const typename Channels::Pixel* b, const uint8_t* weights, int count) {
    const auto mix = [&](auto* to, auto* left, auto* right, const uint8_t* weight) {
        MixGroup(channels, to, left, right, WidenedBytes(LoadWeights(weight)));
    };
    int i = 0;
    for (; i + GroupSize <= count; i += GroupSize) mix(out + i, a + i, b + i, weights + i);
    if (i < count) CompleteGroup(out + i, a + i, b + i, weights + i, count - i, mix);
}

/// Lays a row over another, as far as each of its pixels covers it. Cut-out pictures consist of long runs
/// that cover nothing or everything.
template <typename Channels>
void LayOver(const Channels& channels, typename Channels::Pixel* to, const typename Channels::Pixel* from,
             const uint8_t* coverage, int count) {
    const auto lay = [&](auto* below, auto* over, uint64_t covers) {
        if (covers == 0) return;
        if (covers == UINT64_MAX)
            std::memcpy(below, over, GroupSize * sizeof(*below));
        else
            MixGroup(channels, below, over, below, channels.CoveringWeight(WidenedBytes(covers)));
    };
    int i = 0;
    for (; i + GroupSize <= count; i += GroupSize) lay(to + i, from + i, LoadWeights(coverage + i));
    if (i == count) return;
    if (count < GroupSize) {
        CompleteGroup(to, from, to, coverage, count,
                      [&](auto* below, auto* over, auto*, const uint8_t* covers) {
                          lay(below, over, LoadWeights(covers));
                      });
        return;
    }
    // Once more a whole group, in which the pixels that are done cover nothing.
    const int last = count - GroupSize;
    lay(to + last, from + last, LoadWeights(coverage + last) & UINT64_MAX << 8 * (i - last));
}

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
