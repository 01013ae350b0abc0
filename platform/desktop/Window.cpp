#include "platform/desktop/Window.h"

#include <algorithm>
#include <bit>
#include <cstddef>
#include <cstring>

namespace ambrel::platform {

Area Area::United(const Area& other) const {
    if (other.IsEmpty()) return *this;
    if (IsEmpty()) return other;
    const int left = std::min(x, other.x), top = std::min(y, other.y);
    return {left, top, std::max(Right(), other.Right()) - left, std::max(Bottom(), other.Bottom()) - top};
}

Area Area::Intersected(const Area& other) const {
    const int left = std::max(x, other.x), top = std::max(y, other.y);
    return {left, top, std::max(0, std::min(Right(), other.Right()) - left),
            std::max(0, std::min(Bottom(), other.Bottom()) - top)};
}

namespace {

/// Returns one colour channel of a 16-bit pixel, scaled to the range 0 to 255.
uint32_t Widen(uint32_t pixel, uint32_t mask) {
    const uint32_t value = (pixel & mask) >> std::countr_zero(mask);
    const uint32_t most = mask >> std::countr_zero(mask);
    return (value * 255 + most / 2) / most;
}

} // namespace

void ReadPixels(const Frame& frame, int x, int y, int count, uint32_t* out) {
    const int bytes = frame.layout.bitsPerPixel / 8;
    const uint8_t* from =
        frame.pixels + static_cast<ptrdiff_t>(y) * frame.pitch + static_cast<ptrdiff_t>(x) * bytes;
    const bool blueFirst = frame.layout.blue < frame.layout.red;
    if (bytes == 4 && blueFirst) { // the most frequent format
        for (int i = 0; i < count; ++i) {
            uint32_t pixel;
            std::memcpy(&pixel, from + static_cast<ptrdiff_t>(i) * 4, sizeof pixel);
            out[i] = pixel & 0xFFFFFF;
        }
        return;
    }
    for (int i = 0; i < count; ++i, from += bytes) {
        if (bytes == 2) {
            uint16_t pixel;
            std::memcpy(&pixel, from, sizeof pixel);
            out[i] = Widen(pixel, frame.layout.red) << 16 | Widen(pixel, frame.layout.green) << 8 |
                     Widen(pixel, frame.layout.blue);
        } else {
            out[i] = from[blueFirst ? 2 : 0] << 16 | from[1] << 8 | from[blueFirst ? 0 : 2];
        }
    }
}

} // namespace ambrel::platform
