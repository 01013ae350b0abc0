#pragma once

#include "plugins/pictureport/Picture.h"

namespace ambrel {

/// Returns the contents of a picture file in the format of the extension. Empty if the picture cannot be
/// written, e.g. because the format is not supported.
std::vector<uint8_t> EncodePicture(FIBITMAP& picture, const WString& extension);

} // namespace ambrel
