#pragma once

#include "engine/display/PixelRect.h"
#include "engine/display/Surface.h"

#include <cstdint>
#include <functional>

/// Conversion of pixel rows between pixel formats. All formats are converted from and to 32-bit pixels of the
/// form 0x00RRGGBB.
namespace ambrel {

void ReadRow(const PixelFormat& format, const uint8_t* pixels, uint32_t* rgb, int count);
/// Converts a row of pixels from 0x00RRGGBB to `format` and stores them in `pixels`. With 32 bits per pixel,
/// the highest byte of each pixel in `pixels` stays unchanged.
void WriteRow(const PixelFormat& format, uint8_t* pixels, const uint32_t* rgb, int count);

/// Opacity of the pixels in the destination and the source. Either both are set or none.
struct Coverages {
    Surface* dest = nullptr;
    const Surface* source = nullptr;
};

/// Draws a source area into a destination area, limited to `clip`. Their sizes and pixel formats may differ.
/// With `smooth`, each pixel becomes the average of all source pixels that it covers, except transparent
/// ones.
void ConvertArea(Surface& dest, const PixelRect& destArea, const PixelRect& clip, const Surface& source,
                 const PixelRect& sourceArea, bool smooth, const Coverages& coverages = {});

/// Functions that read or write a row of pixels of the form 0xCCRRGGBB, where CC is the opacity.
using RowReader = std::function<void(int y, uint32_t* row)>;
using RowWriter = std::function<void(int y, const uint32_t* row)>;

struct Averaging {
    int fromWidth, fromHeight;
    int toWidth, toHeight;
    PixelRect part; ///< part of the scaled picture that is needed
    bool isSeeThrough = false;
};
/// Scales a picture by averaging pixels. `read` and `write` must be thread-safe, because several threads call
/// them at the same time.
void AverageRows(const Averaging& sizes, const RowReader& read, const RowWriter& write);

/// Divides an area into groups of rows and calls `make` for each group. `pixels` is the amount of work. If it
/// is large, e.g. for a photograph, several threads work at the same time.
void ProcessRowsInParallel(const PixelRect& area, int64_t pixels,
                           const std::function<void(const PixelRect&)>& make);

/// Multiplies the colours of pixels of the form 0xCCRRGGBB by their opacity CC. This is necessary before
/// pixels are averaged, so that the colours of transparent pixels do not count. DivideColoursByOpacity
/// reverses this.
void MultiplyColoursByOpacity(uint32_t* pixels, int count);
void DivideColoursByOpacity(uint32_t* pixels, int count);

/// Reduces the opacity of a row of pixels for a transition between two pictures. The grey picture `map`
/// determines the order in which pixels disappear.
///
/// With `isHard`, pixels disappear where the map is not brighter than `level`. Otherwise, the opacity is
/// multiplied by the brightness of the map plus `level` (-255 to 255).
void FadeOpacityByMap(uint8_t* coverage, const uint8_t* map, int count, int level, bool isHard);

} // namespace ambrel
