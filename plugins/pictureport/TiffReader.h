#pragma once

#include "plugins/pictureport/Picture.h"

#include <span>

namespace ambrel {

bool IsTiff(std::span<const uint8_t> bytes);
/// Returns the picture as it is stored; `orientation` tells how it must be rotated. Returns null if libtiff
/// does not support the format.
Picture ReadTiff(std::span<const uint8_t> bytes, int& orientation);

} // namespace ambrel
