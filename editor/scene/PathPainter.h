#pragma once

#include "engine/display/SmoothLines.h"

#include <array>
#include <vector>

namespace ambrel {

class GObject;
class Path;

/// Draws the lines of paths as a view shows them: curves, and ticks across them.
///
/// Lines are added first and painted together. `lit` is the segment that stands out, which is also the
/// number of the point that it starts at.
class PathPainter {
public:
    struct Look {
        Colour line;
        Colour lit;
        bool shadow = false;
    };

    /// Begins a drawing on the bitmap, where the view has its corner at the origin.
    void Begin(Bitmap& target, const GObject& view, const Vector3& origin, const Look& look);
    /// Where a place on the canvas appears.
    Vector3 Mapped(Vector3 position) const;

    void AddCurve(const Path& path, int lit);
    /// One for each tenth of a second, a longer one for each second; fewer where they would lie too close.
    void AddTimeTicks(const Path& path, int lit);
    /// Draws attention to a point.
    void AddPointTick(const Path& path, int point, bool lit);
    void Paint();
    SmoothLines& Lines() { return lines_; }

private:
    struct Piece {
        Vector3 from;
        Vector3 to;
        Vector3 shadow; ///< how far from the piece
        bool lit;
    };

    using Hull = std::array<Vector3, 4>;

    Hull HullOf(const Path& path, int segment) const;
    bool IsOutside(const Hull& hull) const;

    Bitmap* target_ = nullptr;
    const GObject* view_ = nullptr;
    Vector3 origin_;
    Look look_;
    std::vector<Piece> pieces_;
    SmoothLines lines_;
};

} // namespace ambrel
