#include "plugins/ambrel3d/PolygonCutter.h"

#include <algorithm>

namespace ambrel {

namespace {

bool IsSame(Float4 a, Float4 b) {
    return a[0] == b[0] && a[1] == b[1] && a[2] == b[2];
}

} // namespace

PolygonCutter::PolygonCutter(const std::vector<MeshVertex>& vertices, std::vector<int32_t> corners)
    : vertices_(vertices), corners_(std::move(corners)), obstacles_(corners_.size(), Unknown) {
    if (corners_.size() <= 3) return;
    for (size_t i = 1; i + 1 < corners_.size(); ++i)
        normal_ += Cross(PositionOfVertex(corners_[i]) - PositionOfVertex(corners_[0]),
                         PositionOfVertex(corners_[i + 1]) - PositionOfVertex(corners_[i]));
}

std::vector<PolygonCutter::Triangle> PolygonCutter::Cut() {
    std::vector<Triangle> triangles;
    if (corners_.size() > 3) triangles.reserve(corners_.size() - 2);
    for (size_t position = 0; corners_.size() > 3 && position < corners_.size();) {
        Obstacle& obstacle = obstacles_[position];
        if (obstacle == Unknown) obstacle = FindObstacleToCut(position);
        if (obstacle != None) {
            ++position;
            continue;
        }
        triangles.push_back({At(position), At(position + 1), At(position + 2)});
        Remove((position + 1) % corners_.size());
        position = 0;
    }
    if (corners_.size() == 3) triangles.push_back({corners_[0], corners_[1], corners_[2]});
    return triangles;
}

PolygonCutter::Obstacle PolygonCutter::FindObstacleToCut(size_t position) const {
    const Float4 a = PositionOfVertex(At(position));
    const Float4 b = PositionOfVertex(At(position + 1));
    const Float4 c = PositionOfVertex(At(position + 2));
    const Float4 up = Normalised(Cross(b - a, c - b));
    if (Dot(up, normal_) < 0) return Reflex;

    const Float4 outwards[3] = {Cross(b - a, up), Cross(c - b, up), Cross(a - c, up)};
    for (const int32_t index : corners_) {
        const Float4 place = PositionOfVertex(index);
        if (IsSame(place, a) || IsSame(place, b) || IsSame(place, c)) continue;
        // Check whether the corner is inside the triangle that would be cut off. A corner exactly on the line
        // of the cut also counts as inside. Otherwise, the rest of the polygon would cross itself at this
        // corner.
        if (Dot(outwards[0], place - a) < 0 && Dot(outwards[1], place - b) < 0 &&
            Dot(outwards[2], place - c) <= 0)
            return Obstacle(index);
    }
    return None;
}

void PolygonCutter::Remove(size_t position) {
    const size_t count = corners_.size();
    const int32_t removed = corners_[position];
    std::ranges::replace(obstacles_, Obstacle(removed), Unknown);
    obstacles_[(position + count - 1) % count] = Unknown;
    obstacles_[(position + count - 2) % count] = Unknown;
    corners_.erase(corners_.begin() + position);
    obstacles_.erase(obstacles_.begin() + position);
}

} // namespace ambrel
