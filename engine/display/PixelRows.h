#pragma once

#include "engine/display/PixelRect.h"
#include "engine/display/Surface.h"

#include <cstdint>
#include <functional>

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

/// Rows of 0xCCRRGGBB pixels, CC being how much each covers.
using RowReader = std::function<void(int y, uint32_t* row)>;
using RowWriter = std::function<void(int y, const uint32_t* row)>;

struct Averaging {
    int fromWidth, fromHeight;
    int toWidth, toHeight;
    PixelRect part; ///< of the result, that is wanted
    bool isSeeThrough = false;
};
/// Gives each pixel the average of what it covers. Several threads read and write together.
void AverageRows(const Averaging& sizes, const RowReader& read, const RowWriter& write);

/// Makes an area in pieces of whole rows. So many pixels of work take one thread, or more: photographs take
/// longer than a frame on one core.
void RunTogether(const PixelRect& area, int64_t pixels, const std::function<void(const PixelRect&)>& make);

/// Colours of 0xCCRRGGBB pixels can be mixed once they are multiplied by the coverage.
void MultiplyByCoverage(uint32_t* pixels, int count);
void DivideByCoverage(uint32_t* pixels, int count);

/// Leaves less of a row covered, as the map of a cross-fade has it: what is brighter than the level, or with
/// soft edges what the level, -255 to 255, makes of its brightness.
void FadeCoverage(uint8_t* coverage, const uint8_t* map, int count, int level, bool isHard);

} // namespace ambrel
