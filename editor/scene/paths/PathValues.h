#pragma once

#include "engine/path/StepPath.h"

namespace ambrel {

class Actor;

/// True if the actor does not move, because all control points of its path have the same position.
bool IsMotionless(const StepPath& path);

// These functions must only be called while a PathChange exists.

/// Sets one kind of value, e.g. the position, at a control point of the path. Components that are COORD_UNSET
/// stay unchanged. If the actor does not move, a new position normally applies to its whole path.
void SetPathValue(StepPath& path, int point, PathTriple triple, const Vector3& value);

/// Calculates positions and times at all control points where the author has not set them. Must be called
/// after control points were added, removed or changed.
void RecalculatePath(StepPath& path);

/// If a path is repeated, its last control point contains a command that restarts it. When another control
/// point has become the last one, this function moves the command there. `from` and `to` are the lists of
/// commands of the two control points.
void MoveRestartCommand(Program& from, Program& to, const Actor& actor);

} // namespace ambrel
