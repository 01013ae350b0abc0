#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <vector>

/// Functions that create picture files in formats that the suite can read but not write.
namespace fixture {

using Rgb = std::array<int, 3>;

/// Returns a number as bytes, beginning with the lowest byte.
inline std::string Little(uint32_t value, size_t size) {
    std::string bytes;
    for (; bytes.size() < size; value >>= 8) bytes += static_cast<char>(value);
    return bytes;
}

/// Returns an animated GIF file with up to four pictures. Each has a single colour and lasts a twentieth of a
/// second.
inline std::string AnimatedGif(int width, int height, const std::vector<Rgb>& colours) {
    std::string gif = "GIF89a" + Little(width, 2) + Little(height, 2) + std::string("\x81\0\0", 3);
    for (size_t i = 0; i < 4; ++i)
        for (const int part : i < colours.size() ? colours[i] : Rgb{}) gif += static_cast<char>(part);
    for (uint32_t colour = 0; colour < colours.size(); ++colour) {
        gif += std::string("\x21\xF9\x04\0\x05\0\0\0,\0\0\0\0", 13) + Little(width, 2) + Little(height, 2) +
               std::string("\0\x02", 2);
        // All codes have three bits. Before longer codes would be needed, the code `forget` resets the
        // compression.
        constexpr uint32_t forget = 4, end = 5;
        std::string packed;
        uint32_t bits = 0, count = 0;
        const auto put = [&](uint32_t code) {
            bits |= code << count;
            for (count += 3; count >= 8; count -= 8, bits >>= 8) packed += static_cast<char>(bits);
        };
        for (int pixel = 0; pixel < width * height; ++pixel) {
            if (pixel % 2 == 0) put(forget);
            put(colour);
        }
        put(end);
        packed += static_cast<char>(bits);
        for (size_t at = 0; at < packed.size(); at += 255) {
            const std::string block = packed.substr(at, 255);
            gif += static_cast<char>(block.size()) + block;
        }
        gif += '\0';
    }
    return gif + ';';
}

/// Returns a TIFF file with a single colour and an ICC colour profile.
inline std::string TiffWithProfile(int width, int height, const Rgb& colour,
                                   const std::vector<uint8_t>& icc) {
    constexpr uint32_t Short = 3, Long = 4, Undefined = 7, Entries = 10, Start = 8;
    const uint32_t bitsAt = Start + 2 + Entries * 12 + 4, iccAt = bitsAt + 6;
    const auto iccSize = static_cast<uint32_t>(icc.size()), pixelsAt = iccAt + iccSize;
    const uint32_t entries[Entries][4] = {{256, Short, 1, uint32_t(width)},
                                          {257, Short, 1, uint32_t(height)},
                                          {258, Short, 3, bitsAt},
                                          {259, Short, 1, 1},
                                          {262, Short, 1, 2},
                                          {273, Long, 1, pixelsAt},
                                          {277, Short, 1, 3},
                                          {278, Short, 1, uint32_t(height)},
                                          {279, Long, 1, uint32_t(width * height * 3)},
                                          {34675, Undefined, iccSize, iccAt}};
    std::string tiff = std::string("II*\0", 4) + Little(Start, 4) + Little(Entries, 2);
    for (const auto& [tag, type, count, value] : entries)
        tiff += Little(tag, 2) + Little(type, 2) + Little(count, 4) + Little(value, 4);
    tiff += Little(0, 4) + Little(8, 2) + Little(8, 2) + Little(8, 2) + std::string(icc.begin(), icc.end());
    for (int pixel = 0; pixel < width * height; ++pixel)
        for (const int part : colour) tiff += static_cast<char>(part);
    return tiff;
}

} // namespace fixture
