#pragma once

#include "engine/host/Mesh.h"
#include "plugins/ambrel3d/Float4.h"

#include <array>

namespace ambrel {

/// Cuts a polygon of any shape into triangles that keep its winding.
class PolygonCutter {
public:
    using Triangle = std::array<int32_t, 3>;

    /// Corners are numbers of vertices.
    PolygonCutter(const std::vector<MeshVertex>& vertices, std::vector<int32_t> corners);

    /// What cannot be cut, since the polygon crosses itself, is left out.
    std::vector<Triangle> Cut();

private:
    /// What keeps the corner behind a position from being cut away: the vertex that lies in the way, or one
    /// of these.
    enum Obstacle : int32_t { Unknown = -1, None = -2, Reflex = -3 };

    int32_t At(size_t position) const { return corners_[position % corners_.size()]; }
    Obstacle FindObstacle(size_t position) const;
    void Remove(size_t position);

    Float4 Place(int32_t vertex) const { return PlaceOf(vertices_[vertex]); }

    const std::vector<MeshVertex>& vertices_;
    std::vector<int32_t> corners_;
    Float4 normal_{};
    /// Of each corner, so that a cut asks again only where it changed something.
    std::vector<Obstacle> obstacles_;
};

} // namespace ambrel
