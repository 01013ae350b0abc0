#pragma once

#include "engine/display/Bitmap.h"

#include <span>

namespace ambrel {

/// Reads a device-independent bitmap, as metafiles hold them, into a new 32-bit bitmap. The pixels follow the
/// header and its palette unless they are given. False for packed or damaged ones.
bool ReadDib(std::span<const uint8_t> header, std::span<const uint8_t> pixels, Bitmap& bitmap);

} // namespace ambrel
