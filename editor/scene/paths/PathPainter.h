#pragma once

#include "engine/display/SmoothLines.h"

#include <array>
#include <vector>

namespace ambrel {

class GObject;
class Path;

/// Draws the paths of actors as curves. Short lines across the curve (ticks) mark times and control points.
///
/// Functions that begin with "Add" collect lines, and Paint() draws them. AddCurve() and AddTimeTicks()
/// highlight the part of the path that begins at the control point with the index `lit`.
class PathPainter {
public:
    struct Look {
        Colour line;
        Colour lit;
        bool shadow = false;
    };

    /// Must be called before anything is added. `origin` is the position of `view` in the bitmap `target`.
    void Begin(Bitmap& target, const GObject& view, const Vector3& origin, const Look& look);
    /// Converts a position on the canvas to a position in the bitmap.
    Vector3 CanvasToBitmap(Vector3 position) const;

    void AddCurve(const Path& path, int lit);
    /// Adds ticks that mark the time: a short one for each tenth of a second, and a longer one for each
    /// second. If there is not enough room, some are left out.
    void AddTimeTicks(const Path& path, int lit);
    /// Adds ticks that mark a control point of the path.
    void AddPointTick(const Path& path, int point, bool lit);
    void Paint();
    SmoothLines& Lines() { return lines_; }

private:
    struct Piece {
        Vector3 from;
        Vector3 to;
        /// Offset of the line's shadow from the line.
        Vector3 shadow;
        bool lit;
    };

    using Hull = std::array<Vector3, 4>;

    Hull HullOf(const Path& path, int segment) const;
    bool IsOutsideVisibleArea(const Hull& hull) const;

    Bitmap* target_ = nullptr;
    const GObject* view_ = nullptr;
    Vector3 origin_;
    Look look_;
    std::vector<Piece> pieces_;
    SmoothLines lines_;
};

} // namespace ambrel
