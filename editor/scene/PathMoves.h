#pragma once

#include "engine/host/Geometry.h"

namespace ambrel {

class Path;

/// Returns the position nearest to `wanted` that is horizontally, vertically or diagonally next to
/// `neighbour`. It is as far from `neighbour` as `wanted` is.
Vector3 SnapToEightDirections(const Vector3& neighbour, const Vector3& wanted);

/// Rotates and scales a path around its control point `pivot`, so that the control point `moved` gets the new
/// position.
void RotateAndScalePath(Path& path, int pivot, int moved, const Vector3& position);

} // namespace ambrel
