#pragma once

#include "engine/host/WString.h"

namespace ambrel {

/// True if a JPEG or PNG file ends too early, e.g. because it was not copied completely. Such a JPEG file can
/// be loaded, but its lower part is grey. Such a PNG file can only be loaded if all pixels are there. Returns
/// false for other formats.
bool IsPictureFileIncomplete(const WString& name);

} // namespace ambrel
