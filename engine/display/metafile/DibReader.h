#pragma once

#include "engine/display/Bitmap.h"

#include <span>

namespace ambrel {

/// Reads a device-independent bitmap (DIB) into a new 32-bit bitmap. Metafiles contain such bitmaps. If
/// `pixels` is empty, the pixels are in `header`, after the header and the palette. Returns false if the DIB
/// is compressed or damaged.
bool ReadDib(std::span<const uint8_t> header, std::span<const uint8_t> pixels, Bitmap& bitmap);

} // namespace ambrel
