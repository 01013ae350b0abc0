#pragma once

#include "engine/host/Geometry.h"

#include <functional>

namespace ambrel {

class Bitmap;
class GObject;

/// How far the shadow of an object falls from it, as a view shows both. Whole pixels.
Vector3 ShadowOffset(const GObject& object);

/// Casts the shadow of an object that is shown in an area, as its look wants it. It is never darker than the
/// object itself, whose opacity is 1 to 255, or 0 for all of it. `draw` draws the object's shape in one
/// colour and at an opacity of 1 to 255. What is solid shows no shadow through itself.
void CastShadow(Bitmap& target, const GObject& object, const Rect& area, int alpha, bool isSolid,
                const std::function<void(const Rect& area, const Colour& colour, int alpha)>& draw);

} // namespace ambrel
