#pragma once

#include <cstdint>

namespace ambrel {

/// Returns the pixel to store for a color that is drawn. In pictures with transparency, black pixels are
/// transparent. There, black is therefore replaced by a slightly lighter color.
constexpr uint32_t AvoidTransparentBlack(uint32_t rgb, uint32_t coverage) {
    constexpr uint32_t DarkestPixel = 0x000008;
    rgb &= 0xFFFFFF;
    return coverage == 0 ? 0 : rgb == 0 ? DarkestPixel : rgb;
}

} // namespace ambrel
