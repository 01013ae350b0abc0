#pragma once

#include "engine/host/Geometry.h"

namespace ambrel {

class Actor;
class StepPath;
class TextObject;

/// Returns the text of an actor if word wrap is switched on for it. Returns null for all other actors.
TextObject* FindWrappedText(const Actor& actor);

/// Switches word wrap on for a text. Its box keeps its upper left corner and its width, but becomes narrower
/// if it extends beyond the right edge of the canvas. If the letters were stretched to fit the box, they get
/// their normal proportions.
void StartWordWrap(TextObject& text, StepPath& path, int point, const Vector3& canvas);

/// Changes the size of the box to that of the text. Otherwise, the letters would be stretched to fit the box.
void FitBoxToText(const TextObject& text, StepPath& path, int point);

/// Sets the width of a text box at a control point, and wraps the text again. The letters keep their size. If
/// the text needs more lines, the box grows downwards. If `width` is unset, nothing changes.
void WrapToWidth(TextObject& text, StepPath& path, int point, double width);

} // namespace ambrel
