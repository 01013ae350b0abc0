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

/// Calls span(y, first, end) for the pixels whose centres lie inside the shape, within the limits. With
/// `winding`, what several figures cover in the same direction is inside; otherwise only what an odd number
/// of edges encloses.
void ForSpans(const Shape& shape, bool winding, const PixelRect& limits,
              const std::function<void(int y, int first, int end)>& span);

/// The outline of lines drawn along the figures with a round pen; to be filled with `winding`.
Shape WideLines(const Shape& shape, double width);

/// Points along an ellipse from one angle to another, in radians, growing downwards from the right.
void AddArc(Figure& figure, ShapePoint centre, double radiusX, double radiusY, double from, double to);
/// A curve from the figure's last point.
void AddBezier(Figure& figure, ShapePoint control1, ShapePoint control2, ShapePoint end);

} // namespace ambrel
