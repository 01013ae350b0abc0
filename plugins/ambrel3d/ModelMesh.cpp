#include "plugins/ambrel3d/ModelMesh.h"

#include "plugins/ambrel3d/Float4.h"
#include "plugins/ambrel3d/PolygonCutter.h"

#include <algorithm>
#include <cmath>

namespace ambrel {

namespace {

constexpr float FarAway = 1e7f;

} // namespace

MeshBox ModelMesh::BoundingBox(const Mesh& mesh) {
    MeshBox box{{FarAway, FarAway, FarAway}, {-FarAway, -FarAway, -FarAway}};
    if (!mesh.vertices.empty()) {
        const MeshVertex& first = mesh.vertices.front();
        box = {{first.x, first.y, first.z}, {first.x, first.y, first.z}};
    }
    for (const MeshVertex& vertex : mesh.vertices) {
        const float place[3] = {vertex.x, vertex.y, vertex.z};
        for (int i = 0; i < 3; ++i) {
            box.minimum[i] = std::min(box.minimum[i], place[i]);
            box.maximum[i] = std::max(box.maximum[i], place[i]);
        }
    }
    return box;
}

float ModelMesh::FarthestVertexDistance(const Mesh& mesh) {
    float square = 0;
    for (const MeshVertex& vertex : mesh.vertices)
        square = std::max(square, Dot(PositionOf(vertex), PositionOf(vertex)));
    return std::sqrt(square);
}

/// Calculates for each material the length on the model that its texture covers before it is repeated.
/// Triangles that show only a tiny part of the texture hardly count, because only the colour of this part is
/// visible.
const std::vector<float>& ModelMesh::TextureLengthsOnModel() const {
    if (textureReaches_.size() == materials.size()) return textureReaches_;
    textureReaches_.assign(materials.size(), 0);
    std::vector<float> areas(materials.size());
    for (const MeshTriangle& triangle : triangles) {
        const auto material = static_cast<size_t>(triangle.material);
        const auto isVertex = [this](int16_t index) { return static_cast<size_t>(index) < vertices.size(); };
        if (material >= materials.size() || !std::ranges::all_of(triangle.vertex, isVertex)) continue;
        const auto& [a, b, c] = triangle.corner;
        const float inTexture = std::fabs((b.u - a.u) * (c.v - a.v) - (c.u - a.u) * (b.v - a.v));
        const Float4 first = PositionOf(vertices[triangle.vertex[0]]);
        const Float4 normal = Cross(PositionOf(vertices[triangle.vertex[1]]) - first,
                                    PositionOf(vertices[triangle.vertex[2]]) - first);
        textureReaches_[material] += std::sqrt(std::sqrt(Dot(normal, normal)) * inTexture);
        areas[material] += inTexture;
    }
    for (size_t i = 0; i < areas.size(); ++i)
        if (areas[i] > 0) textureReaches_[i] /= areas[i];
    return textureReaches_;
}

void ModelMesh::FitToBox(const MeshBox& box) {
    if (vertices.empty()) return;
    textureReaches_.clear();
    const MeshBox own = BoundingBox(*this);
    float scale = FarAway;
    float from[3];
    float to[3];
    for (int i = 0; i < 3; ++i) {
        const float extent = own.maximum[i] - own.minimum[i];
        if (extent > 0) scale = std::min(scale, (box.maximum[i] - box.minimum[i]) / extent);
        from[i] = (own.minimum[i] + own.maximum[i]) / 2;
        to[i] = (box.minimum[i] + box.maximum[i]) / 2;
    }
    for (MeshVertex& vertex : vertices) {
        vertex.x = to[0] + scale * (vertex.x - from[0]);
        vertex.y = to[1] + scale * (vertex.y - from[1]);
        vertex.z = to[2] + scale * (vertex.z - from[2]);
    }
}

void ModelMesh::Scale(float factor) {
    textureReaches_.clear();
    for (MeshVertex& vertex : vertices) {
        vertex.x *= factor;
        vertex.y *= factor;
        vertex.z *= factor;
    }
}

void ModelMesh::AddPolygon(std::vector<int32_t> corners, int16_t material, uint16_t sourcePolygon) {
    const size_t count = std::min(vertices.size(), MostVertices);
    const auto isVertex = [count](int32_t index) { return static_cast<uint32_t>(index) < count; };
    if (!std::ranges::all_of(corners, isVertex)) return;
    const auto add = [&](int32_t a, int32_t b, int32_t c) {
        MeshTriangle& triangle = triangles.emplace_back();
        triangle.vertex[0] = static_cast<int16_t>(a);
        triangle.vertex[1] = static_cast<int16_t>(b);
        triangle.vertex[2] = static_cast<int16_t>(c);
        triangle.material = material;
        triangle.sourcePolygon = sourcePolygon;
    };
    if (corners.size() == 3) {
        add(corners[0], corners[1], corners[2]);
    } else if (corners.size() > 3) {
        for (const auto& [a, b, c] : PolygonCutter(vertices, std::move(corners)).Cut()) add(a, b, c);
    }
}

} // namespace ambrel
