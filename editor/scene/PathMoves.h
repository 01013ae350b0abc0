#pragma once

#include "engine/host/Geometry.h"

namespace ambrel {

class Path;

/// The place nearest to the wanted one that lies straight, upright or diagonally beside the neighbour, at the
/// same distance from it.
Vector3 InEightDirections(const Vector3& neighbour, const Vector3& wanted);

/// Turns and scales a whole path around its pivot so that the direction and distance of the moved point
/// become those of the position.
void TurnAndScale(Path& path, int pivot, int moved, const Vector3& position);

} // namespace ambrel
