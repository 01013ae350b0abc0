/*
 * Fills polygons row by row and builds the polygons for curves and thick lines. AddArc and
 * AddBezier append points to a figure, ThickLineOutline turns lines into overlapping discs and
 * rectangles, and ForEachSpan reports the runs of pixels in each row. It keeps a list of the edges
 * that cross the current row, which works because EdgesOf sorts them by their upper end.
 */
#include "engine/display/metafile/ShapeFill.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace ambrel {

namespace {

struct Edge {
    double top;
    double bottom;
    double x; ///< horizontal position of the upper end
    double slope;
    int direction;
};

// Joins the last point to the first even if the figure is not closed, because an area needs a
// boundary without gaps.
std::vector<Edge> EdgesOf(const Shape& shape) {
    std::vector<Edge> edges;
    for (const Figure& figure : shape) {
        for (size_t i = 0; i < figure.points.size(); ++i) {
            ShapePoint a = figure.points[i];
            ShapePoint b = figure.points[(i + 1) % figure.points.size()];
            // The slope of a horizontal edge would be a division by zero. Its neighbours already
            // bound the rows above and below it.
            if (a.y == b.y) continue;
            const int direction = a.y < b.y ? 1 : -1;
            if (direction < 0) std::swap(a, b);
            edges.push_back({a.y, b.y, a.x, (b.x - a.x) / (b.y - a.y), direction});
        }
    }
    std::sort(edges.begin(), edges.end(), [](const Edge& a, const Edge& b) { return a.top < b.top; });
    return edges;
}

// Returns the first pixel whose centre is not before the position: 2.5 gives 2, and 2.6 gives 3.
// Used for both ends of a run, this gives an exclusive end, so areas that share a border share no
// pixel. The limits keep the conversion to int from overflowing.
int PixelFrom(double position) {
    return static_cast<int>(std::ceil(std::clamp(position, -1e6, 1e6) - 0.5));
}

} // namespace

void ForEachSpan(const Shape& shape, bool winding, const PixelRect& limits,
                 const std::function<void(int y, int first, int end)>& span) {
    const std::vector<Edge> edges = EdgesOf(shape);
    if (edges.empty()) return;
    std::vector<const Edge*> active;
    std::vector<std::pair<double, int>> crossings;
    size_t next = 0;
    for (int y = std::max(limits.top, PixelFrom(edges.front().top)); y < limits.bottom; ++y) {
        const double middle = y + 0.5;
        // An edge counts from its top up to, but not including, its bottom. If two edges of a side
        // meet exactly at the middle of a row, only the lower one is counted there.
        for (; next < edges.size() && edges[next].top <= middle; ++next) active.push_back(&edges[next]);
        std::erase_if(active, [&](const Edge* edge) { return edge->bottom <= middle; });
        if (active.empty() && next == edges.size()) return;
        crossings.clear();
        for (const Edge* edge : active)
            crossings.push_back({edge->x + (middle - edge->top) * edge->slope, edge->direction});
        std::sort(crossings.begin(), crossings.end());
        int inside = 0;
        for (size_t i = 0; i + 1 < crossings.size(); ++i) {
            // For two overlapping squares of the same direction, `inside` becomes 1, 2, 1, 0 with
            // `winding`, so the overlap is filled. Without it, the count is 1, 2, 3, 4, and the
            // overlap stays empty.
            inside += winding ? crossings[i].second : 1;
            if (winding ? inside == 0 : inside % 2 == 0) continue;
            const int first = std::max(limits.left, PixelFrom(crossings[i].first));
            const int end = std::min(limits.right, PixelFrom(crossings[i + 1].first));
            if (first < end) span(y, first, end);
        }
    }
}

Shape ThickLineOutline(const Shape& shape, double width) {
    constexpr double Turn = 2 * std::numbers::pi;
    const double radius = width / 2;
    Shape lines;
    for (const Figure& figure : shape) {
        const size_t count = figure.points.size();
        for (size_t i = 0; i < count; ++i) {
            const ShapePoint a = figure.points[i];
            Figure& joint = lines.emplace_back();
            // Each point gets a disc, which rounds both the joints and the ends. A figure with a
            // single point thus becomes a dot.
            AddArc(joint, a, radius, radius, 0, Turn);
            if (i + 1 == count && !figure.closed) break;
            const ShapePoint b = figure.points[(i + 1) % count];
            const double length = std::hypot(b.x - a.x, b.y - a.y);
            if (length == 0) continue;
            // Calculate the corners in the same order (clockwise or not) as those of the round joints between
            // lines. Otherwise, the parts where they overlap would stay empty.
            const ShapePoint side = {(b.y - a.y) * radius / length, -(b.x - a.x) * radius / length};
            lines.push_back({{{a.x + side.x, a.y + side.y},
                              {b.x + side.x, b.y + side.y},
                              {b.x - side.x, b.y - side.y},
                              {a.x - side.x, a.y - side.y}},
                             true});
        }
    }
    return lines;
}

void AddArc(Figure& figure, ShapePoint centre, double radiusX, double radiusY, double from, double to) {
    // The number of steps grows with the root of the radius, which keeps the polygon within about
    // 0.06 units of the curve. A full circle of radius 100 gets 95 steps. The upper limit for the
    // radius bounds the number of points.
    const double radius = std::min(1e5, std::max(std::fabs(radiusX), std::fabs(radiusY)));
    const int steps =
        std::max(4, static_cast<int>(std::ceil(std::fabs(to - from) * std::sqrt(radius) * 1.5)));
    for (int i = 0; i <= steps; ++i) {
        const double angle = from + (to - from) * i / steps;
        figure.points.push_back({centre.x + radiusX * std::cos(angle), centre.y + radiusY * std::sin(angle)});
    }
}

void AddBezier(Figure& figure, ShapePoint control1, ShapePoint control2, ShapePoint end) {
    constexpr int Steps = 16;
    // The figure must already have a point. It is not added again, so the loop starts at 1.
    const ShapePoint start = figure.points.back();
    for (int i = 1; i <= Steps; ++i) {
        const double t = static_cast<double>(i) / Steps;
        const double s = 1 - t;
        const double w[] = {s * s * s, 3 * s * s * t, 3 * s * t * t, t * t * t};
        figure.points.push_back({w[0] * start.x + w[1] * control1.x + w[2] * control2.x + w[3] * end.x,
                                 w[0] * start.y + w[1] * control1.y + w[2] * control2.y + w[3] * end.y});
    }
}

} // namespace ambrel
