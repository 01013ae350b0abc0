#pragma once

#include "engine/display/Bitmap.h"
#include "engine/host/files/VeltroFile.h"

#include <stop_token>

namespace ambrel {

/// Loads a JPEG picture into the bitmap and rotates it upright. With `resize`, the bitmap gets the size of
/// the picture, or 1/2, 1/4 or 1/8 of it if Bitmap::SetLargestDisplaySize allows. Returns false if the file
/// is damaged or `stop` was requested. If only the end of the file is missing, that part of the picture stays
/// grey.
bool LoadJPEG(Bitmap& target, VeltroFile& file, bool resize, const std::stop_token& stop = {});
/// True if LoadJPEG can show the colours of the picture without a colour profile. Returns false for printing
/// colours (CMYK). Only reads the start of the file, unless the picture is stored in several passes.
bool CanDecodeColours(VeltroFile& file);
bool ReadJPEGSize(VeltroFile& file, int& width, int& height);

} // namespace ambrel
