#pragma once

#include "engine/display/Bitmap.h"
#include "engine/host/files/VeltroFile.h"

#include <stop_token>

namespace ambrel {

/// Reads PNG pictures of all kinds.
///
/// The opacity of the pixels is stored in the bitmap's coverage. Transparent pixels keep their colours.
/// Colour values of 16 bits are reduced to 8 bits.
class PngDecoder {
public:
    /// Reads the picture from the current position in the file and scales it to the size of `target`, which
    /// must be locked. Throws EPngError if the file is damaged or `stop` was requested. The bitmap then
    /// contains the rows that were read before the error.
    Bitmap& Decode(VeltroFile& file, Bitmap& target, const std::stop_token& stop = {});
    /// Reads the size of a picture from the file header. Throws veltroFileException if the file does not
    /// start with a PNG header.
    bool ReadSize(VeltroFile& file, int& width, int& height);
};

} // namespace ambrel
