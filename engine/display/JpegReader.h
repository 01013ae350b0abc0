#pragma once

#include "engine/display/Bitmap.h"
#include "engine/host/VeltroFile.h"

namespace ambrel {

/// Draws a JPEG picture upright into the bitmap, which takes the picture's size with `resize`. False when the
/// file holds none or the picture is damaged. What is missing at the end of a file stays grey.
bool LoadJPEG(Bitmap& target, VeltroFile& file, bool resize);
bool ReadJPEGSize(VeltroFile& file, int& width, int& height);

} // namespace ambrel
