/*
 * Declares the step that gives triangle corners their texture coordinates, either by projecting
 * vertex positions or by looking up vertex tags in the layer's maps.
 */
#pragma once

#include "engine/host/plugins/Mesh.h"
#include "plugins/shapeimport/Lwo2Model.h"

namespace ambrel::lwo2 {

/// Calculates the texture coordinates for the triangles of a layer.
class Mapping {
public:
    Mapping(const Layer& layer, const Mesh& mesh) : layer_(layer), mesh_(mesh) {}

    void Apply(const Block& block, MeshTriangle& triangle) const;

private:
    using Corner = MeshTriangle::Corner;

    Point PositionInTextureSpace(const Block& block, const MeshVertex& vertex) const;
    Corner CubeTextureCoordinates(const MeshTriangle& triangle, const Point& place) const;
    void ApplyVertexMaps(const Block& block, MeshTriangle& triangle) const;

    // Both members are references, so the layer and the mesh must outlive this object.
    const Layer& layer_;
    const Mesh& mesh_;
};

} // namespace ambrel::lwo2
