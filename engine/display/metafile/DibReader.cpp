/*
 * Converts a device-independent bitmap in memory to a Bitmap with 32 bits per pixel. ReadHeader
 * checks the header and collects the size, pixel format and palette. ReadDib then locates the
 * pixels, makes sure that there are enough of them, and passes each one through ReadPixel.
 * Unsuitable headers and missing pixels are rejected before the target bitmap is created.
 */
#include "engine/display/metafile/DibReader.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <cstring>
#include <optional>

namespace ambrel {

namespace {

// Reads a value at any alignment. Beyond the end of the data the result is 0, so a header that is
// cut off before its width is rejected for having no width.
template <typename T>
T At(std::span<const uint8_t> bytes, size_t offset) {
    T value = 0;
    if (offset + sizeof(T) <= bytes.size()) std::memcpy(&value, bytes.data() + offset, sizeof(T));
    return value;
}

/// Header and palette of a device-independent bitmap (DIB).
struct DibHeader {
    int width = 0;
    int height = 0;
    int bits = 0; ///< bits per pixel
    // True if the top row is stored first, which a negative height indicates.
    bool isUpright = false;
    PixelFormat format{16, 0x7C00, 0x03E0, 0x001F}; ///< format of the pixels if they have 16 bits
    std::array<uint32_t, 256> palette{};
    // Length of header, colour masks and palette together, and so the offset of pixels that follow
    // them.
    size_t size = 0;
};

/// Reads the header of a bitmap. Returns nothing if the bitmap is damaged, too large or compressed.
std::optional<DibHeader> ReadHeader(std::span<const uint8_t> bytes) {
    constexpr uint32_t OldHeaderSize = 12, UsualHeaderSize = 40, HeaderSizeWithMasks = 52;
    constexpr uint32_t BitFields = 3;
    const auto headerSize = At<uint32_t>(bytes, 0);
    const bool old = headerSize == OldHeaderSize;
    if (!old && headerSize < UsualHeaderSize) return {};
    DibHeader header;
    header.width = old ? At<uint16_t>(bytes, 4) : At<int32_t>(bytes, 4);
    // With 64 bits, std::abs also works for the smallest 32-bit number.
    const int64_t height = old ? At<int16_t>(bytes, 6) : At<int32_t>(bytes, 8);
    header.bits = At<uint16_t>(bytes, old ? 10 : 14);
    const uint32_t packing = old ? 0 : At<uint32_t>(bytes, 16);
    if (header.width < 1 || header.width > Surface::MaxSize || height == 0 ||
        std::abs(height) > Surface::MaxSize)
        return {};
    constexpr int KnownBits[] = {1, 4, 8, 16, 24, 32};
    if ((packing != 0 && packing != BitFields) ||
        std::ranges::find(KnownBits, header.bits) == std::end(KnownBits))
        return {};
    header.height = static_cast<int>(std::abs(height));
    header.isUpright = height < 0;

    header.size = headerSize;
    if (packing == BitFields) {
        const bool hasMasks = headerSize >= HeaderSizeWithMasks;
        // A header of 40 bytes is followed by the three masks, which then add 12 bytes to the
        // size. From 52 bytes on, they are part of the header, at offset 40.
        const size_t masks = hasMasks ? UsualHeaderSize : headerSize;
        PixelFormat& format = header.format;
        format = PixelFormat(header.bits, At<uint32_t>(bytes, masks), At<uint32_t>(bytes, masks + 4),
                             At<uint32_t>(bytes, masks + 8));
        if (!hasMasks) header.size += 12;
        // Checked only for 16 bits, because ReadPixel ignores the masks for other depths.
        if (header.bits == 16 && (!format.redMask || !format.greenMask || (format.blueMask & 1) == 0))
            return {};
    }
    uint32_t colours = old ? 0 : At<uint32_t>(bytes, 32);
    // A missing or excessive number means a full palette, such as 16 colours for 4 bits.
    if (header.bits <= 8 && (colours == 0 || colours > 1u << header.bits)) colours = 1u << header.bits;
    const uint32_t entrySize = old ? 3 : 4;
    for (uint32_t i = 0; i < colours && i < header.palette.size(); ++i)
        header.palette[i] = At<uint32_t>(bytes, header.size + size_t(i) * entrySize) & 0xFFFFFF;
    // Counts all entries, even those beyond the 256 that are kept, because the pixels come after
    // the whole table.
    header.size += size_t(colours) * entrySize;
    return header;
}

uint32_t ReadPixel(const DibHeader& header, std::span<const uint8_t> row, size_t x) {
    const int bits = header.bits;
    if (bits == 16) return header.format.PixelToColour(At<uint16_t>(row, 2 * x)).argb & 0xFFFFFF;
    const size_t at = x * bits / 8;
    if (bits > 8) return row[at] | row[at + 1] << 8 | row[at + 2] << 16;
    // The leftmost pixel is in the highest bits of a byte. With 4 bits and x = 3, `at` is 1 and
    // `before` is 4, so the shift is 0 and the lower half of the second byte is used.
    const int before = static_cast<int>(x * bits % 8);
    return header.palette[row[at] >> (8 - bits - before) & ((1 << bits) - 1)];
}

} // namespace

bool ReadDib(std::span<const uint8_t> headerBytes, std::span<const uint8_t> pixels, Bitmap& bitmap) {
    const std::optional<DibHeader> header = ReadHeader(headerBytes);
    if (!header) return false;
    // Without separate pixels, they are expected directly after the palette.
    if (pixels.empty()) {
        if (header->size >= headerBytes.size()) return false;
        pixels = headerBytes.subspan(header->size);
    }
    const int width = header->width, height = header->height;
    // Rows are padded to a multiple of 4 bytes: 5 pixels of 24 bits need 15 bytes and occupy 16.
    const size_t rowSize = (size_t(width) * header->bits + 31) / 32 * 4;
    if (rowSize * height > pixels.size() || !bitmap.Create({.width = width, .height = height, .depth = 32}))
        return false;
    BitmapLock lock(bitmap);
    for (int y = 0; y < height; ++y) {
        // Usually the bottom row is stored first. With a height of 3, y = 0 then reads stored row
        // 2.
        const auto row = pixels.subspan(rowSize * (header->isUpright ? y : height - 1 - y), rowSize);
        for (int x = 0; x < width; ++x) bitmap.SetPixel(x, y, ReadPixel(*header, row, x));
    }
    return true;
}

} // namespace ambrel
