#pragma once

#include "engine/display/Bitmap.h"

#include <cstdint>
#include <vector>

namespace ambrel {

inline void Make(Bitmap& bitmap, int width, int height, int depth) {
    bitmap.Create({.width = width, .height = height, .depth = depth});
}

/// Returns the complete value of a pixel, including the fourth byte of 32-bit pixels.
inline uint32_t RawPixel(Bitmap& bitmap, int x, int y) {
    BitmapLock lock(bitmap);
    const uint8_t* at = bitmap.GetPixelAddress(x, y);
    uint32_t value = 0;
    for (int i = 0; i < bitmap.GetBytesPerPixel(); ++i) value |= uint32_t(at[i]) << (8 * i);
    return value;
}

inline void SetRawPixel(Bitmap& bitmap, int x, int y, uint32_t value) {
    BitmapLock lock(bitmap);
    bitmap.SetPixel(x, y, value);
}

inline void Fill(Bitmap& bitmap, uint32_t value) {
    BitmapLock lock(bitmap);
    for (int y = 0; y < bitmap.GetHeight(); ++y)
        for (int x = 0; x < bitmap.GetWidth(); ++x) bitmap.SetPixel(x, y, value);
}

inline std::vector<uint32_t> Row(Bitmap& bitmap, int y) {
    std::vector<uint32_t> row;
    for (int x = 0; x < bitmap.GetWidth(); ++x) row.push_back(RawPixel(bitmap, x, y));
    return row;
}

/// Generates pseudo-random numbers, the same in every run.
class Noise {
public:
    uint32_t Next() { return (state_ = state_ * 1664525 + 1013904223) >> 8; }

private:
    uint32_t state_ = 7;
};

} // namespace ambrel
