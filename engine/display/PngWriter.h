#pragma once

#include "engine/display/Bitmap.h"
#include "engine/host/VeltroFile.h"

namespace ambrel {

/// Writes the bitmap as a PNG picture: grey for 8 bits a pixel, else red, green and blue, with the
/// coverage if it has one. Throws veltroFileException when the file does not take it.
void WritePng(VeltroFile& file, const Bitmap& bitmap);

} // namespace ambrel
