#pragma once

#include "engine/host/Mesh.h"

namespace ambrel {

/// The renderer's meshes.
class ModelMesh final : public Mesh {
public:
    void FitToBox(const MeshBox& box) override;
    void Scale(float factor) override;
    void AddPolygon(std::vector<int32_t> corners, int16_t material, uint16_t sourcePolygon) override;
    int WeldVertices(float tolerance) override;
    void RemoveSmallTriangles(float maximumArea) override;
    void OrientTriangles() override;

    /// Around all vertices; upside down when there is none.
    static MeshBox BoundingBox(const Mesh& mesh);
    /// From the point that it turns around to its farthest vertex.
    static float Reach(const Mesh& mesh);
    /// For each material, how far a whole texture would reach on the model.
    const std::vector<float>& TextureReaches() const;

private:
    void TurnOutwards(const std::vector<size_t>& group);

    mutable std::vector<float> textureReaches_; ///< none until somebody asks
};

} // namespace ambrel
