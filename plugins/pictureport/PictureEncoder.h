#pragma once

#include "plugins/pictureport/Picture.h"

namespace ambrel {

/// The bytes of a picture file in the format of the extension; none when it cannot be written.
std::vector<uint8_t> EncodePicture(FIBITMAP& picture, const WString& extension);

} // namespace ambrel
