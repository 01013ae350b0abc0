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

void MeshBuilder::AddVertex(float x, float y, float z, uint32_t tag) {
    const bool isUsable = std::isfinite(x) && std::isfinite(y) && std::isfinite(z);
    MeshVertex vertex{x, y, z, tag};
    // Where it does not change the size of the model.
    if (!isUsable) vertex = mesh_->vertices.empty() ? MeshVertex() : mesh_->vertices.back();
    if (!host_.AddVertex(mesh_, vertex)) throw ModelError("has more points than a model can have");
    isUsable_.push_back(isUsable);
}

int MeshBuilder::AddMaterial(const MeshMaterial& material) {
    if (!host_.AddMaterial(mesh_, material)) throw ModelError("has more materials than a model can have");
    return static_cast<int>(mesh_->materials.size()) - 1;
}

bool MeshBuilder::SetTexture(int material, const WString& file) {
    MeshTexture*& texture = mesh_->materials.at(material).texture;
    host_.ReleaseTexture(std::exchange(texture, nullptr));
    texture = host_.LoadTexture(file);
    return texture != nullptr;
}

bool MeshBuilder::AddTriangle(const std::array<int64_t, 3>& vertices,
                              const std::array<MeshTriangle::Corner, 3>& corners, int material) {
    if (!std::ranges::all_of(vertices, [this](int64_t vertex) { return CanUse(vertex); })) return false;
    MeshTriangle triangle;
    std::ranges::copy(vertices, triangle.vertex);
    std::ranges::copy(corners, triangle.corner);
    triangle.material = static_cast<int16_t>(material);
    return host_.AddTriangle(mesh_, triangle);
}

void MeshBuilder::AddPolygon(std::vector<int32_t> vertices, int material, uint16_t sourcePolygon) {
    if (std::ranges::all_of(vertices, [this](int32_t vertex) { return CanUse(vertex); }))
        mesh_->AddPolygon(std::move(vertices), static_cast<int16_t>(material), sourcePolygon);
}

bool MeshBuilder::CanUse(int64_t vertex) const {
    return vertex >= 0 && static_cast<size_t>(vertex) < isUsable_.size() && isUsable_[vertex];
}

Mesh* MeshBuilder::Finish() {
    const auto hasNoMaterial = [this](const MeshTriangle& triangle) {
        return static_cast<size_t>(triangle.material) >= mesh_->materials.size();
    };
    std::erase_if(mesh_->triangles, hasNoMaterial);
    return std::exchange(mesh_, nullptr);
}

} // namespace ambrel
