#include "editor/scene/paths/RotationRing.h"

#include "engine/display/SmoothLines.h"
#include "engine/gui/base/input/PointerNumbers.h"

#include <cmath>

namespace ambrel {

namespace {

/// Width in pixels of the frame around a selected actor.
constexpr double Frame = 6;
/// The mouse can drag a handle if it is at most this number of pixels away from the centre of the handle.
constexpr double Grip = 7;
constexpr double RingReach = 70;

} // namespace

RotationRing::RotationRing(const Vector3& centre, const Vector3& size)
    : centre_(centre), width_(size.x + 2 * Frame), height_(size.y + 2 * Frame),
      radius_(std::hypot(width_, height_) / 2) {}

bool RotationRing::IsOnActorsFrame(double x, double y) const {
    const double fromX = std::fabs(x - centre_.x), fromY = std::fabs(y - centre_.y);
    const bool inside = fromX <= width_ / 2 && fromY <= height_ / 2;
    return inside && (fromX > width_ / 2 - Frame || fromY > height_ / 2 - Frame);
}

RotationRing::Handle RotationRing::HandleAt(double x, double y) const {
    const auto isNear = [&](double dx, double dy) {
        return std::fabs(x - centre_.x - dx) <= Grip && std::fabs(y - centre_.y - dy) <= Grip;
    };
    if (isNear(-radius_, 0) || isNear(radius_, 0)) return AroundY;
    if (isNear(0, -radius_) || isNear(0, radius_)) return AroundX;
    if (isNear(radius_, radius_)) return Depth;
    const double distance = std::hypot(x - centre_.x, y - centre_.y);
    if (distance < radius_) return IsOnActorsFrame(x, y) ? None : AroundXY;
    return distance <= radius_ + RingReach ? AroundZ : None;
}

int RotationRing::MousePointerFor(Handle handle) {
    constexpr int pointers[] = {pointer::Arrow,   pointer::RotateX,  pointer::RotateY,
                                pointer::RotateZ, pointer::Rotate3d, pointer::Hand1};
    return pointers[handle];
}

void RotationRing::Draw(Bitmap& target, SmoothLines& lines) const {
    constexpr double size = 5;
    const Colour grey(130, 130, 130), white(255, 255, 255), red(130, 0, 0), blue(0, 0, 255);
    lines.AddCircle(centre_, radius_, 1.3);
    lines.Paint(target, grey);
    const auto draw = [&](std::initializer_list<Vector3> places, const Colour& colour) {
        for (const double radius : {size + 1, size}) {
            for (const Vector3& place : places) {
                const Vector3 at{centre_.x + place.x * radius_, centre_.y + place.y * radius_, 0};
                lines.Add(at, at, 2 * radius);
            }
            lines.Paint(target, radius > size ? white : colour);
        }
    };
    draw({{0, -1, 0}, {0, 1, 0}, {-1, 0, 0}, {1, 0, 0}}, red);
    draw({{1, 1, 0}}, blue);
}

} // namespace ambrel
