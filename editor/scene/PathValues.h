#pragma once

#include "engine/path/StepPath.h"

namespace ambrel {

class Actor;

/// True if the actor does not move, because all control points of its path have the same position.
bool IsMotionless(const StepPath& path);

// The following functions must be called while a PathChange exists.

/// Sets a value at a control point of the path. Unset components of `value` stay unchanged. Other points
/// whose value was not set by the author are recalculated. If the actor does not move and the author has set
/// no other position, the whole path is moved.
void SetPathValue(StepPath& path, int point, PathTriple triple, const Vector3& value);

/// Recalculates positions and times after control points were added, removed or changed. The first and the
/// last control point are placed in line with the curve.
void RecalculatePath(StepPath& path);

/// Moves the command that restarts a repeating path. This command is part of the last control point's
/// program. Must be called if another control point has become the last one.
void MoveRestartCommand(Program& from, Program& to, const Actor& actor);

} // namespace ambrel
