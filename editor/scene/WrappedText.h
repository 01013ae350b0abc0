#pragma once

#include "engine/host/Geometry.h"

namespace ambrel {

class Actor;
class StepPath;
class TextObject;

/// Returns the text of the actor if it has word wrap. Otherwise, returns null.
TextObject* FindWrappedText(const Actor& actor);

/// Turns on word wrap for a text. Its upper left corner stays in place. It keeps its width, unless it would
/// extend beyond the right edge of the canvas.
void StartWordWrap(TextObject& text, StepPath& path, int point, const Vector3& canvas);

/// Gives the actor the size of its text at this control point. Otherwise, the letters would be stretched to
/// the size of the actor.
void FitBoxToText(const TextObject& text, StepPath& path, int point);

/// Sets the width of the text at a control point of its path, and calculates the lines again. The letters
/// keep their size. If there are more lines, the text grows downwards.
void WrapToWidth(TextObject& text, StepPath& path, int point, double width);

} // namespace ambrel
