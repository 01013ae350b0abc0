#pragma once

#include "engine/host/Geometry.h"
#include "engine/host/WString.h"

namespace ambrel {

/// Returns the saved position and size of a window, or `usual` if nothing was saved. The names of these
/// values in the settings begin with `prefix`.
Rect LoadWindowPlacement(const WString& prefix, const Rect& usual);
void SaveWindowPlacement(const WString& prefix, const Rect& placement);

} // namespace ambrel
