#pragma once

#include "engine/host/Geometry.h"

namespace ambrel {

class Bitmap;

/// Draws an area of `source`, scaled smoothly to `destArea` and limited to the clip rectangle. Fast enough
/// for films. An area that is not set means the whole bitmap.
void StretchSmoothly(Bitmap& dest, const Rect& destArea, Bitmap& source, const Rect& sourceArea = {});

} // namespace ambrel
