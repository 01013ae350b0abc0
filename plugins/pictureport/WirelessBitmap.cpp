/*
 * Converts between WBMP bytes and pictures in memory. After two zero bytes, width and height
 * follow as numbers of variable length, then one bit per pixel, the leftmost in the highest bit.
 * Each row starts at a new byte. Both directions reverse the rows, because files begin with the
 * top row and `Row(0)` is the bottom one.
 */
#include "plugins/pictureport/WirelessBitmap.h"

namespace ambrel {

namespace {

constexpr uint32_t LargestSide = 32767;

/// Reads a number with seven bits per byte. The highest bit is set if another byte follows.
uint32_t ReadNumber(std::span<const uint8_t>& bytes) {
    uint32_t value = 0;
    // Stopping at large values keeps the shift from overflowing. Such numbers and truncated ones
    // become 0, which the caller rejects.
    while (!bytes.empty() && value <= LargestSide) {
        const uint8_t byte = bytes.front();
        bytes = bytes.subspan(1);
        value = value << 7 | (byte & 0x7F);
        if (!(byte & 0x80)) return value;
    }
    return 0;
}

// Writes up to 21 bits, the highest group first: 200 becomes 0x81, 0x48.
void WriteNumber(std::vector<uint8_t>& out, uint32_t value) {
    if (value >= 1 << 14) out.push_back(static_cast<uint8_t>(0x80 | value >> 14));
    if (value >= 1 << 7) out.push_back(static_cast<uint8_t>(0x80 | value >> 7));
    out.push_back(value & 0x7F);
}

} // namespace

Picture ReadWirelessBitmap(std::span<const uint8_t> bytes) {
    if (bytes.size() < 4 || bytes[0] != 0 || bytes[1] != 0) return nullptr;
    bytes = bytes.subspan(2);
    const uint32_t width = ReadNumber(bytes);
    const uint32_t height = ReadNumber(bytes);
    const size_t rowSize = (width + 7) / 8;
    // Subtracting 1 makes a side of 0 wrap around, so one comparison rejects both 0 and too large
    // sides.
    if (width - 1 >= LargestSide || height - 1 >= LargestSide || bytes.size() < rowSize * height ||
        int64_t{width} * height > MaximumPixelCount())
        return nullptr;
    auto picture = std::make_unique<FIBITMAP>(width, height, 8);
    for (uint32_t y = 0; y < height; ++y) {
        const uint8_t* from = bytes.data() + rowSize * y;
        uint8_t* to = picture->Row(static_cast<int>(height - 1 - y));
        for (uint32_t x = 0; x < width; ++x) to[x] = from[x / 8] >> (7 - x % 8) & 1 ? 255 : 0;
    }
    return picture;
}

std::vector<uint8_t> WriteWirelessBitmap(FIBITMAP& picture) {
    std::vector<uint8_t> out = {0, 0};
    WriteNumber(out, picture.width);
    WriteNumber(out, picture.height);
    const int size = picture.bits / 8;
    for (int y = picture.height - 1; y >= 0; --y) {
        const uint8_t* row = picture.Row(y);
        for (int x = 0; x < picture.width; ++x) {
            if (x % 8 == 0) out.push_back(0);
            const uint8_t* pixel = row + x * size;
            const int brightness = size == 1 ? pixel[0] * 3 : pixel[0] + pixel[1] + pixel[2];
            // White means an average of at least 128 per channel.
            if (brightness >= 3 * 128) out.back() |= 0x80 >> x % 8;
        }
    }
    return out;
}

} // namespace ambrel
