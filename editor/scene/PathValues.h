#pragma once

#include "engine/path/StepPath.h"

namespace ambrel {

class Actor;

/// True if the actor does not move, because all control points of its path have the same position.
bool IsMotionless(const StepPath& path);

// The following functions must be called while a PathChange exists.

/// Sets a value at a control point of the path, e.g. the position. Unset components of `value` stay
/// unchanged. Then recalculates all control points whose value the author has not set. If the actor stands
/// still, the whole path is moved, unless the author has already set the position of another control point.
void SetPathValue(StepPath& path, int point, PathTriple triple, const Vector3& value);

/// Recalculates positions and times after control points were added, removed or changed. The first and the
/// last control point are placed in line with the curve.
void RecalculatePath(StepPath& path);

/// The last control point of a repeating path contains the command that restarts the path. If another control
/// point has become the last one, this function moves the command to it: from the program `from` to the
/// program `to`.
void MoveRestartCommand(Program& from, Program& to, const Actor& actor);

} // namespace ambrel
