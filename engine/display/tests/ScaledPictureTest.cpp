#include "engine/display/ScaledPicture.h"

#include "engine/display/tests/TestBitmap.h"

#include <cmath>
#include <gtest/gtest.h>

namespace ambrel {

namespace {

constexpr int Width = 320, Height = 48;

class ScaledPictureTest : public testing::Test {
protected:
    ScaledPictureTest() { Make(picture, Width, Height, 32); }

    /// Draws the picture on a grey background and returns the green values of a row.
    std::vector<int> Shown(const PictureView& view, int64_t time = 0) {
        const Bitmap* shown = scaled.Show(picture, view, {0, 0, view.width, view.height}, time);
        Bitmap ground;
        Make(ground, view.width, view.height, 32);
        ground.FillRect({0, 0, double(view.width), double(view.height)}, Colour(128, 128, 128));
        EXPECT_TRUE(shown);
        if (shown)
            ground.Blit(*shown, {},
                        {double(scaled.Part().left), double(scaled.Part().top), double(shown->GetWidth()),
                         double(shown->GetHeight())});
        std::vector<int> row;
        for (const uint32_t pixel : Row(ground, view.height / 2)) row.push_back(pixel >> 8 & 0xFF);
        return row;
    }
    static PictureView Whole(int width, int height) {
        const Rect whole(0, 0, Width, Height);
        return {whole, whole, width, height, {}};
    }

    Bitmap picture;
    ScaledPicture scaled;
};

double Mean(const std::vector<int>& row) {
    double sum = 0;
    for (const int value : row) sum += value;
    return sum / static_cast<double>(row.size());
}

double Contrast(const std::vector<int>& row) {
    double sum = 0;
    for (const int value : row) sum += std::abs(value - Mean(row));
    return sum / static_cast<double>(row.size());
}

} // namespace

/// Draws a line in every eighth column. Each line must remain visible at all sizes, while the size changes
/// and afterwards, with and without a colour key.
TEST_F(ScaledPictureTest, NoLineOfADrawingGetsLost) {
    const Colour paper(0, 60, 0);
    picture.FillRect({0, 0, Width, Height}, paper);
    for (int x = 0; x < Width; x += 8) picture.FillRect(Rect(x + 3, 0, 1, Height), Colour(0, 255, 0));
    for (const int reach : {0, 1}) {
        for (const int64_t step : {10, 10'000}) {
            scaled.ResetAfterPictureChange();
            int64_t time = 1000;
            for (int width = Width - 1; width > Width / 2; width -= 7) {
                PictureView view = Whole(width, Height - 1);
                view.filter = {.keyReach = reach, .key = 0x003C00};
                // Drawing the same size again after a long time simulates a picture that no longer changes.
                if (step > 1000) Shown(view, time);
                const std::vector<int> row = Shown(view, time += step);
                const int ground = reach ? 128 : 60;
                int lost = 0;
                for (int x = 3; x < Width; x += 8) {
                    const int at = static_cast<int>((x + 0.5) * width / Width);
                    int ink = 0;
                    for (int i = std::max(at - 1, 0); i <= std::min(at + 1, width - 1); ++i)
                        ink += std::abs(row[i] - ground);
                    lost += ink < (255 - ground) * width / Width * 8 / 10;
                }
                EXPECT_EQ(lost, 0) << width << ' ' << reach << ' ' << step;
                EXPECT_NEAR(Mean(row), ground + (255 - ground) / 8.0, 3)
                    << width << ' ' << reach << ' ' << step;
            }
        }
    }
}

TEST_F(ScaledPictureTest, AGrowingPictureIsAsSharpInOneFrameAsInTheNext) {
    Noise noise;
    constexpr int Grain = 4;
    for (int x = 0; x < Width; x += Grain) {
        const int level = static_cast<int>(noise.Next() & 0xFF);
        picture.FillRect(Rect(x, 0, Grain, Height), Colour(level, level, level));
    }
    int64_t time = 1000;
    Shown(Whole(160, 24), time);
    double before = 0;
    for (int width = 161; width < 2 * Width; ++width) {
        // If the picture grows slowly, it keeps the same size for some frames.
        const double contrast = Contrast(Shown(Whole(width, width * Height / Width), time += 17));
        EXPECT_EQ(Contrast(Shown(Whole(width, width * Height / Width), time += 17)), contrast);
        if (before > 0) {
            EXPECT_NEAR(contrast / before, 1, 0.2) << width;
        }
        before = contrast;
    }
    // Only a reduced picture is drawn once more, with a sharper method, after it has stopped changing.
    EXPECT_TRUE(scaled.IsScalingFinished());
    Shown(Whole(160, 24), time += 17);
    EXPECT_FALSE(scaled.IsScalingFinished());
    Shown(Whole(160, 24), time + 1000);
    EXPECT_TRUE(scaled.IsScalingFinished());
}

/// Scales a grey shape on a magenta background. Magenta is the colour key, so no magenta may remain at the
/// edges.
TEST_F(ScaledPictureTest, AKeyIsCutOutBeforeThePictureIsReduced) {
    picture.FillRect({0, 0, Width, Height}, Colour(255, 0, 255));
    for (int y = 0; y < Height; ++y) picture.FillRect(Rect(40 + y, y, 100, 1), Colour(90, 90, 90));
    PictureView view = Whole(Width * 2 / 3, Height * 2 / 3);
    view.filter = {.keyReach = 1, .key = 0xFF00FF};
    for (const int64_t time : {0, 10}) {
        const Bitmap* shown = scaled.Show(picture, view, {0, 0, view.width, view.height}, time);
        ASSERT_TRUE(shown && shown->HasPixelOpacity());
        std::vector<uint32_t> row(shown->GetWidth());
        int soft = 0;
        for (int y = 0; y < shown->GetHeight(); ++y) {
            shown->ReadRow(y, row.data());
            for (int x = 0; x < shown->GetWidth(); ++x) {
                const int covered = shown->GetPixelOpacityRow(y)[x];
                soft += covered > 0 && covered < 255;
                if (covered > 8) {
                    EXPECT_NEAR(row[x] >> 8 & 0xFF, 90, 12) << x << ' ' << y << ' ' << covered;
                }
            }
        }
        EXPECT_GT(soft, 20);
        scaled.ResetAfterPictureChange();
    }
}

TEST_F(ScaledPictureTest, ColourKeysMatchOriginalAndFilteredColours) {
    struct Case {
        uint32_t pixel;
        PixelFilter filter;
        uint32_t expected;
    };
    const Case cases[] = {
        {0xFF306090, {}, 0xFF306090},
        {0xFF306090, {.greyScale = true}, 0xFF606060},
        {0x80306090, {.greyScale = true}, 0x80606060},
        {0xFF306090, {.keyReach = 1, .key = 0x306090}, 0},
        {0xFF306091, {.keyReach = 1, .key = 0x306090}, 0xFF306091},
        {0xFF306091, {.keyReach = 2, .key = 0x306090}, 0},
        {0xFF306090, {.keyReach = 1, .key = 0x606060}, 0xFF306090},
        {0xFF306090, {.greyScale = true, .keyReach = 1, .key = 0x606060}, 0},
        {0xFF306090, {.greyScale = true, .keyReach = 1, .key = 0x306090}, 0},
    };
    for (const Case& each : cases) {
        uint32_t pixel = each.pixel;
        each.filter.Apply(&pixel, 1);
        EXPECT_EQ(pixel, each.expected) << &each - cases;
    }
}

/// The crop rectangle of a mirrored picture refers to the mirrored picture, not to the original.
TEST_F(ScaledPictureTest, IsMirroredBeforeItIsCropped) {
    for (int x = 0; x < Width; ++x) picture.FillRect(Rect(x, 0, 1, Height), Colour(0, x / 2, 0));
    PictureView view = Whole(40, Height);
    view.area = Rect(0, 0, 40, Height);
    view.flipX = true;
    const std::vector<int> row = Shown(view);
    EXPECT_EQ(row.front(), (Width - 1) / 2);
    EXPECT_EQ(row.back(), (Width - 40) / 2);
}

TEST_F(ScaledPictureTest, AnEnlargedPartContainsNoColourFromBesideIt) {
    picture.FillRect({0, 0, Width, Height}, Colour(0, 255, 0));
    picture.FillRect({40, 10, 30, 20}, Colour(0, 60, 0));
    for (const bool flip : {false, true}) {
        PictureView view = Whole(333, 201);
        view.area = flip ? Rect(Width - 70, Height - 30, 30, 20) : Rect(40, 10, 30, 20);
        view.flipX = view.flipY = flip;
        EXPECT_EQ(Shown(view), std::vector<int>(333, 60)) << flip;
    }
    PictureView view = Whole(333, 201);
    view.area = Rect(0, 0, 1e-17, 20);
    view.flipX = true;
    EXPECT_EQ(Shown(view), std::vector<int>(333, 255)) << "an almost empty part at the edge";
}

} // namespace ambrel
