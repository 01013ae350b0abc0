#pragma once

#include "engine/display/Bitmap.h"

#include <functional>
#include <vector>

namespace ambrel {

struct ShapePoint {
    double x = 0;
    double y = 0;
};

struct Figure {
    std::vector<ShapePoint> points;
    bool closed = false;
};

using Shape = std::vector<Figure>;

/// Finds the pixels whose centre is inside the shape and inside `limits`. Calls span(y, first, end) for each
/// horizontal run of these pixels.
///
/// If `winding` is true, areas where figures with the same direction overlap are filled. Otherwise, they are
/// alternately filled and empty.
void ForEachSpan(const Shape& shape, bool winding, const PixelRect& limits,
                 const std::function<void(int y, int first, int end)>& span);

/// Returns the outline of thick lines with round ends. To fill it, call ForEachSpan with `winding`.
Shape ThickLineOutline(const Shape& shape, double width);

/// Adds points of an ellipse to the figure. Angles are in radians, clockwise from the right.
void AddArc(Figure& figure, ShapePoint centre, double radiusX, double radiusY, double from, double to);
/// Adds a Bézier curve that starts at the last point of the figure.
void AddBezier(Figure& figure, ShapePoint control1, ShapePoint control2, ShapePoint end);

} // namespace ambrel
