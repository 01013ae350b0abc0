#pragma once

#include "engine/host/Geometry.h"

namespace ambrel {

class Actor;
class StepPath;
class TextObject;

/// Returns the text of an actor if its lines are broken to fit its box. Returns null for any other actor.
TextObject* FindWrappedText(const Actor& actor);

/// Starts word wrap for a text. The box keeps its upper left corner and its width, but does not extend beyond
/// the right edge of the canvas. If the text does not move and is higher than the canvas, the box does not
/// begin above the canvas. The letters are no longer stretched.
void StartWordWrap(TextObject& text, StepPath& path, int point, const Vector3& canvas);

/// Changes the size of the box to that of the text, so that the letters are no longer stretched.
void FitBoxToText(const TextObject& text, StepPath& path, int point);

/// Sets the width of the box at a control point. The letters keep their size along the whole path, and the
/// box grows downwards if the text needs more lines. If `width` is unset, nothing changes.
void WrapToWidth(TextObject& text, StepPath& path, int point, double width);

} // namespace ambrel
