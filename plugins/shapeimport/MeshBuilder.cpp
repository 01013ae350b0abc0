/*
 * Keeps the vertex numbers of a loader valid even if the mesh stores fewer vertices. The list
 * numbers_ translates the number of each added vertex into an index in the mesh, and new faces go
 * through it after a check. The table places_ is empty until the mesh is full. Then MergeVertices
 * fills it, and untagged vertices at a known position reuse the stored one.
 */
#include "plugins/shapeimport/MeshBuilder.h"

#include "plugins/shapeimport/ModelBytes.h"

#include <algorithm>
#include <cmath>
#include <new>
#include <utility>

namespace ambrel {

MeshBuilder::MeshBuilder(Veltro3D& host) : host_(host), mesh_(host.CreateMesh()) {
    if (!mesh_) throw std::bad_alloc();
}

MeshBuilder::~MeshBuilder() {
    host_.ReleaseMesh(mesh_);
}

void MeshBuilder::AddVertex(float x, float y, float z) {
    // An empty table shows that no merge has happened yet, so the merge runs at most once.
    if (places_.empty() && mesh_->vertices.size() == Mesh::MostVertices) MergeVertices();
    const auto known = places_.find({x, y, z});
    if (known != places_.end()) {
        numbers_.push_back(known->second);
        return;
    }
    Add({x, y, z, 0});
    if (!places_.empty() && numbers_.back() != Nowhere) places_[{x, y, z}] = numbers_.back();
}

void MeshBuilder::AddVertex(float x, float y, float z, uint32_t tag) {
    Add({x, y, z, tag});
}

void MeshBuilder::Add(const MeshVertex& vertex) {
    const bool isUsable = std::isfinite(vertex.x) && std::isfinite(vertex.y) && std::isfinite(vertex.z);
    // Replace an invalid vertex by the previous one, which does not change the size of the model.
    const MeshVertex substitute = mesh_->vertices.empty() ? MeshVertex() : mesh_->vertices.back();
    if (!host_.AddVertex(mesh_, isUsable ? vertex : substitute))
        throw ModelError("has more than the " + std::to_string(Mesh::MostVertices) +
                         " points that a model can have");
    // An unusable vertex still takes a number, so later vertices keep theirs, and faces that use
    // it are skipped.
    numbers_.push_back(isUsable ? static_cast<int16_t>(mesh_->vertices.size() - 1) : Nowhere);
}

void MeshBuilder::MergeVertices() {
    std::vector<MeshVertex>& vertices = mesh_->vertices;
    std::vector<int16_t> merged;
    int16_t count = 0;
    // For positions A, B, A, C, merged becomes 0, 1, 0, 2 and three vertices remain. The count
    // never passes the vertex being read, so nothing unread is overwritten.
    for (const MeshVertex& vertex : vertices) {
        const auto [known, isNew] = places_.emplace(Place{vertex.x, vertex.y, vertex.z}, count);
        merged.push_back(known->second);
        if (isNew) vertices[count++] = vertex;
    }
    vertices.resize(count);
    for (MeshTriangle& triangle : mesh_->triangles)
        for (int16_t& vertex : triangle.vertex) vertex = merged[vertex];
    for (int16_t& number : numbers_)
        if (number != Nowhere) number = merged[number];
}

size_t MeshBuilder::PlaceHash::operator()(const Place& place) const {
    size_t hash = 0;
    // Keys that compare equal must have equal hashes. std::hash ensures this for 0 and -0.
    for (const float value : place) hash = hash * 1000003 + std::hash<float>()(value);
    return hash;
}

int MeshBuilder::AddMaterial(const MeshMaterial& material) {
    if (!host_.AddMaterial(mesh_, material)) throw ModelError("has more materials than a model can have");
    return static_cast<int>(mesh_->materials.size()) - 1;
}

bool MeshBuilder::SetTexture(int material, const WString& file) {
    MeshTexture*& texture = mesh_->materials.at(material).texture;
    // The pointer is cleared first, so that it does not refer to a released texture if loading
    // fails.
    host_.ReleaseTexture(std::exchange(texture, nullptr));
    texture = host_.LoadTexture(file);
    return texture != nullptr;
}

bool MeshBuilder::AddTriangle(const std::array<int64_t, 3>& vertices,
                              const std::array<MeshTriangle::Corner, 3>& corners, int material,
                              MeshTriangle::Shading shading) {
    if (!std::ranges::all_of(vertices, [this](int64_t vertex) { return IsExistingVertex(vertex); }))
        return false;
    MeshTriangle triangle;
    triangle.shading = shading;
    std::ranges::transform(vertices, triangle.vertex, [this](int64_t vertex) { return numbers_[vertex]; });
    std::ranges::copy(corners, triangle.corner);
    triangle.material = static_cast<int16_t>(material);
    return host_.AddTriangle(mesh_, triangle);
}

void MeshBuilder::AddPolygon(std::vector<int32_t> vertices, int material, uint16_t sourcePolygon) {
    // The check comes first, because numbers_ is indexed without one below.
    if (!std::ranges::all_of(vertices, [this](int32_t vertex) { return IsExistingVertex(vertex); })) return;
    for (int32_t& vertex : vertices) vertex = numbers_[vertex];
    mesh_->AddPolygon(std::move(vertices), static_cast<int16_t>(material), sourcePolygon);
}

bool MeshBuilder::IsExistingVertex(int64_t vertex) const {
    return vertex >= 0 && static_cast<size_t>(vertex) < numbers_.size() && numbers_[vertex] != Nowhere;
}

Mesh* MeshBuilder::Finish() {
    // Checked only at the end, so that a loader can add materials after the faces. A negative
    // number becomes a huge size_t and is rejected too.
    const auto hasNoMaterial = [this](const MeshTriangle& triangle) {
        return static_cast<size_t>(triangle.material) >= mesh_->materials.size();
    };
    std::erase_if(mesh_->triangles, hasNoMaterial);
    // With a null pointer here, the destructor no longer releases the mesh that the caller now
    // owns.
    return std::exchange(mesh_, nullptr);
}

} // namespace ambrel
