#pragma once

#include "engine/display/Bitmap.h"
#include "engine/host/files/VeltroFile.h"

#include <functional>
#include <span>

namespace ambrel {

/// Writes a bitmap as a PNG picture: grey for 8 bits per pixel, otherwise RGB or RGBA. `profile` is an ICC
/// colour profile. It is only needed if the colours are not sRGB. Throws veltroFileException if writing
/// fails.
///
/// `progress` is called with the number of rows written since its last call. While no row is finished, it is
/// called regularly with 0. It may throw an exception to cancel writing.
void WritePng(VeltroFile& file, const Bitmap& bitmap, const std::function<void(int rows)>& progress = {},
              std::span<const uint8_t> profile = {});

} // namespace ambrel
