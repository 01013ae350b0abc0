#pragma once

#include "plugins/pictureport/Picture.h"

#include <span>

namespace ambrel {

/// Pictures for early mobile phones: black and white, without compression.
Picture ReadWirelessBitmap(std::span<const uint8_t> bytes);
std::vector<uint8_t> WriteWirelessBitmap(FIBITMAP& picture);

} // namespace ambrel
