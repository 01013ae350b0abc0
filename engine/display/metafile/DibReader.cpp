#include "engine/display/metafile/DibReader.h"

#include <array>
#include <cstdlib>
#include <cstring>

namespace ambrel {

namespace {

template <typename T>
T At(std::span<const uint8_t> bytes, size_t offset) {
    T value = 0;
    if (offset + sizeof(T) <= bytes.size()) std::memcpy(&value, bytes.data() + offset, sizeof(T));
    return value;
}

} // namespace

bool ReadDib(std::span<const uint8_t> header, std::span<const uint8_t> pixels, Bitmap& bitmap) {
    constexpr uint32_t OldHeaderSize = 12;
    constexpr uint32_t BitFields = 3;
    const auto headerSize = At<uint32_t>(header, 0);
    const bool old = headerSize == OldHeaderSize;
    if (!old && headerSize < 40) return false;
    const int width = old ? At<uint16_t>(header, 4) : At<int32_t>(header, 4);
    const int signedHeight = old ? At<int16_t>(header, 6) : At<int32_t>(header, 8);
    const int bits = At<uint16_t>(header, old ? 10 : 14);
    const uint32_t packing = old ? 0 : At<uint32_t>(header, 16);
    if (width < 1 || width > Surface::MaxSize || signedHeight == 0 ||
        std::abs(int64_t(signedHeight)) > Surface::MaxSize)
        return false;
    if ((packing != 0 && packing != BitFields) ||
        (bits != 1 && bits != 4 && bits != 8 && bits != 16 && bits != 24 && bits != 32))
        return false;
    const int height = std::abs(signedHeight);

    size_t at = headerSize;
    PixelFormat format(16, 0x7C00, 0x03E0, 0x001F);
    if (packing == BitFields) {
        const size_t masks = headerSize >= 52 ? 40 : at;
        format = PixelFormat(bits, At<uint32_t>(header, masks), At<uint32_t>(header, masks + 4),
                             At<uint32_t>(header, masks + 8));
        if (headerSize < 52) at += 12;
        if (bits == 16 && (!format.redMask || !format.greenMask || (format.blueMask & 1) == 0)) return false;
    }
    std::array<uint32_t, 256> palette = {};
    uint32_t colours = old ? 0 : At<uint32_t>(header, 32);
    if (bits <= 8 && (colours == 0 || colours > 1u << bits)) colours = 1u << bits;
    const uint32_t entrySize = old ? 3 : 4;
    for (uint32_t i = 0; i < colours && i < palette.size(); ++i)
        palette[i] = At<uint32_t>(header, at + size_t(i) * entrySize) & 0xFFFFFF;
    at += size_t(colours) * entrySize;
    if (pixels.empty()) {
        if (at >= header.size()) return false;
        pixels = header.subspan(at);
    }

    const size_t rowSize = (size_t(width) * bits + 31) / 32 * 4;
    if (rowSize * height > pixels.size() || !bitmap.Create({.width = width, .height = height, .depth = 32}))
        return false;
    BitmapLock lock(bitmap);
    for (int y = 0; y < height; ++y) {
        const std::span<const uint8_t> row =
            pixels.subspan(rowSize * (signedHeight > 0 ? height - 1 - y : y), rowSize);
        for (int x = 0; x < width; ++x) {
            const int bit = x * bits % 8;
            uint32_t pixel;
            if (bits <= 8)
                pixel = palette[row[size_t(x) * bits / 8] >> (8 - bits - bit) & ((1 << bits) - 1)];
            else if (bits == 16)
                pixel = format.PixelToColour(At<uint16_t>(row, 2 * size_t(x))).argb & 0xFFFFFF;
            else
                pixel = row[size_t(x) * bits / 8] | row[size_t(x) * bits / 8 + 1] << 8 |
                        row[size_t(x) * bits / 8 + 2] << 16;
            bitmap.SetPixel(x, y, pixel);
        }
    }
    return true;
}

} // namespace ambrel
