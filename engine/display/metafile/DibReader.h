#pragma once

#include "engine/display/Bitmap.h"

#include <span>

namespace ambrel {

/// Reads a picture from a metafile into a new 32-bit bitmap. The picture is a device-independent bitmap
/// (DIB). If `pixels` is empty, `header` contains everything: header, palette and pixels. Returns false if
/// the picture is compressed or damaged.
bool ReadDib(std::span<const uint8_t> header, std::span<const uint8_t> pixels, Bitmap& bitmap);

} // namespace ambrel
