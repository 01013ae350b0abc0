#pragma once

#include "engine/host/plugins/Mesh.h"
#include "plugins/ambrel3d/Float4.h"

#include <array>

namespace ambrel {

/// Divides a polygon of any shape into triangles with the same orientation.
class PolygonCutter {
public:
    using Triangle = std::array<int32_t, 3>;

    /// Prepares cutting a polygon. `corners` are the indices of its vertices.
    PolygonCutter(const std::vector<MeshVertex>& vertices, std::vector<int32_t> corners);

    /// Returns the triangles. If the polygon crosses itself, some parts may be missing.
    std::vector<Triangle> Cut();

private:
    /// Reason why a corner cannot be cut off: the index of a vertex inside the triangle, or one of these
    /// values.
    enum Obstacle : int32_t { Unknown = -1, None = -2, Reflex = -3 };

    int32_t At(size_t position) const { return corners_[position % corners_.size()]; }
    Obstacle FindObstacleToCut(size_t position) const;
    void Remove(size_t position);

    Float4 PositionOfVertex(int32_t vertex) const { return PositionOf(vertices_[vertex]); }

    const std::vector<MeshVertex>& vertices_;
    std::vector<int32_t> corners_;
    Float4 normal_{};
    /// Cached result for each corner, so that only the neighbours of a removed corner are checked again.
    std::vector<Obstacle> obstacles_;
};

} // namespace ambrel
