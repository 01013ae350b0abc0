#pragma once

#include "engine/host/plugins/Mesh.h"

namespace ambrel {

/// The renderer's implementation of a mesh.
class ModelMesh final : public Mesh {
public:
    void FitToBox(const MeshBox& box) override;
    void Scale(float factor) override;
    void AddPolygon(std::vector<int32_t> corners, int16_t material, uint16_t sourcePolygon) override;
    int WeldVertices(float tolerance) override;
    void RemoveSmallTriangles(float maximumArea) override;
    void OrientTriangles() override;

    /// Returns the bounding box of all vertices. Without vertices, its minimum exceeds its maximum.
    static MeshBox BoundingBox(const Mesh& mesh);
    /// Returns the distance from the rotation centre to the farthest vertex.
    static float FarthestVertexDistance(const Mesh& mesh);
    /// Returns, for each material, the length on the model that its texture covers before it is repeated.
    const std::vector<float>& TextureLengthsOnModel() const;

private:
    void TurnTrianglesOutwards(const std::vector<size_t>& group);

    mutable std::vector<float> textureReaches_; ///< calculated at the first call of TextureLengthsOnModel
};

} // namespace ambrel
