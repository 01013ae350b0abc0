#pragma once

#include "engine/host/Geometry.h"

#include <functional>

namespace ambrel {

class Bitmap;
class GObject;

/// Returns the distance between an object and its shadow on the screen, in whole pixels.
Vector3 ShadowOffset(const GObject& object);

/// Draws the shadow of an object that is displayed in `area`. `alpha` is the object's opacity from 1 to 255,
/// or 0 for opaque. The shadow is never darker than the object.
///
/// If `isSolid` is true, the shadow is not drawn behind the object. `draw` is a function that draws the
/// object's shape in the given colour and opacity (1 to 255).
void DrawObjectShadow(Bitmap& target, const GObject& object, const Rect& area, int alpha, bool isSolid,
                      const std::function<void(const Rect& area, const Colour& colour, int alpha)>& draw);

} // namespace ambrel
