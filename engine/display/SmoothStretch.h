#pragma once

#include "engine/host/Geometry.h"

namespace ambrel {

class Bitmap;

/// Draws an area of a picture into an area of any size, within the clip, at the pace of a film: enlarged
/// pixels run into each other, and each pixel of a reduced picture is the average of what it covers. Without
/// areas, all of both.
void StretchSmoothly(Bitmap& dest, const Rect& destArea, Bitmap& source, const Rect& sourceArea = {});

} // namespace ambrel
