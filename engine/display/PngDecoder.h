#pragma once

#include "engine/display/Bitmap.h"
#include "engine/host/VeltroFile.h"

#include <stop_token>

namespace ambrel {

/// Reads every kind of PNG picture: all colour types, depths and interlacing.
///
/// Pixels keep the red, green and blue that the file stores, also where they are transparent; transparency
/// itself becomes the bitmap's coverage. Samples of 16 bits lose their low byte.
class PngDecoder {
public:
    /// Draws the picture that starts at the file's position into the locked bitmap, scaled to its size.
    /// Throws EPngError, also when it is stopped; the rows before the error are drawn then.
    Bitmap& Decode(VeltroFile& file, Bitmap& target, const std::stop_token& stop = {});
    /// Throws veltroFileException when the file does not start with a PNG header.
    bool ReadSize(VeltroFile& file, int& width, int& height);
};

} // namespace ambrel
