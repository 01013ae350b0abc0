#pragma once

#include "plugins/pictureport/Picture.h"

#include <span>

namespace ambrel {

bool IsTiff(std::span<const uint8_t> bytes);
/// As the pixels lie in the file: PictureReader turns them. Null for the few kinds that libtiff does not
/// show.
Picture ReadTiff(std::span<const uint8_t> bytes, int& orientation);

} // namespace ambrel
