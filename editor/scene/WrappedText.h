#pragma once

#include "engine/host/Geometry.h"

namespace ambrel {

class Actor;
class StepPath;
class TextObject;

/// The text of an actor whose lines are broken to fit its box; null for any other actor.
TextObject* WrappedText(const Actor& actor);

/// A text begins to be wrapped: its box keeps its width, as far as that lies on the canvas, and its left
/// upper corner. If the text stands still and is higher than the canvas, it begins no higher than the canvas.
/// The letters get their own size and shape again.
void WrapInBox(TextObject& text, StepPath& path, int point, const Vector3& canvas);

/// The letters get their own size and shape again, and the box that which they need.
void FitBox(const TextObject& text, StepPath& path, int point);

/// The author gives the box that width at a point of the path. The letters stay as large as they are, all
/// along the path, and the box grows downwards as far as the lines need. An unset width changes nothing.
void WrapToWidth(TextObject& text, StepPath& path, int point, double width);

} // namespace ambrel
