#pragma once

#include "engine/path/StepPath.h"

namespace ambrel {

class Actor;

/// Whether the actor stays where it is: all points that it passes lie together.
bool StandsStill(const StepPath& path);

// All of these are parts of a PathChange, which has the looks follow.

/// The author sets a value at a point; unset components stay. Points for which he has set nothing follow: a
/// path that stands still and was placed nowhere else moves as a whole.
void SetPathValue(StepPath& path, int point, PathTriple triple, const Vector3& value);

/// Single points, their tweens or the curve between them have changed: the places that the author has not set
/// follow, and then the times. The control points before the start and behind the end lead the curve straight
/// on.
void SettlePath(StepPath& path);

/// An actor that goes round without end does so from the last point, whichever that is: from the program of
/// the old one to that of the new one.
void MoveRestart(Program& from, Program& to, const Actor& actor);

} // namespace ambrel
