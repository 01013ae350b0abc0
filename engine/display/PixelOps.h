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

    explicit ByteChannels(const PixelFormat&) {}

    /// (a * weight + b * (255 - weight)) >> 8. The two bytes of a word are worked on in their places.
    static Block Mix(Block a, Block b, uint16_t weight) {
        const uint16_t rest = 255 - weight;
        const Block low = ((a & 0xFF) * weight + (b & 0xFF) * rest) >> 8;
        const Block high = ((a >> 8) * weight + (b >> 8) * rest) & 0xFF00;
        return low | high;
    }

    /// The same with a weight for each pixel, out of 256.
    static void MixEach(Pixel* out, const Pixel* a, const Pixel* b, const uint8_t* weights, int count) {
        constexpr int Size = sizeof(Pixel);
        auto* o = reinterpret_cast<uint8_t*>(out);
        auto* x = reinterpret_cast<const uint8_t*>(a);
        auto* y = reinterpret_cast<const uint8_t*>(b);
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

    static Block Mix(Block a, Block b, uint16_t weight) {
        const uint16_t rest = 255 - weight;
        const Block red = ((a >> RedShift) * weight + (b >> RedShift) * rest) >> 8;
        const Block green = ((a >> 5 & GreenMax) * weight + (b >> 5 & GreenMax) * rest) >> 8;
        const Block blue = ((a & 31) * weight + (b & 31) * rest) >> 8;
        return red << RedShift | green << 5 | blue;
    }

    /// Weights 0 and 255 give exactly one side: the sums are divided by 31 and 63, not by 32 and 64.
    void MixEach(Pixel* out, const Pixel* a, const Pixel* b, const uint8_t* weights, int count) const {
        constexpr uint16_t GreenWeightMax = GreenMax;
        constexpr int GreenDown = GreenBits - 5; // halves a 6-bit green, so that its products fit 16 bits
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

    Block Mix(Block a, Block b, uint16_t weight) const {
        const uint32_t w = weight * 32 / 255;
        for (int i = 0; i < 8; ++i) a[i] = Mixed(a[i], b[i], w, 32 - w);
        return a;
    }
    void MixEach(Pixel* out, const Pixel* a, const Pixel* b, const uint8_t* weights, int count) const {
        for (int i = 0; i < count; ++i) out[i] = Mixed(a[i], b[i], weights[i] >> 3, (256 - weights[i]) >> 3);
    }

    uint32_t green;
};

/// x / 255, rounded, for x up to 255 * 255; the same for each number of a block.
template <typename Number>
Number DividedBy255(Number x) {
    x = x + 128;
    return (x + (x >> 8)) >> 8;
}

/// Lays four pixels of eight bits a channel over others, with a weight for each.
inline void LayFourOver(uint32_t* to, const uint32_t* from, const uint8_t* weights) {
    typedef uint8_t Bytes __attribute__((vector_size(16)));
    uint32_t four;
    std::memcpy(&four, weights, sizeof(four));
    if (four == 0) return;
    const Block a = LoadBlock(from);
    if (four == UINT32_MAX) return StoreBlock(to, a);
    const Block b = LoadBlock(to);
    // Each weight four times, as the bytes of its pixel, and then out of 256.
    Bytes spread = reinterpret_cast<Bytes>(Block{uint16_t(four), uint16_t(four >> 16)});
    spread = __builtin_shufflevector(spread, spread, 0, 16, 1, 17, 2, 18, 3, 19, 4, 20, 5, 21, 6, 22, 7, 23);
    Block weight = reinterpret_cast<Block>(spread);
    weight = __builtin_shufflevector(weight, weight, 0, 8, 1, 9, 2, 10, 3, 11) & 0xFF;
    weight += weight >> 7;
    // b + (a - b) * weight, shifted up by 8; what overflows on the way comes back.
    const Block low = ((b << 8) + ((a & 0xFF) - (b & 0xFF)) * weight) >> 8;
    const Block high = ((b & 0xFF00) + ((a >> 8) - (b >> 8)) * weight) & 0xFF00;
    StoreBlock(to, low | high);
}

/// Lays a row over another, with a weight for each pixel; 0 and 255 give exactly one of the two.
template <typename Channels>
void LayOver(const Channels& channels, typename Channels::Pixel* to, const typename Channels::Pixel* from,
             const uint8_t* weights, int count) {
    if constexpr (std::is_same_v<typename Channels::Pixel, uint32_t>) {
        constexpr int Group = 4;
        for (; count >= Group; count -= Group, to += Group, from += Group, weights += Group)
            LayFourOver(to, from, weights);
        uint32_t lastTo[Group] = {}, lastFrom[Group] = {};
        uint8_t lastWeights[Group] = {};
        std::copy_n(to, count, lastTo);
        std::copy_n(from, count, lastFrom);
        std::copy_n(weights, count, lastWeights);
        LayFourOver(lastTo, lastFrom, lastWeights);
        std::copy_n(lastTo, count, to);
    } else {
        for (int i = 0; i < count; ++i) {
            if (weights[i] == 255)
                to[i] = from[i];
            else if (weights[i] != 0)
                channels.MixEach(to + i, from + i, to + i, weights + i, 1);
        }
    }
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
