#pragma once

#include <cstdint>

namespace ambrel {

/// Returns the pixel value for drawing a colour into a picture in which black means transparent. If the
/// colour itself is black, returns a slightly lighter one, so that it stays visible.
constexpr uint32_t AvoidTransparentBlack(uint32_t rgb, uint32_t coverage) {
    constexpr uint32_t DarkestPixel = 0x000008;
    rgb &= 0xFFFFFF;
    return coverage == 0 ? 0 : rgb == 0 ? DarkestPixel : rgb;
}

} // namespace ambrel
