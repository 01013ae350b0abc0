#include "editor/scene/paths/PathMoves.h"

#include "engine/path/Path.h"

#include <cmath>
#include <numbers>

namespace ambrel {

Vector3 SnapToEightDirections(const Vector3& neighbour, const Vector3& wanted) {
    constexpr double eighth = std::numbers::pi / 4;
    const double dx = wanted.x - neighbour.x, dy = wanted.y - neighbour.y;
    const double angle = std::nearbyint(std::atan2(dy, dx) / eighth) * eighth;
    const double distance = std::hypot(dx, dy);
    return {neighbour.x + std::cos(angle) * distance, neighbour.y + std::sin(angle) * distance, wanted.z};
}

void RotateAndScalePath(Path& path, int pivot, int moved, const Vector3& position) {
    const Vector3 centre = path.GetPosition(pivot), from = path.GetPosition(moved);
    const double fromX = from.x - centre.x, fromY = from.y - centre.y;
    const double toX = position.x - centre.x, toY = position.y - centre.y;
    constexpr double nothing = 0.01;
    const double fromLength = std::hypot(fromX, fromY), toLength = std::hypot(toX, toY);
    if (fromLength < nothing || toLength < nothing) return;

    const double scale = toLength / fromLength;
    // The rotation and the change in size, as a complex number. The whole path is multiplied by it.
    const double real = (toX * fromX + toY * fromY) / (fromLength * fromLength);
    const double imaginary = (toY * fromX - toX * fromY) / (fromLength * fromLength);
    for (int point = 0; point < path.PointCount(); ++point) {
        const Vector3 at = path.GetPosition(point);
        const double x = at.x - centre.x, y = at.y - centre.y;
        path.SetPosition(point, {centre.x + x * real - y * imaginary, centre.y + x * imaginary + y * real,
                                 centre.z + (at.z - centre.z) * scale});
    }
}

} // namespace ambrel
