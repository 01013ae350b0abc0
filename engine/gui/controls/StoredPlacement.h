#pragma once

#include "engine/host/Geometry.h"
#include "engine/host/WString.h"

namespace ambrel {

/// Returns the saved position and size of a window, or `usual` if nothing was saved. `prefix` is the
/// beginning of the names in the settings.
Rect LoadWindowPlacement(const WString& prefix, const Rect& usual);
void SaveWindowPlacement(const WString& prefix, const Rect& placement);

} // namespace ambrel
