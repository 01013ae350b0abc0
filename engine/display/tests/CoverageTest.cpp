#include "engine/display/tests/TestBitmap.h"
#include "engine/host/files/Files.h"

#include <gtest/gtest.h>

namespace ambrel {

/// Provides a red row of pixels with different opacities (coverage). One pixel has the key colour. The odd
/// width also tests the pixels that vector loops handle one by one.
class CoverageTest : public testing::TestWithParam<int> {
protected:
    static constexpr int Width = 7;

    CoverageTest() {
        Make(picture, Width, 1, GetParam());
        Make(ground, Width, 1, GetParam());
        const BitmapLock lock(picture);
        picture.FillRect({0, 0, Width, 1}, Colour(255, 0, 0));
        picture.SetPixelColour(4, 0, Key);
        picture.SetPixelOpacityEnabled(true);
        const uint8_t coverage[Width] = {255, 255, 128, 0, 255, 64, 255};
        std::copy(std::begin(coverage), std::end(coverage), picture.GetPixelOpacityRow(0));
        ground.FillRect({0, 0, Width, 1}, Colour(0, 0, 255));
    }
    /// Compares the red components. The tolerance allows for formats with fewer colours.
    void ExpectRed(const std::vector<int>& expected) {
        const BitmapLock lock(ground);
        for (int x = 0; x < Width; ++x) EXPECT_NEAR(ground.GetPixelColour(x, 0).Red(), expected[x], 9) << x;
    }

    const Colour Key{0, 255, 0};
    Bitmap picture, ground;
};

TEST_P(CoverageTest, AppliesToAllDrawingFunctions) {
    ground.Blit(picture);
    ExpectRed({255, 255, 128, 0, 0, 64, 255});
    ground.FillRect({0, 0, Width, 1}, Colour(0, 0, 255));
    ground.Blit(picture, {}, {}, BLIT_SRCKEY | BLIT_ALPHA, {.alpha = 128, .srcKey = Key});
    ExpectRed({128, 128, 64, 0, 0, 32, 128});
    ground.FillRect({0, 0, Width, 1}, Colour(0, 0, 255));
    ground.Blit(picture, {}, {}, BLIT_SHADOW, {.shadowColour = Colour(255, 255, 255)});
    ExpectRed({255, 255, 128, 0, 255, 64, 255});

    Bitmap map, backdrop;
    Make(map, Width, 1, 8);
    Make(backdrop, Width, 1, GetParam());
    Fill(map, 255);
    ground.Blit(picture, {}, {}, BLIT_ALPHAMAP | BLIT_BACKDROP | BLIT_SRCKEY,
                {.srcKey = Key, .alphaMap = &map, .backdrop = &backdrop});
    ExpectRed({255, 255, 128, 0, 0, 64, 255});
}

/// Drawing a row uses vector loops and shortcuts for transparent and opaque runs. The result must be the same
/// as for single pixels.
TEST_P(CoverageTest, DrawsRowsLikeSinglePixels) {
    constexpr int Longest = 37;
    for (int width = 1; width <= Longest; ++width) {
        Bitmap row, whole, single;
        for (Bitmap* bitmap : {&row, &whole, &single}) Make(*bitmap, width, 1, GetParam());
        row.SetPixelOpacityEnabled(true);
        for (int x = 0; x < width; ++x) {
            const BitmapLock lock(row), wholeLock(whole), singleLock(single);
            const int run = (x + width) / 9 % 3;
            row.GetPixelOpacityRow(0)[x] = static_cast<uint8_t>(run == 0 ? 0 : run == 1 ? 255 : x * 37);
            row.SetPixelColour(x, 0, Colour(x * 5, 255 - x, x * 50));
            for (Bitmap* ground : {&whole, &single}) ground->SetPixelColour(x, 0, Colour(200, x * 3, 40));
        }
        whole.Blit(row);
        for (int x = 0; x < width; ++x) single.Blit(row, Rect(x, 0, 1, 1), Rect(x, 0, 1, 1));
        EXPECT_EQ(Row(whole, 0), Row(single, 0)) << width;
    }
}

INSTANTIATE_TEST_SUITE_P(Depths, CoverageTest, testing::Values(16, 24, 32));

TEST(Coverage, SurvivesPngFilesAndAveraging) {
    Bitmap picture;
    Make(picture, 4, 2, 32);
    picture.FillRect({0, 0, 2, 2}, Colour(200, 100, 50));
    picture.SetPixelOpacityEnabled(true);
    for (const int y : {0, 1}) picture.GetPixelOpacityRow(y)[0] = picture.GetPixelOpacityRow(y)[1] = 255;
    picture.GetPixelOpacityRow(0)[2] = 77;

    WString file = MakeTempFileName() + ".png";
    ASSERT_TRUE(picture.Save(file));
    Bitmap loaded;
    Make(loaded, 1, 1, 32);
    ASSERT_TRUE(loaded.Load(file, true));
    DeleteFileForced(file);
    ASSERT_TRUE(loaded.HasPixelOpacity());
    EXPECT_EQ(loaded.GetPixelOpacityRow(0)[2], 77);
    EXPECT_EQ(loaded.GetPixelOpacityRow(1)[1], 255);

    // The colour of a fully transparent pixel must not affect the average.
    loaded.GetPixelOpacityRow(0)[2] = 0;
    Bitmap small;
    Make(small, 1, 1, 32);
    small.SetPixelOpacityEnabled(true);
    ASSERT_TRUE(small.CopyConverted(loaded, {}, {}, true));
    EXPECT_NEAR(small.GetPixelOpacityRow(0)[0], 128, 1);
    EXPECT_NEAR(static_cast<int>(RawPixel(small, 0, 0) >> 16), 200, 2);
}

} // namespace ambrel
