#pragma once

#include "engine/host/Veltro3D.h"

#include <array>
#include <unordered_map>
#include <vector>

namespace ambrel {

/// A mesh that a loader fills. Faces that cannot be drawn are left out; a mesh that grows too large throws a
/// ModelError. Until Finish, the mesh goes with this object.
class MeshBuilder {
public:
    explicit MeshBuilder(Veltro3D& host);
    ~MeshBuilder();
    MeshBuilder(const MeshBuilder&) = delete;
    MeshBuilder& operator=(const MeshBuilder&) = delete;

    Mesh* operator->() const { return mesh_; }
    Mesh& operator*() const { return *mesh_; }
    /// Of the vertices that were added; the mesh may hold fewer.
    int VertexCount() const { return static_cast<int>(numbers_.size()); }

    /// When there are more than a mesh can hold, those in the same place become one.
    void AddVertex(float x, float y, float z);
    /// One with a tag stays for itself.
    void AddVertex(float x, float y, float z, uint32_t tag);
    /// Answers its number.
    int AddMaterial(const MeshMaterial& material = {});
    /// Takes the place of the material's texture. False when there is no such picture.
    bool SetTexture(int material, const WString& file);
    /// False when it was left out.
    bool AddTriangle(const std::array<int64_t, 3>& vertices,
                     const std::array<MeshTriangle::Corner, 3>& corners, int material,
                     MeshTriangle::Shading shading = MeshTriangle::Smooth);
    void AddPolygon(std::vector<int32_t> vertices, int material, uint16_t sourcePolygon = 0);

    /// The mesh is the caller's now.
    Mesh* Finish();

private:
    using Place = std::array<float, 3>;
    struct PlaceHash {
        size_t operator()(const Place& place) const;
    };
    static constexpr int16_t Nowhere = -1;

    void Add(const MeshVertex& vertex);
    void MergeVertices();
    bool CanUse(int64_t vertex) const;

    Veltro3D& host_;
    Mesh* mesh_;
    std::vector<int16_t> numbers_;                         ///< in the mesh, of all vertices that were added
    std::unordered_map<Place, int16_t, PlaceHash> places_; ///< of its vertices, once it was full
};

} // namespace ambrel
