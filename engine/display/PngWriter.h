#pragma once

#include "engine/display/Bitmap.h"
#include "engine/host/VeltroFile.h"

#include <functional>
#include <span>

namespace ambrel {

/// Writes the bitmap as a PNG picture: grey for 8 bits a pixel, else red, green and blue, with the
/// coverage if it has one. Throws veltroFileException when the file does not take it. An ICC profile tells
/// which colours are meant, where they are not those of the screen.
///
/// `progress` hears of the rows that have been written since it was last called, and now and then while there
/// are none. What it throws ends the work.
void WritePng(VeltroFile& file, const Bitmap& bitmap, const std::function<void(int rows)>& progress = {},
              std::span<const uint8_t> profile = {});

} // namespace ambrel
