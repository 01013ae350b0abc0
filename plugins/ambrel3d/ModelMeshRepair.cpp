// Repairs typical errors in files of modeling programs.

#include "plugins/ambrel3d/Float4.h"
#include "plugins/ambrel3d/ModelMesh.h"

#include <algorithm>
#include <map>

namespace ambrel {

namespace {

Float4 FaceNormal(const std::vector<MeshVertex>& vertices, const MeshTriangle& triangle) {
    const Float4 middle = PositionOf(vertices[triangle.vertex[1]]);
    return Cross(middle - PositionOf(vertices[triangle.vertex[0]]),
                 PositionOf(vertices[triangle.vertex[2]]) - middle);
}

void Flip(MeshTriangle& triangle) {
    std::swap(triangle.vertex[0], triangle.vertex[2]);
    std::swap(triangle.corner[0], triangle.corner[2]);
}

using Edge = std::pair<int, int>;
/// Maps each edge to its triangles. An edge is a sorted pair of vertices.
using Neighbours = std::multimap<Edge, size_t>;

Edge EdgeOf(const MeshTriangle& triangle, int side) {
    return {triangle.vertex[side], triangle.vertex[(side + 1) % 3]};
}
Edge Undirected(const Edge& edge) {
    return std::minmax(edge.first, edge.second);
}
bool HasEdge(const MeshTriangle& triangle, const Edge& edge) {
    return EdgeOf(triangle, 0) == edge || EdgeOf(triangle, 1) == edge || EdgeOf(triangle, 2) == edge;
}

} // namespace

int ModelMesh::WeldVertices(float tolerance) {
    std::vector<int16_t> newIndex(vertices.size());
    std::vector<MeshVertex> kept;
    for (size_t i = 0; i < vertices.size(); ++i) {
        const Float4 place = PositionOf(vertices[i]);
        const auto isNear = [&](const MeshVertex& other) {
            const Float4 way = PositionOf(other) - place;
            return Dot(way, way) <= tolerance * tolerance;
        };
        const auto same = std::ranges::find_if(kept, isNear);
        newIndex[i] = static_cast<int16_t>(same - kept.begin());
        if (same == kept.end()) kept.push_back(vertices[i]);
    }
    for (MeshTriangle& triangle : triangles)
        for (int16_t& vertex : triangle.vertex) vertex = newIndex.at(vertex);
    vertices = std::move(kept);
    return static_cast<int>(vertices.size()) - 1;
}

void ModelMesh::RemoveSmallTriangles(float maximumArea) {
    std::erase_if(triangles, [&](const MeshTriangle& triangle) {
        const Float4 normal = FaceNormal(vertices, triangle);
        return std::sqrt(Dot(normal, normal)) / 2 <= maximumArea;
    });
}

void ModelMesh::OrientTriangles() {
    Neighbours neighbours;
    for (size_t i = 0; i < triangles.size(); ++i)
        for (int side = 0; side < 3; ++side) neighbours.emplace(Undirected(EdgeOf(triangles[i], side)), i);

    std::vector<bool> isDone(triangles.size());
    for (size_t first = 0; first < triangles.size(); ++first) {
        if (isDone[first]) continue;
        isDone[first] = true;
        std::vector<size_t> group{first};
        for (size_t i = 0; i < group.size(); ++i)
            for (int side = 0; side < 3; ++side) {
                const Edge edge = EdgeOf(triangles[group[i]], side);
                const auto [begin, end] = neighbours.equal_range(Undirected(edge));
                for (auto other = begin; other != end; ++other) {
                    if (isDone[other->second]) continue;
                    isDone[other->second] = true;
                    // Flip the neighbouring triangle if it contains the common edge in the same direction.
                    // Triangles with the same orientation contain it in opposite directions.
                    if (HasEdge(triangles[other->second], edge)) Flip(triangles[other->second]);
                    group.push_back(other->second);
                }
            }
        TurnTrianglesOutwards(group);
    }
}

/// Makes the front sides of connected triangles face outwards. Searches for a triangle that has all other
/// triangles on the same side of its plane. Its other side is the outer side.
void ModelMesh::TurnTrianglesOutwards(const std::vector<size_t>& group) {
    for (const size_t index : group) {
        const Float4 normal = FaceNormal(vertices, triangles[index]);
        const float offset = Dot(normal, PositionOf(vertices[triangles[index].vertex[1]]));
        bool front = false;
        bool back = false;
        for (size_t i = 0; i < group.size() && !(front && back); ++i)
            for (const int16_t vertex : triangles[group[i]].vertex) {
                if (std::ranges::count(triangles[index].vertex, vertex)) continue;
                const float side = Dot(normal, PositionOf(vertices[vertex])) - offset;
                front |= side > 0;
                back |= side < 0;
            }
        if (front == back) continue;
        if (front)
            for (const size_t other : group) Flip(triangles[other]);
        return;
    }
}

} // namespace ambrel
