#pragma once

#include "engine/host/Geometry.h"

#include <vector>

namespace ambrel {

class Bitmap;

/// Draws lines with soft edges at places between pixels. They are gathered first and painted together, so
/// that no pixel gets the colour twice where they meet or cross.
class SmoothLines {
public:
    /// Ends are round; a line without length is a disc. Pixels have their centres at whole numbers.
    void Add(const Vector3& from, const Vector3& to, double width = 1.0);
    void AddCircle(const Vector3& centre, double radius, double width = 1.0);
    /// Within the clip of the bitmap. All lines are forgotten afterwards.
    void Paint(Bitmap& target, const Colour& colour);

private:
    struct Line {
        double x1, y1, x2, y2, radius;
    };

    void Cover(const Line& line);

    std::vector<Line> lines_;
    // Kept from one painting to the next: how far each pixel of the clip is covered, and which are at all.
    std::vector<uint8_t> coverage_;
    std::vector<uint32_t> covered_;
    int left_ = 0, top_ = 0, width_ = 0, height_ = 0;
};

} // namespace ambrel
