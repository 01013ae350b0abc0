#pragma once

#include "engine/host/WString.h"

namespace ambrel {

/// True if a JPEG or PNG file ends too early, e.g. because it was not copied completely. Such a picture can
/// be loaded, but its lower part is grey. Returns false for other formats.
bool IsPictureFileIncomplete(const WString& name);

} // namespace ambrel
