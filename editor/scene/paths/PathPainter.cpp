#include "editor/scene/paths/PathPainter.h"

#include "engine/display/Bitmap.h"
#include "engine/gui/base/GObject.h"
#include "engine/path/Path.h"

#include <algorithm>
#include <cmath>

namespace ambrel {

namespace {

constexpr DimensionRange InPlane{0, 1};
constexpr double LineWidth = 1.3;

/// Returns a vector of length 1 that is perpendicular to `direction`.
Vector3 Across(const Vector3& direction) {
    const double length = std::hypot(direction.x, direction.y);
    return length > 0 ? Vector3{direction.y / length, -direction.x / length, 0} : Vector3{};
}

Vector3 Times(const Vector3& vector, double factor) {
    return {vector.x * factor, vector.y * factor, 0};
}

double LengthOf(const std::array<Vector3, 4>& hull) {
    double length = 0;
    for (int i = 0; i < 3; ++i) length += std::hypot(hull[i + 1].x - hull[i].x, hull[i + 1].y - hull[i].y);
    return length;
}

/// Ticks on a path mark tenths of a second. If there is not enough room for all of them, only every tenth,
/// hundredth etc. tick is drawn. Returns 10, 100 etc. in this case, otherwise 1.
int TickStep(double pixelsPerTenth) {
    constexpr double closest = 3;
    int step = 1;
    while (step < 1000 && pixelsPerTenth * step < closest) step *= 10;
    return step;
}

} // namespace

void PathPainter::Begin(Bitmap& target, const GObject& view, const Vector3& origin, const Look& look) {
    target_ = &target;
    view_ = &view;
    origin_ = origin;
    look_ = look;
    pieces_.clear();
}

Vector3 PathPainter::CanvasToBitmap(Vector3 position) const {
    view_->MapPoint(position.x, position.y, Mapping::Position);
    return {position.x + origin_.x, position.y + origin_.y, position.z};
}

PathPainter::Hull PathPainter::HullOf(const Path& path, int segment) const {
    double values[8];
    path.Curve().GetSegmentHull(segment, values, InPlane);
    Hull hull;
    for (int i = 0; i < 4; ++i) hull[i] = CanvasToBitmap({values[2 * i], values[2 * i + 1], 0});
    return hull;
}

bool PathPainter::IsOutsideVisibleArea(const Hull& hull) const {
    // Number of pixels by which ticks and shadows may extend beyond the curve.
    constexpr double margin = 10;
    const auto [left, right] = std::minmax({hull[0].x, hull[1].x, hull[2].x, hull[3].x});
    const auto [top, bottom] = std::minmax({hull[0].y, hull[1].y, hull[2].y, hull[3].y});
    const PixelRect clip = target_->GetClipPixels();
    return right < clip.left - margin || left > clip.right + margin || bottom < clip.top - margin ||
           top > clip.bottom + margin;
}

void PathPainter::AddCurve(const Path& path, int lit) {
    // The curve is drawn as a series of straight lines. This is their length in pixels, which is so short
    // that the corners are not visible.
    constexpr double chord = 5;
    constexpr double mostChords = 500;
    const Spline& curve = path.Curve();
    for (int segment = 1; segment <= curve.LastSegment(); ++segment) {
        const Hull hull = HullOf(path, segment);
        if (IsOutsideVisibleArea(hull)) continue;
        const int count = static_cast<int>(std::clamp(LengthOf(hull) / chord, 1.0, mostChords));
        Vector3 from = hull[0];
        for (int i = 1; i <= count; ++i) {
            double at[2];
            curve.EvaluateSegment(segment, static_cast<double>(i) / count, at, InPlane);
            const Vector3 to = CanvasToBitmap({at[0], at[1], 0});
            pieces_.push_back({from, to, Across({to.x - from.x, to.y - from.y, 0}), segment == lit});
            from = to;
        }
    }
}

void PathPainter::AddTimeTicks(const Path& path, int lit) {
    constexpr double shortTick = 4, longTick = 8;
    const Spline& curve = path.Curve();
    for (int segment = 1; segment <= curve.LastSegment(); ++segment) {
        const double start = curve.GetSegmentStart(segment), length = curve.GetSegmentLength(segment);
        const Hull hull = HullOf(path, segment);
        const double pixels = LengthOf(hull);
        if (length <= 0 || pixels < 1 || IsOutsideVisibleArea(hull)) continue;
        const int step = TickStep(pixels / length / 10);
        // There may be a tick where two parts of the path meet. Each part only draws the tick at its
        // beginning, so that it is not drawn twice. The last part also draws the one at its end.
        const bool isLast = segment == curve.LastSegment();
        const double end = start + length + (isLast ? Tolerance : -Tolerance);
        auto tenth = static_cast<int64_t>(std::ceil((start - Tolerance) * 10 / step)) * step;
        for (; tenth * 0.1 <= end; tenth += step) {
            constexpr double instant = 0.001;
            const double time = std::min(tenth * 0.1, start + length * (1 - instant));
            double at[2], next[2];
            path.GetValuesAt(time, at);
            path.GetValuesAt(time + length * instant, next);
            const Vector3 centre = CanvasToBitmap({at[0], at[1], 0});
            const Vector3 across = Across({next[0] - at[0], next[1] - at[1], 0});
            const Vector3 half = Times(across, tenth % 10 == 0 ? longTick : shortTick);
            pieces_.push_back({centre - half, centre + half, Across(across), segment == lit});
        }
    }
}

void PathPainter::AddPointTick(const Path& path, int point, bool lit) {
    // Distance between a control point and the ticks beside it, and also the length of these ticks, in
    // pixels.
    constexpr double gap = 16;
    const int reached = std::clamp(point, 1, path.PointCount() - 2);
    const Vector3 centre = CanvasToBitmap(path.GetPosition(reached));
    const Vector3 across = Across(path.GetDirection(point));
    for (const double side : {gap, -gap})
        pieces_.push_back(
            {centre + Times(across, side), centre + Times(across, 2 * side), Across(across), lit});
}

void PathPainter::Paint() {
    if (look_.shadow) {
        for (const Piece& piece : pieces_)
            lines_.Add(piece.from + piece.shadow, piece.to + piece.shadow, LineWidth);
        lines_.Paint(*target_, Colour(8, 8, 8));
    }
    for (const bool lit : {false, true}) {
        for (const Piece& piece : pieces_)
            if (piece.lit == lit) lines_.Add(piece.from, piece.to, LineWidth);
        lines_.Paint(*target_, lit ? look_.lit : look_.line);
    }
}

} // namespace ambrel
