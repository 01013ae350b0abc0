#pragma once

#include "engine/display/Bitmap.h"
#include "engine/host/VeltroFile.h"

#include <stop_token>

namespace ambrel {

/// Draws a JPEG picture upright into the bitmap, which takes the picture's size with `resize`, or a half,
/// quarter or eighth of it where the bitmap needs no more. False when the file holds none, the picture is
/// damaged, or somebody stops it. What is missing at the end of a file stays grey.
bool LoadJPEG(Bitmap& target, VeltroFile& file, bool resize, const std::stop_token& stop = {});
/// Whether its colours are among those that LoadJPEG knows: print shops have others.
bool KnowsColoursOfJPEG(VeltroFile& file);
bool ReadJPEGSize(VeltroFile& file, int& width, int& height);

} // namespace ambrel
