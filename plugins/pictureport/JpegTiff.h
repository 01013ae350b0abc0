#pragma once

#include "plugins/pictureport/Picture.h"

#include <span>

namespace ambrel {

/// TIFF files whose pixels are packed as JPEG, which the libav decoder shows as black.
bool IsJpegTiff(std::span<const uint8_t> bytes);
Picture ReadJpegTiff(std::span<const uint8_t> bytes);

} // namespace ambrel
