#pragma once

#include "plugins/pictureport/Picture.h"

#include <span>

namespace ambrel {

/// Reads a picture file. Returns null if that fails. `extension` (lower case, without dot) is only needed for
/// formats that cannot be recognised by their contents. If `least` is given, large photographs may be
/// returned at a reduced resolution, with both sides still larger than `least`.
Picture ReadPicture(std::span<const uint8_t> bytes, const WString& extension, int least = 0);

} // namespace ambrel
