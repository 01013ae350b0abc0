#pragma once

#include "engine/host/Geometry.h"

namespace ambrel {

class Path;

/// Returns the position that is nearest to `wanted` and lies horizontally, vertically or diagonally beside
/// `neighbour`, at the same distance.
Vector3 SnapToEightDirections(const Vector3& neighbour, const Vector3& wanted);

/// Rotates and scales a path so that its control point `moved` gets the given position. The control point
/// `pivot` stays in place.
void RotateAndScalePath(Path& path, int pivot, int moved, const Vector3& position);

} // namespace ambrel
