#pragma once

#include <cstdint>

namespace ambrel {

/// Black stands for "transparent" where an author cuts a picture out by that colour. What is drawn in black
/// in a picture that has transparent parts of its own is therefore a shade lighter, in every format.
constexpr uint32_t DrawnPixel(uint32_t rgb, uint32_t coverage) {
    constexpr uint32_t DarkestPixel = 0x000008;
    rgb &= 0xFFFFFF;
    return coverage == 0 ? 0 : rgb == 0 ? DarkestPixel : rgb;
}

} // namespace ambrel
