/*
 * Renders small meshes into a picture and compares pixels with colours worked out by hand. The
 * fixture creates the renderer and one mesh; tests add materials and triangles or change the mesh
 * directly, then Draw runs a whole frame from BeginFrame to EndFrame. The viewer looks along
 * positive z, with y pointing up and the model's origin at the centre of the picture. The last
 * test compares a checksum and so notices changes the others miss.
 */
#include "plugins/ambrel3d/Renderer.h"

#include "engine/host/Crc32.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>

namespace ambrel {

namespace {

/// Draws into a picture of 200 x 200 pixels. At a distance of 240, one unit of the model is one pixel.
class RendererTest : public testing::Test {
protected:
    static constexpr int Size = 200;

    // The mesh is given back here, before the members are destroyed, because that needs a living
    // renderer.
    ~RendererTest() override { renderer.ReleaseMesh(mesh); }

    // Every triangle gets three vertices of its own, and the index is taken before the vertex is
    // added. A square therefore has the vertices 0 to 5, two of which repeat the place of others.
    void AddTriangle(std::array<MeshVertex, 3> corners, int16_t material = 0) {
        MeshTriangle triangle;
        for (int i = 0; i < 3; ++i) {
            triangle.vertex[i] = static_cast<int16_t>(mesh->vertices.size());
            EXPECT_TRUE(renderer.AddVertex(mesh, corners[i]));
        }
        triangle.material = material;
        EXPECT_TRUE(renderer.AddTriangle(mesh, triangle));
    }
    /// Adds a square of 80 x 80 units in the centre that faces the viewer.
    void AddSquare(float z, int16_t material = 0) {
        // The corners run clockwise as the viewer sees them, which makes this side the front.
        AddTriangle({{{-40, 40, z}, {40, 40, z}, {40, -40, z}}}, material);
        AddTriangle({{{-40, 40, z}, {40, -40, z}, {-40, -40, z}}}, material);
    }
    MeshMaterial& AddMaterial(float red, float green, float blue, float opacity = 1) {
        renderer.AddMaterial(mesh, {.opacity = opacity, .diffuse = {red, green, blue}});
        return mesh->materials.back();
    }
    void Draw(float z = 240, float rotationY = 0, float opacity = 1, bool withLight = true) {
        renderer.BeginFrame({reinterpret_cast<uint8_t*>(pixels.data()), Size * 4, Size, Size}, 0);
        // Lights count for one frame. Tests that draw without light after a lit frame rely on
        // BeginFrame dropping the earlier ones.
        if (withLight) renderer.AddLight(0, 0, 1, 0xFFFFFF);
        renderer.RenderMesh(mesh, 0, 0, z, 0, rotationY, 0, opacity);
        renderer.EndFrame();
    }
    uint32_t At(int x, int y) const { return pixels[y * Size + x]; }

    // The mesh is made by the renderer, so the renderer must be declared first.
    Renderer renderer;
    Mesh* mesh = renderer.CreateMesh();
    std::vector<uint32_t> pixels = std::vector<uint32_t>(Size * Size);
};

TEST_F(RendererTest, ASurfaceIsLitWhereItFacesTheLight) {
    AddMaterial(1, 0.5f, 0);
    AddSquare(0);
    Draw();
    // A surface that faces the light gets 1.1 times its diffuse colour, limited to 255: red is cut
    // off at 0xFF, and green is 0.5 * 1.1 * 255 = 140, or 0x8C.
    EXPECT_EQ(At(100, 100), 0xFF8C00u);
    // The square covers the pixels from 60 to 140, so the checks on both sides of its edges keep
    // one pixel of distance.
    EXPECT_EQ(At(61, 61), 0xFF8C00u);
    EXPECT_EQ(At(59, 61), 0u);
    EXPECT_EQ(At(139, 139), 0xFF8C00u);
    EXPECT_EQ(At(141, 100), 0u);
    Draw(240, 1);
    EXPECT_NEAR(At(100, 100) >> 16, 255 * 1.1 * std::cos(1.0), 1.5);
    mesh->materials[0].ambient[1] = 0.8f;
    Draw(240, 0, 1, false);
    // Green is 0.8 / 4 * 255 = 51, or 0x33. The diffuse colour adds nothing without a light.
    EXPECT_EQ(At(100, 100), 0x003300u) << "without lights there is a quarter of the ambient colour";
}

TEST_F(RendererTest, OnlyTwoSidedSurfacesShowTheirBack) {
    AddMaterial(1, 1, 1).ambient[0] = 1;
    AddSquare(0);
    Draw(240, std::numbers::pi_v<float>);
    EXPECT_EQ(At(100, 100), 0u);
    mesh->materials[0].flags = MeshMaterial::TwoSided;
    Draw(240, std::numbers::pi_v<float>);
    // Only the ambient quarter is left, 255 / 4 = 63. The light is on and the diffuse colour is
    // white, but the light does not reach the back.
    EXPECT_EQ(At(100, 100), 0x3F0000u);
}

TEST_F(RendererTest, TheFartherIsSeenThroughTheNearer) {
    AddMaterial(1, 0, 0, 0.5f);
    AddMaterial(0, 1, 0, 0.5f);
    AddMaterial(0, 0, 1);
    // The nearest square is added first, so the renderer has to sort the triangles; drawn in this
    // order, the colours would mix wrongly.
    AddSquare(-20, 0);
    AddSquare(0, 1);
    AddSquare(20, 2);
    Draw();
    // Blue is half hidden by green, and the mixture is half hidden by red.
    EXPECT_EQ(At(100, 100), 0x7F4040u);
    mesh->materials[0].opacity = mesh->materials[1].opacity = 1;
    Draw(240, 0, 0.5f);
    // Now blue is half transparent too and mixes with the black background. It is halved three
    // times, from 255 to about 32, green twice and red once.
    EXPECT_EQ(At(100, 100), 0x7F4020u) << "the whole model is half transparent";
}

TEST_F(RendererTest, WhatReachesBehindTheEyeIsCut) {
    AddMaterial(1, 1, 1).flags = MeshMaterial::TwoSided;
    // A floor that extends from behind the viewer to the horizon.
    AddTriangle({{{-5000, -40, -300}, {0, -40, 900}, {5000, -40, -300}}});
    Draw(0, 0, 1, false);
    mesh->materials[0].ambient[2] = 1;
    Draw(0, 0, 1, false);
    // A point 40 below the eye appears 40 * 240 / distance pixels below the centre. Row 190 thus
    // shows the floor at a distance of 107 and row 115 at 640. Row 105 would need 1920, but the
    // floor ends at 900.
    EXPECT_EQ(At(100, 190), 0x00003Fu);
    EXPECT_EQ(At(2, 190), 0x00003Fu);
    EXPECT_EQ(At(100, 115), 0x00003Fu);
    EXPECT_EQ(At(100, 105), 0u);
    Draw(2000);
    EXPECT_EQ(std::ranges::count(pixels, 0u), Size * Size) << "the model is too far away to be visible";
}

TEST_F(RendererTest, AVertexTakesTheColourOfEachMaterialInTurn) {
    AddMaterial(1, 0, 0);
    AddMaterial(0, 1, 0);
    AddSquare(0);
    // The second triangle shares two vertices with the first.
    mesh->triangles[1] = mesh->triangles[0];
    // The second triangle now uses the vertices 0, 2 and 5, and the first uses 0, 1 and 2. If a
    // shared vertex kept the colour of the first material, red would run into the green half.
    mesh->triangles[1].vertex[1] = mesh->triangles[0].vertex[2];
    mesh->triangles[1].vertex[2] = 5;
    mesh->triangles[1].material = 1;
    Draw();
    EXPECT_EQ(At(130, 70), 0xFF0000u);
    EXPECT_EQ(At(70, 130), 0x00FF00u);
}

TEST_F(RendererTest, BadMeshesDoNoHarm) {
    AddMaterial(1, 1, 1);
    AddSquare(0);
    Draw();
    const std::vector<uint32_t> good = pixels;
    const float bad[] = {std::numeric_limits<float>::quiet_NaN(), std::numeric_limits<float>::infinity(),
                         1e38f, -1e38f};
    // AddVertex accepts these values, so it is the drawing that has to cope with them. 1e38 still
    // fits into a float, but its square does not.
    for (const float value : bad) AddTriangle({{{value, 0, 0}, {0, value, 0}, {0, 0, value}}});
    // Three equal corners give no area and so no direction for a normal.
    AddTriangle({{{1, 1, 1}, {1, 1, 1}, {1, 1, 1}}});
    MeshTriangle missing = mesh->triangles[0];
    missing.vertex[1] = 1000;
    EXPECT_FALSE(renderer.AddTriangle(mesh, missing));
    // Writing to the list directly bypasses the check in AddTriangle, so drawing must skip the bad
    // index itself. The same goes for the material below.
    mesh->triangles.push_back(missing);
    missing = mesh->triangles[0];
    missing.material = -1;
    mesh->triangles.push_back(missing);
    Draw();
    EXPECT_EQ(pixels, good);
    EXPECT_THROW(renderer.BeginFrame({}, 0), Veltro3dErr);
}

TEST_F(RendererTest, AModelIsSeenWholeAtAnySizeAndFromEverySide) {
    AddMaterial(1, 1, 1).flags = MeshMaterial::TwoSided;
    AddSquare(-40);
    AddSquare(40);
    mesh->FitToBox({{-100, -100, -100}, {100, 100, 100}});
    // No light is added in this test, so the ambient colour makes the covered pixels differ from
    // the background of 0.
    mesh->materials[0].ambient[0] = 1;
    struct Covered {
        int pixels = 0;
        int atEdges = 0;
    };
    const auto cover = [&](int size, float angle, float scale = 1) {
        const int side = static_cast<int>(float(size) * scale);
        std::vector<uint32_t> picture(side * side);
        renderer.BeginFrame({.pixels = reinterpret_cast<uint8_t*>(picture.data()),
                             .pitch = side * 4,
                             .width = side,
                             .height = side,
                             .scale = scale},
                            0);
        // The distance is computed from the unscaled size, while the picture has the scaled one.
        // The scale given to BeginFrame must make up for the difference.
        renderer.RenderMesh(mesh, 0, 0, renderer.GetFitDistance(mesh, size, size), angle, angle, 0, 1);
        renderer.EndFrame();
        Covered covered;
        for (int i = 0; i < side * side; ++i) {
            if (picture[i] == 0) continue;
            ++covered.pixels;
            // Adds 1 if the pixel is one of the two outermost on any side. A model that is cut off
            // by the picture would leave many of them.
            covered.atEdges += std::min({i % side, i / side, side - 1 - i % side, side - 1 - i / side}) < 2;
        }
        return covered;
    };
    for (const int size : {12, 40, 60, 200, 1200})
        for (const float angle : {0.0f, 0.6f, 0.8f, 1.3f}) {
            const Covered covered = cover(size, angle);
            // The model has to fill at least a fiftieth of the picture, so a distance that is far
            // too great fails as well.
            EXPECT_GT(covered.pixels, size * size / 50) << size << ' ' << angle;
            EXPECT_LE(covered.atEdges, 4) << size << ' ' << angle;
        }
    EXPECT_NEAR(cover(400, 0.6f, 0.5f).pixels * 4, cover(400, 0.6f).pixels, 1000)
        << "at half the size, the model covers a quarter of the pixels";
}

TEST_F(RendererTest, WithoutLoadersOnlyLoadingFails) {
    EXPECT_TRUE(renderer.IsShutDown());
    // Initialise reports failure because there are no loaders, yet the renderer counts as started
    // afterwards.
    EXPECT_FALSE(renderer.Initialise(nullptr, {}, "c:\\no plug-ins"));
    EXPECT_FALSE(renderer.IsShutDown());
    EXPECT_EQ(renderer.LoadMesh("ship.3ds"), nullptr);
    EXPECT_EQ(renderer.GetLoadError(), WString("No model loader reads ship.3ds."));
    AddMaterial(1, 1, 1);
    AddSquare(0);
    renderer.Shutdown();
    // A second call must have no effect.
    renderer.Shutdown();
    // The mesh was created before Initialise and is still drawn after Shutdown.
    Draw();
    EXPECT_EQ(At(100, 100), 0xFFFFFFu) << "meshes outlive a change of the display";
}

/// Compares a checksum of the picture, which must be the same on all machines.
TEST_F(RendererTest, DrawsTheSamePictureEverywhere) {
    MeshTexture* texture = renderer.CreateTexture(60, 64);
    const RenderTarget surface = renderer.GetTextureSurface(texture);
    // The requested width of 60 is rounded up to 64, so the loops below use the real size.
    ASSERT_EQ(surface.width, 64);
    for (int y = 0; y < 64; ++y)
        for (int x = 0; x < 64; ++x) surface.pixels[y * surface.pitch + x * 4 + (x / 8 + y / 8) % 3] = 0xE0;
    AddMaterial(1, 0.9f, 0.8f).texture = texture;
    mesh->materials[0].specular[0] = 0.6f;
    mesh->materials[0].power = 7;
    constexpr int around = 40;
    for (int i = 0; i <= around; ++i)
        for (int j = 0; j <= around; ++j) {
            const double a = 2 * std::numbers::pi * i / around;
            const double b = std::numbers::pi * j / around;
            renderer.AddVertex(mesh, {float(90 * std::sin(b) * std::cos(a)), float(90 * std::cos(b)),
                                      float(90 * std::sin(b) * std::sin(a))});
            // The first row and column have no earlier neighbours to form a cell with.
            if (i == 0 || j == 0) continue;
            const auto last = static_cast<int16_t>(mesh->vertices.size() - 1);
            // A column has 41 vertices, so the neighbour in the previous column is 41 places back,
            // at last - around - 1. The corners go round the cell: (i-1, j-1), (i-1, j), (i, j),
            // (i, j-1).
            const int16_t corners[4] = {int16_t(last - around - 2), int16_t(last - around - 1), last,
                                        int16_t(last - 1)};
            for (const auto& [p, q] : {std::pair(2, 1), std::pair(3, 2)}) {
                MeshTriangle triangle;
                triangle.vertex[0] = corners[0];
                triangle.vertex[1] = corners[p];
                triangle.vertex[2] = corners[q];
                const auto place = [&](int corner) {
                    // Corners 0 and 1 belong to the previous i, and corners 0 and 3 to the
                    // previous j. The texture is repeated four times around the ball and twice
                    // from pole to pole.
                    return MeshTriangle::Corner{float(i - (corner < 2)) / 10,
                                                float(j - (corner == 0 || corner == 3)) / 20, 1};
                };
                triangle.corner[0] = place(0);
                triangle.corner[1] = place(p);
                triangle.corner[2] = place(q);
                renderer.AddTriangle(mesh, triangle);
            }
        }
    Draw(200, 0.7f);
    // The checksum covers every byte of the picture, so an intended change in the drawing alters
    // this number too.
    EXPECT_EQ(CRC32(0, pixels.data(), static_cast<int32_t>(pixels.size() * 4)), 1182035439u);
}

} // namespace

} // namespace ambrel
