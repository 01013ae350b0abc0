#pragma once

#include "engine/host/Geometry.h"
#include "engine/host/WString.h"

namespace ambrel {

/// Where a window stood when it was closed last, from the shared settings that begin with the prefix.
Rect LoadPlacement(const WString& prefix, const Rect& usual);
void StorePlacement(const WString& prefix, const Rect& placement);

} // namespace ambrel
