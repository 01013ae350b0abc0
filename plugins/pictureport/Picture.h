#pragma once

#include "engine/host/PicturePort.h"

#include <cstdint>
#include <memory>
#include <vector>

namespace ambrel {

/// A picture of 8 bits (grey), 24 bits (blue, green, red) or 32 bits (and opacity) a pixel. Rows are stored
/// from the bottom up.
struct FIBITMAP {
    FIBITMAP(int width, int height, int bits)
        : width(width), height(height), bits(bits), pitch((width * bits / 8 + 63) & ~63),
          pixels(size_t(pitch) * height + 64) {}

    uint8_t* Row(int fromBottom) { return pixels.data() + size_t(pitch) * fromBottom; }

    const int width;
    const int height;
    const int bits;
    const int pitch;
    /// A little longer than its rows: conversions write whole vectors.
    std::vector<uint8_t> pixels;
};

using Picture = std::unique_ptr<FIBITMAP>;

/// What a picture may have. A few bytes can claim any size, and a pixel takes up to sixteen on its way; all
/// of them together stay below half of the machine's memory.
int64_t MostPixels();

} // namespace ambrel
