#pragma once

#include "engine/display/PixelRect.h"
#include "engine/display/Surface.h"

#include <cstdint>

/// Pixels on their way between formats. The common form is 0x00RRGGBB, a 32-bit word for each.
namespace ambrel {

void ReadRow(const PixelFormat& format, const uint8_t* pixels, uint32_t* rgb, int count);
/// Byte 3 of 32-bit pixels stays as it was, since colour keys compare it.
void WriteRow(const PixelFormat& format, uint8_t* pixels, const uint32_t* rgb, int count);

/// The 8-bit surfaces that say how much each pixel covers; both or none.
struct Coverages {
    Surface* dest = nullptr;
    const Surface* source = nullptr;
};

/// Draws a source area into a destination area of any size and format, inside the clip. `smooth` gives each
/// pixel the average of what it covers, in which open pixels have no colour.
void ConvertArea(Surface& dest, const PixelRect& destArea, const PixelRect& clip, const Surface& source,
                 const PixelRect& sourceArea, bool smooth, const Coverages& coverages = {});

} // namespace ambrel
