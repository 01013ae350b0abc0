/*
 * Draws polygons straight into a small picture in memory and checks single pixels or counts them.
 * The fixture owns both the rasteriser and the pixels; a test calls Begin, which clears the
 * picture, then draws and reads. A greater nearness means closer to the viewer. The cases cover
 * which pixels an edge owns, depth, texture lookup, pixel formats and input that cannot be drawn.
 */
#include "plugins/ambrel3d/Rasteriser.h"

#include "plugins/ambrel3d/MeshTexture.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>

namespace ambrel {

namespace {

// The top byte is the opacity. It does not reach the picture, so opaque white is read back as
// 0xFFFFFF.
constexpr uint32_t White = 0xFFFFFFFF;
constexpr uint32_t Red = 0xFFFF0000;
constexpr uint32_t Green = 0xFF00FF00;

/// Draws into a picture of 64 x 48 pixels.
class RasteriserTest : public testing::Test {
protected:
    static constexpr int Width = 64;
    static constexpr int Height = 48;

    // The tests read the pixels right after drawing, without End, so a picture of 32-bit pixels
    // has to be filled in place.
    void Begin(uint32_t clear = 0, bool withDepth = true) {
        rasteriser.Begin({reinterpret_cast<uint8_t*>(pixels.data()), Width * 4, Width, Height}, clear,
                         withDepth);
    }
    void Draw(std::initializer_list<ScreenVertex> corners, const PolygonLook& look = {}) {
        rasteriser.DrawPolygon(corners, look);
    }
    void DrawBox(float left, float top, float right, float bottom, uint32_t colour, float nearness = 0.5f) {
        Draw({{left, top, nearness, colour, 0, 0},
              {right, top, nearness, colour, 0, 0},
              {right, bottom, nearness, colour, 0, 0},
              {left, bottom, nearness, colour, 0, 0}});
    }
    uint32_t At(int x, int y) const { return pixels[y * Width + x]; }
    int Count(uint32_t colour) const { return static_cast<int>(std::ranges::count(pixels, colour)); }

    Rasteriser rasteriser;
    std::vector<uint32_t> pixels = std::vector<uint32_t>(Width * Height);
};

TEST_F(RasteriserTest, APixelBelongsToThePolygonAtItsCentre) {
    Begin();
    // Pixel centres lie at whole coordinates. Those on the left and top edges belong to the box,
    // those on the right and bottom do not: columns 10 to 19 and rows 5 to 8 make 40 pixels.
    DrawBox(10, 5, 20, 9, White);
    EXPECT_EQ(Count(0xFFFFFF), 40);
    EXPECT_EQ(At(10, 5), 0xFFFFFFu);
    EXPECT_EQ(At(19, 8), 0xFFFFFFu);
    Begin();
    // Moved by a quarter of a pixel, the box covers columns 11 to 20 and rows 6 to 9, which is 40
    // pixels again.
    DrawBox(10.25f, 5.25f, 20.25f, 9.25f, White);
    EXPECT_EQ(Count(0xFFFFFF), 40);
    EXPECT_EQ(At(11, 6), 0xFFFFFFu);
}

TEST_F(RasteriserTest, NeighboursLeaveNoGapAndNeverOverlap) {
    // Half transparent white gives 0x808080 on black, and a brighter grey where it is drawn twice.
    // A gap or an overlap between neighbours therefore shows in the picture. All corners have the
    // same nearness, so the depth test does not hide a second drawing.
    constexpr uint32_t half = 0x80FFFFFF;
    constexpr int spokes = 97;
    Begin();
    const auto rim = [](int i) {
        const double angle = 2 * std::numbers::pi * i / spokes;
        return ScreenVertex{
            float(31.37 + 20 * std::cos(angle)), float(23.61 + 20 * std::sin(angle)), 1, half, 0, 0};
    };
    for (int i = 0; i < spokes; ++i) Draw({{31.37f, 23.61f, 1, half, 0, 0}, rim(i), rim((i + 1) % spokes)});
    EXPECT_EQ(Count(0x808080), Width * Height - Count(0)) << "a pixel was drawn twice";
    for (int y = 0; y < Height; ++y)
        for (int x = 0; x < Width; ++x) {
            // The rim consists of straight pieces that lie slightly inside the circle of radius
            // 20, hence the smaller limit.
            if (std::hypot(x - 31.37, y - 23.61) < 19.9) {
                EXPECT_NE(At(x, y), 0u) << x << ' ' << y;
            }
        }
}

TEST_F(RasteriserTest, TheNearerHidesTheFarther) {
    Begin();
    DrawBox(0, 0, 20, 20, Red, 0.5f);
    DrawBox(10, 0, 30, 20, Green, 0.25f);
    EXPECT_EQ(At(15, 5), 0xFF0000u);
    EXPECT_EQ(At(25, 5), 0x00FF00u);
    DrawBox(10, 0, 30, 20, Green, 0.5f);
    EXPECT_EQ(At(15, 5), 0x00FF00u) << "at the same distance, the last surface is visible";
    rasteriser.SetDepthWrites(false);
    // This surface is drawn but its nearness of 0.6 is not stored. The white box at 0.55 is
    // compared with the 0.5 from before and passes; against 0.6 it would fail.
    DrawBox(10, 0, 30, 20, 0x80FF0000, 0.6f);
    DrawBox(10, 0, 30, 20, White, 0.55f);
    EXPECT_EQ(At(15, 5), 0xFFFFFFu) << "transparent surfaces must not hide others";
    // Without depth, the order of drawing decides, so the farther green covers the red.
    Begin(0, false);
    DrawBox(0, 0, 20, 20, Red, 0.5f);
    DrawBox(0, 0, 20, 20, Green, 0.25f);
    EXPECT_EQ(At(5, 5), 0x00FF00u);
}

TEST_F(RasteriserTest, TexturesAreRepeatedOrClampedAndFollowTheDistance) {
    MeshTexture texture(8, 8);
    // The column is kept in the top three bits of red and the row in those of blue, so a drawn
    // pixel tells which texture pixel it came from.
    for (int y = 0; y < 8; ++y)
        for (int x = 0; x < 8; ++x) texture.LargestTextureLevel().Row(y)[x] = x << 21 | y << 5;
    // The border takes copies of the edge pixels, so this has to follow the filling.
    texture.LargestTextureLevel().CopyEdgesToBorder();
    rasteriser.SetFiltering(false);
    // The texture coordinate u runs from -1 to 2 over 48 pixels, so one repetition takes 16 pixels
    // and a texture pixel takes two. At x = 7, u is 7/16 of a repetition, which is 3.5 and gives
    // column 3.
    const auto row = [&](uint32_t flags, float nearLeft, float nearRight) {
        Begin();
        Draw({{0, 0, nearLeft, White, -1, 0.3f},
              {48, 0, nearRight, White, 2, 0.3f},
              {48, 4, nearRight, White, 2, 0.3f},
              {0, 4, nearLeft, White, -1, 0.3f}},
             {&texture, flags});
        // The returned function reads the picture when it is called, so its results must be
        // checked before the next row is drawn.
        return [this](int x) { return static_cast<int>(At(x, 1) >> 21); };
    };
    const auto repeated = row(0, 1, 1);
    for (const int x : {0, 16, 32}) {
        EXPECT_EQ(repeated(x + 1), 0);
        EXPECT_EQ(repeated(x + 7), 3);
        EXPECT_EQ(repeated(x + 15), 7);
    }
    EXPECT_EQ(At(5, 1) & 0xFF, 2u << 5) << "the row of the texture";
    const auto clamped = row(MeshMaterial::ClampU, 1, 1);
    EXPECT_EQ(clamped(3), 0);
    EXPECT_EQ(clamped(23), 3);
    EXPECT_EQ(clamped(40), 7);
    // The left edge of this surface is nearer to the viewer, so the middle of the texture appears far to the
    // right.
    const auto receding = row(MeshMaterial::ClampU, 1, 0.25f);
    // At two thirds of the width, the nearness is 0.5 and u times nearness is -1 + 1.5 * 2/3 = 0,
    // so u is 0. Plain interpolation of u would give 1 here. At x = 40, u is 0.25 / 0.375, which
    // gives column 5.
    EXPECT_EQ(receding(32), 0);
    EXPECT_EQ(receding(40), 5);
}

TEST_F(RasteriserTest, AFilteredTextureMixesNeighboursAcrossItsEdges) {
    MeshTexture texture(2, 2);
    for (int y = 0; y < 2; ++y) texture.LargestTextureLevel().Row(y)[1] = 0xFFFFFF;
    texture.LargestTextureLevel().CopyEdgesToBorder();
    Begin();
    Draw({{0, 0, 1, 0xFFFF8000, 0, 0.5f},
          {32, 0, 1, 0xFFFF8000, 1, 0.5f},
          {32, 9, 1, 0xFFFF8000, 1, 0.5f},
          {0, 9, 1, 0xFFFF8000, 0, 0.5f}},
         {&texture, 0});
    // The centres of the two texture columns fall on the pixels 8 and 24, where no mixing takes
    // place. Pixel 16 lies halfway between them, and pixel 0 halfway between the first column and
    // the repeated last one.
    EXPECT_EQ(At(8, 3), 8u) << "black pixels must differ from the background";
    EXPECT_EQ(At(24, 3), 0xFF8000u) << "the texture multiplies the colour";
    EXPECT_NEAR(At(16, 3) >> 16, 127, 1);
    EXPECT_NEAR(At(0, 3) >> 16, 127, 1);
}

TEST_F(RasteriserTest, OtherKindsOfPixelsTakeThePicture) {
    std::vector<uint8_t> bytes(4 * 2 * 3);
    const auto pixel = [&](int bits, uint32_t red, uint32_t green, uint32_t blue) {
        rasteriser.Begin({bytes.data(), 4 * bits / 8, 4, 2, bits, red, green, blue}, 0xFF8000, true);
        // Pictures of other formats are complete only after End. The value is then read from the
        // second row, lowest byte first, so a wrong row length shows too.
        rasteriser.End();
        uint32_t value = 0;
        for (int i = bits / 8 - 1; i >= 0; --i) value = value << 8 | bytes[4 * bits / 8 + i];
        return value;
    };
    // Red 0xFF fills its five bits, and green 0x80 becomes 32 of 63, which is 0x400: together
    // 0xFC00. With five bits for green, it becomes 16, or 0x200.
    EXPECT_EQ(pixel(16, 0xF800, 0x07E0, 0x001F), 0xFC00u);
    EXPECT_EQ(pixel(16, 0x7C00, 0x03E0, 0x001F), 0x7E00u);
    EXPECT_EQ(pixel(24, 0xFF0000, 0xFF00, 0xFF), 0xFF8000u);
    EXPECT_EQ(pixel(24, 0xFF, 0xFF00, 0xFF0000), 0x0080FFu);
}

TEST_F(RasteriserTest, WhatIsNoNumberOrOutsideDrawsNothing) {
    const float nan = std::numeric_limits<float>::quiet_NaN();
    MeshTexture texture(4, 4);
    Begin();
    // A single bad corner drops the whole polygon, even if it lies just one pixel outside; the
    // rasteriser does not cut polygons at the border.
    for (const float bad : {nan, -1.0f, 1e9f, std::numeric_limits<float>::infinity()}) {
        Draw({{bad, 0, 1, White, 0, 0}, {9, 0, 1, White, 0, 0}, {9, 9, 1, White, 0, 0}});
        Draw({{0, bad, 1, White, 0, 0}, {9, 0, 1, White, 0, 0}, {9, 9, 1, White, 0, 0}});
    }
    EXPECT_EQ(Count(0), Width * Height);
    // These polygons lie inside the picture, only their texture coordinates are bad. No pixel is
    // compared; drawing has to finish without reading outside the texture.
    for (const float bad : {nan, -1e30f, 1e30f, std::numeric_limits<float>::infinity()})
        Draw({{0, 0, 1, White, bad, bad}, {40, 0, 1, White, 0, bad}, {40, 40, 1, White, bad, 0}},
             {&texture, 0});
}

} // namespace

} // namespace ambrel
