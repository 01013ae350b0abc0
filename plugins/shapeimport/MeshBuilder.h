#pragma once

#include "engine/host/plugins/Veltro3D.h"

#include <array>
#include <unordered_map>
#include <vector>

namespace ambrel {

/// Builds a mesh for a loader. Skips invalid faces and throws ModelError if the mesh becomes too large. If
/// Finish is not called, the mesh is deleted.
class MeshBuilder {
public:
    explicit MeshBuilder(Veltro3D& host);
    ~MeshBuilder();
    MeshBuilder(const MeshBuilder&) = delete;
    MeshBuilder& operator=(const MeshBuilder&) = delete;

    Mesh* operator->() const { return mesh_; }
    Mesh& operator*() const { return *mesh_; }
    /// Returns the number of added vertices. The mesh may contain fewer, because equal vertices can be
    /// merged.
    int VertexCount() const { return static_cast<int>(numbers_.size()); }

    /// Adds a vertex. If the mesh is full, merges vertices with equal positions.
    void AddVertex(float x, float y, float z);
    /// Adds a vertex with a tag. Such a vertex is never merged with others.
    void AddVertex(float x, float y, float z, uint32_t tag);
    /// Adds a material and returns its number.
    int AddMaterial(const MeshMaterial& material = {});
    /// Replaces the texture of the material. Returns false if there is no such picture.
    bool SetTexture(int material, const WString& file);
    /// Adds a triangle. Returns false if it is invalid and was skipped.
    bool AddTriangle(const std::array<int64_t, 3>& vertices,
                     const std::array<MeshTriangle::Corner, 3>& corners, int material,
                     MeshTriangle::Shading shading = MeshTriangle::Smooth);
    void AddPolygon(std::vector<int32_t> vertices, int material, uint16_t sourcePolygon = 0);

    /// Returns the mesh, which then belongs to the caller.
    Mesh* Finish();

private:
    using Place = std::array<float, 3>;
    struct PlaceHash {
        size_t operator()(const Place& place) const;
    };
    static constexpr int16_t Nowhere = -1;

    void Add(const MeshVertex& vertex);
    void MergeVertices();
    bool IsExistingVertex(int64_t vertex) const;

    Veltro3D& host_;
    Mesh* mesh_;
    std::vector<int16_t> numbers_; ///< index in the mesh for each added vertex
    /// Number of the vertex at each position. Only used when the mesh is full, to merge equal vertices.
    std::unordered_map<Place, int16_t, PlaceHash> places_;
};

} // namespace ambrel
