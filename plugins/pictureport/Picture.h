#pragma once

#include "engine/host/plugins/PicturePort.h"

#include <cstdint>
#include <memory>
#include <vector>

namespace ambrel {

/// A picture with 8 bits (grey), 24 bits (blue, green, red) or 32 bits (with alpha) per pixel. Rows are
/// stored from bottom to top.
struct FIBITMAP {
    FIBITMAP(int width, int height, int bits)
        : width(width), height(height), bits(bits), pitch((width * bits / 8 + 63) & ~63),
          pixels(size_t(pitch) * height + 64) {}

    uint8_t* Row(int fromBottom) { return pixels.data() + size_t(pitch) * fromBottom; }

    const int width;
    const int height;
    const int bits;
    const int pitch;
    /// The pixels. The memory is slightly larger than needed, because conversions write several pixels at
    /// once, also at the end.
    std::vector<uint8_t> pixels;
};

using Picture = std::unique_ptr<FIBITMAP>;

/// Returns the largest number of pixels that a picture can have. Larger pictures are refused, so that reading
/// uses at most half of the memory of the machine.
int64_t MaximumPixelCount();

} // namespace ambrel
