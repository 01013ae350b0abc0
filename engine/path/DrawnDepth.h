#pragma once

#include "engine/path/Path.h"

namespace ambrel {

/// Returns the depth at which an actor is drawn at a control point of its path: its Z coordinate minus half
/// of its extent in depth.
inline double DrawnDepth(const Path& path, int point) {
    const double z = path.GetPosition(point).z, extent = path.GetSize(point).z;
    return IsUnset(extent) ? z : z - extent / 2;
}

} // namespace ambrel
