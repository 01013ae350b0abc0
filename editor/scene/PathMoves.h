#pragma once

#include "engine/host/Geometry.h"

namespace ambrel {

class Path;

/// Moves the position `wanted` so that it lies horizontally, vertically or diagonally next to `neighbour`.
/// Its distance from `neighbour` stays the same. Returns the new position.
Vector3 SnapToEightDirections(const Vector3& neighbour, const Vector3& wanted);

/// Rotates and scales a path, so that its control point `moved` gets the new position. The control point
/// `pivot` stays in place.
void RotateAndScalePath(Path& path, int pivot, int moved, const Vector3& position);

} // namespace ambrel
