#pragma once

#include "plugins/pictureport/Picture.h"

#include <span>

namespace ambrel {

/// Null when the bytes hold no picture that can be read. The extension, in lower case and without its dot,
/// only serves formats that cannot be told by their contents. With a `least` size, photographs may come
/// smaller than they are, and still larger than that both ways.
Picture ReadPicture(std::span<const uint8_t> bytes, const WString& extension, int least = 0);

} // namespace ambrel
