#pragma once

#include "engine/host/Geometry.h"

#include <vector>

namespace ambrel {

class Bitmap;

/// Draws anti-aliased lines. They are collected first and painted together, so that places where lines cross
/// do not become darker.
class SmoothLines {
public:
    /// Adds a line with round ends. A line of length 0 is a disc. Integer coordinates mean the centre of a
    /// pixel.
    void Add(const Vector3& from, const Vector3& to, double width = 1.0);
    void AddCircle(const Vector3& centre, double radius, double width = 1.0);
    /// Paints all lines that were added, limited to the clip rectangle of the bitmap, and removes them from
    /// the list.
    void Paint(Bitmap& target, const Colour& colour);

private:
    struct Line {
        double x1, y1, x2, y2, radius;
    };

    void AddLineCoverage(const Line& line);

    std::vector<Line> lines_;
    // Memory that is reused for the next painting: the opacity of each pixel, and the indices of pixels whose
    // opacity is not 0.
    std::vector<uint8_t> coverage_;
    std::vector<uint32_t> covered_;
    int left_ = 0, top_ = 0, width_ = 0, height_ = 0;
};

} // namespace ambrel
