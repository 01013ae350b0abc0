/*
 * Checks how a mesh is built and repaired, using small meshes whose result can be worked out by
 * hand. The helpers turn a mesh into plain numbers: corner indices, signed areas, or the share of
 * triangles that face outwards. A test fills the vertices first, because polygons and triangles
 * refer to them by index, then calls one operation and compares those numbers.
 */
#include "plugins/ambrel3d/ModelMesh.h"

#include "plugins/ambrel3d/Float4.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <numbers>

namespace ambrel {

namespace {

using testing::ElementsAre;

std::vector<std::vector<int>> Corners(const Mesh& mesh) {
    std::vector<std::vector<int>> all;
    for (const MeshTriangle& triangle : mesh.triangles)
        all.push_back({triangle.vertex[0], triangle.vertex[1], triangle.vertex[2]});
    return all;
}

/// Returns twice the area of each triangle on the x-y plane. The value is negative if the triangle faces
/// down.
std::vector<float> Areas(const Mesh& mesh) {
    std::vector<float> areas;
    for (const MeshTriangle& triangle : mesh.triangles) {
        const Float4 a = PositionOf(mesh.vertices[triangle.vertex[0]]);
        // Both edges start at the first corner, so the z component of their cross product is
        // positive for an anticlockwise triangle.
        areas.push_back(Cross(PositionOf(mesh.vertices[triangle.vertex[1]]) - a,
                              PositionOf(mesh.vertices[triangle.vertex[2]]) - a)[2]);
    }
    return areas;
}

// The bits of a vertex index choose the signs of x, y and z: 5 is binary 101 and gives (1, -1, 1).
// The corners of the faces are ordered so that their normals point outwards, which the orientation
// test relies on.
void MakeCube(ModelMesh& mesh) {
    for (int i = 0; i < 8; ++i)
        mesh.vertices.push_back({float(i & 1 ? 1 : -1), float(i & 2 ? 1 : -1), float(i & 4 ? 1 : -1)});
    mesh.materials.emplace_back();
    for (const auto& face :
         {std::vector{0, 2, 3, 1}, {4, 5, 7, 6}, {0, 1, 5, 4}, {2, 6, 7, 3}, {0, 4, 6, 2}, {1, 3, 7, 5}})
        mesh.AddPolygon(face, 0, 0);
}

/// Returns 1 if all triangles face away from the centre of the mesh, and -1 if all face towards it.
double Outwards(const Mesh& mesh) {
    double sum = 0;
    for (const MeshTriangle& triangle : mesh.triangles) {
        const Float4 a = PositionOf(mesh.vertices[triangle.vertex[0]]);
        const Float4 b = PositionOf(mesh.vertices[triangle.vertex[1]]);
        const Float4 c = PositionOf(mesh.vertices[triangle.vertex[2]]);
        // The sum of the corners points from the origin through the middle of the triangle, so the
        // mesh must surround the origin. A triangle without area counts as facing inwards.
        sum += Dot(Cross(b - a, c - b), a + b + c) > 0 ? 1 : -1;
    }
    return sum / static_cast<double>(mesh.triangles.size());
}

TEST(ModelMesh, CutsPolygonsOfAnyShape) {
    struct Case {
        const char* name;
        std::vector<std::pair<float, float>> outline; ///< corners, anticlockwise
        float area;
    };
    std::vector<std::pair<float, float>> star;
    for (int i = 0; i < 10; ++i) {
        const double reach = i % 2 ? 1 : 4;
        // The minus sign in the sine makes the star run anticlockwise: after the top (0, 4) comes
        // a corner with negative x.
        star.emplace_back(reach * std::sin(-i * std::numbers::pi / 5),
                          reach * std::cos(i * std::numbers::pi / 5));
    }
    // The star consists of ten triangles around its centre, with sides 4 and 1 and an angle of 36
    // degrees between them. Each has the area 4 * sin(36°) / 2.
    const float starArea = float(5 * 4 * std::sin(std::numbers::pi / 5));
    const Case cases[] = {
        {"square", {{0, 0}, {2, 0}, {2, 2}, {0, 2}}, 4},
        {"arrow whose tip lies in the first ear", {{0, 0}, {4, 0}, {4, 4}, {3, 1}}, 4},
        {"corner", {{0, 0}, {3, 0}, {3, 1}, {1, 1}, {1, 3}, {0, 3}}, 5},
        {"comb",
         {{0, 0}, {7, 0}, {7, 3}, {6, 3}, {6, 1}, {4, 1}, {4, 3}, {3, 3}, {3, 1}, {1, 1}, {1, 3}, {0, 3}},
         13},
        {"star", star, starArea},
    };
    for (const Case& c : cases) {
        ModelMesh mesh;
        std::vector<int32_t> corners;
        for (const auto& [x, y] : c.outline) {
            corners.push_back(static_cast<int32_t>(mesh.vertices.size()));
            mesh.vertices.push_back({x, y, 0});
        }
        // The list is rotated after each pass, so every corner is the first one once. The cut must
        // work from whichever corner it starts.
        for (size_t first = 0; first < corners.size(); ++first) {
            mesh.triangles.clear();
            mesh.AddPolygon(corners, 3, 7);
            // A polygon of n corners gives n - 2 triangles: the comb has 12 corners and gives 10.
            // Stopping here also protects the access to the first triangle below.
            ASSERT_EQ(mesh.triangles.size(), corners.size() - 2) << c.name << first;
            float sum = 0;
            for (const float area : Areas(mesh)) {
                // The sum alone would not reveal a triangle that is folded over, since its
                // negative area could cancel an overlap.
                EXPECT_GE(area, -1e-5f) << c.name << first;
                sum += area / 2;
            }
            EXPECT_NEAR(sum, c.area, 1e-4) << c.name << first;
            EXPECT_EQ(mesh.triangles[0].material, 3);
            EXPECT_EQ(mesh.triangles[0].sourcePolygon, 7);
            std::rotate(corners.begin(), corners.begin() + 1, corners.end());
        }
    }
}

TEST(ModelMesh, LeavesOutPolygonsThatAreNone) {
    ModelMesh mesh;
    mesh.vertices.resize(4);
    // With four vertices, the valid indices are 0 to 3. One bad index is enough to drop the whole
    // polygon, even if three good corners remain.
    for (const auto& corners : {std::vector<int32_t>{}, {0, 1}, {0, 1, 4}, {0, 1, 2, -1}, {70000, 1, 2}})
        mesh.AddPolygon(corners, 0, 0);
    EXPECT_TRUE(mesh.triangles.empty());
    mesh.vertices = {{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}};
    mesh.AddPolygon({0, 1, 2, 3}, 0, 0);
    EXPECT_THAT(Corners(mesh), ElementsAre(ElementsAre(0, 1, 2), ElementsAre(0, 2, 3)));
}

TEST(ModelMesh, FitsIntoABox) {
    ModelMesh mesh;
    // A mesh without vertices has no extent, and fitting it must simply return.
    mesh.FitToBox({{-1, -1, -1}, {1, 1, 1}});
    mesh.vertices = {{10, 10, 5, 1}, {14, 10, 5, 2}, {10, 12, 5, 3}};
    // The extent is 4 by 2 by 0, so x decides the factor: 200 / 4 = 50. The centre (12, 11, 5)
    // moves to the origin, which takes y = 12 to (12 - 11) * 50 = 50. The missing depth must not
    // affect the factor.
    mesh.FitToBox({{-100, -100, -100}, {100, 100, 100}});
    EXPECT_FLOAT_EQ(mesh.vertices[0].x, -100);
    EXPECT_FLOAT_EQ(mesh.vertices[1].x, 100);
    EXPECT_FLOAT_EQ(mesh.vertices[2].y, 50);
    EXPECT_FLOAT_EQ(mesh.vertices[2].z, 0);
    EXPECT_EQ(mesh.vertices[1].tag, 2u);
    mesh.Scale(0.5f);
    EXPECT_FLOAT_EQ(mesh.vertices[1].x, 50);
}

TEST(ModelMesh, WeldsVerticesAndDropsWhatBecameFlat) {
    ModelMesh mesh;
    mesh.vertices = {{0, 0, 0}, {4, 0, 0}, {0.5f, 0, 0}, {0, 4, 0}};
    mesh.triangles.resize(2);
    const int16_t corners[2][3] = {{2, 1, 3}, {0, 1, 2}};
    for (int i = 0; i < 2; ++i) std::ranges::copy(corners[i], mesh.triangles[i].vertex);
    // Vertex 2 lies exactly 0.5 from vertex 0 and is merged into it, so vertex 3 moves down to
    // index 2. The triangle 2, 1, 3 thus becomes 0, 1, 2, and the other one loses its area.
    EXPECT_EQ(mesh.WeldVertices(0.5f), 2);
    EXPECT_THAT(Corners(mesh), ElementsAre(ElementsAre(0, 1, 2), ElementsAre(0, 1, 0)));
    // Even with a limit of 0, a triangle whose area is 0 is removed.
    mesh.RemoveSmallTriangles(0);
    EXPECT_THAT(Corners(mesh), ElementsAre(ElementsAre(0, 1, 2)));
}

TEST(ModelMesh, TurnsTheFacesOfABodyOutwards) {
    ModelMesh cube;
    MakeCube(cube);
    ASSERT_EQ(Outwards(cube), 1);
    ModelMesh mixed;
    MakeCube(mixed);
    // This flips 8 of the 12 triangles, so most face inwards. Making neighbours agree, or
    // following the majority, would not be enough to pass.
    for (size_t i = 0; i < mixed.triangles.size(); ++i)
        if (i % 3 != 1) std::swap(mixed.triangles[i].vertex[0], mixed.triangles[i].vertex[2]);
    mixed.OrientTriangles();
    EXPECT_EQ(Outwards(mixed), 1);
}

} // namespace

} // namespace ambrel
