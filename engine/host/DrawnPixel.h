#pragma once

#include <cstdint>

namespace ambrel {

/// Returns the pixel to store when a colour is drawn into a picture. In pictures with transparency, black
/// pixels are transparent. So that drawn black stays visible, it is replaced by a slightly lighter colour.
constexpr uint32_t AvoidTransparentBlack(uint32_t rgb, uint32_t coverage) {
    constexpr uint32_t DarkestPixel = 0x000008;
    rgb &= 0xFFFFFF;
    return coverage == 0 ? 0 : rgb == 0 ? DarkestPixel : rgb;
}

} // namespace ambrel
