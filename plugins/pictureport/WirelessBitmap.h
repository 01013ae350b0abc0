#pragma once

#include "plugins/pictureport/Picture.h"

#include <span>

namespace ambrel {

/// Wireless bitmaps (WBMP): uncompressed black-and-white pictures of early mobile phones.
Picture ReadWirelessBitmap(std::span<const uint8_t> bytes);
std::vector<uint8_t> WriteWirelessBitmap(FIBITMAP& picture);

} // namespace ambrel
