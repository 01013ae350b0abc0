#pragma once

#include "engine/path/Path.h"

namespace ambrel {

/// Returns the depth at which an actor is drawn at a control point of its path: its z coordinate minus half
/// of its size in the z direction.
inline double DrawnDepth(const Path& path, int point) {
    const double z = path.GetPosition(point).z, extent = path.GetSize(point).z;
    return IsUnset(extent) ? z : z - extent / 2;
}

} // namespace ambrel
