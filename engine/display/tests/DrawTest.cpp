/*
 * Checks the drawing functions of Bitmap, from clips and lines to frames, gradients and patterns,
 * and the soft-edged lines of SmoothLines. The fixture gives each test a black bitmap of 12 x 12
 * pixels, and tests that need another size or depth call Make again, which also clears it. Lit
 * turns a row into the list of its columns that are not black, so expected shapes read as column
 * numbers. Painting respects the current clip, while reading raw pixels does not.
 */
#include "engine/display/SmoothLines.h"
#include "engine/display/tests/TestBitmap.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace ambrel {

using testing::ElementsAre;

constexpr Colour White(255, 255, 255);
constexpr Colour Black(0, 0, 0);

class Draw : public testing::Test {
protected:
    void SetUp() override { Make(bitmap, 12, 12, 32); }

    /// Returns the columns of a row whose pixels are not black.
    std::vector<int> Lit(int y) {
        std::vector<int> lit;
        for (int x = 0; x < bitmap.GetWidth(); ++x)
            if (RawPixel(bitmap, x, y)) lit.push_back(x);
        return lit;
    }

    Bitmap bitmap;
};

TEST_F(Draw, CutsAClipToTheBitmapAndNotToTheLastClip) {
    Bitmap large;
    Make(large, 640, 480, 32);
    // Columns -10 to 89 lose the ten outside the bitmap, which leaves a width of 90. The next clip
    // does not overlap this one at all, and would be empty if clips were combined.
    EXPECT_EQ(large.PushClip({-10, 5, 100, 20}), Rect(0, 5, 90, 20));
    EXPECT_EQ(large.PushClip({600, 470, 100, 100}), Rect(600, 470, 40, 10));
    large.PopClip();
    EXPECT_EQ(large.GetClipRectangle(), Rect(0, 5, 90, 20));
    large.PopClip();
    // One PopClip more than there were calls to PushClip. The whole bitmap must remain as the
    // clip.
    large.PopClip();
    EXPECT_EQ(large.GetClipRectangle(), Rect(0, 0, 640, 480));
}

TEST_F(Draw, KeepsWhatTouchesTheClip) {
    const Rect clip(0, 0, 100, 100);
    Rect touching(99, 10, 50, 50);
    EXPECT_TRUE(ClipRectToRect(touching, clip));
    EXPECT_EQ(touching, Rect(99, 10, 1, 50));
    // The right edge is exclusive: column 99 is the last one inside, so a rectangle that starts at
    // 100 has nothing in common with the clip. It must then keep its values.
    Rect beyond(100, 10, 50, 50);
    EXPECT_FALSE(ClipRectToRect(beyond, clip));
    EXPECT_EQ(beyond, Rect(100, 10, 50, 50));
}

TEST_F(Draw, LeavesOutTheEndOfALine) {
    bitmap.DrawLine(0, 0, 10, 0, White);
    EXPECT_THAT(Lit(0), ElementsAre(0, 1, 2, 3, 4, 5, 6, 7, 8, 9));
    // Start and end are the same pixel here. Leaving out the end would leave nothing, but a single
    // pixel is expected.
    bitmap.DrawLine(3, 3, 3, 3, White);
    EXPECT_THAT(Lit(3), ElementsAre(3));
    bitmap.DrawLine(0, 4, 4, 8, White);
    EXPECT_THAT(Lit(7), ElementsAre(3));
    EXPECT_THAT(Lit(8), ElementsAre());
}

TEST_F(Draw, KeepsLinesInsideTheClip) {
    {
        ClipGuard clip(bitmap, {2, 2, 4, 4});
        bitmap.DrawLine(-100, 3, 100, 3, White);
        // The ends lie far outside, yet the visible part must consist of the same pixels as
        // without a clip, so the diagonal has to pass through (3, 3).
        bitmap.DrawLine(-20, -20, 30, 30, White);
        bitmap.DrawLine(4, -50, 5, 50, White);
    }
    for (int y = 0; y < 12; ++y)
        for (const int x : Lit(y)) EXPECT_TRUE(x >= 2 && x < 6 && y >= 2 && y < 6) << x << ' ' << y;
    // Complete from edge to edge, which shows that clipping has not cost the horizontal line any
    // pixels.
    EXPECT_THAT(Lit(3), ElementsAre(2, 3, 4, 5));
}

TEST_F(Draw, FillsInEveryDepth) {
    for (const int depth : {8, 16, 24, 32}) {
        Make(bitmap, 12, 12, depth);
        // A negative width runs to the left of the start and leaves the start out: 10 with -5
        // covers columns 5 to 9. The vertical span covers rows 5 to 7 in the same way.
        bitmap.FillSpanX({10, 1, -5, 1}, White);
        bitmap.FillSpanY({0, 8, 1, -3}, White);
        EXPECT_THAT(Lit(1), ElementsAre(5, 6, 7, 8, 9)) << depth;
        EXPECT_THAT(Lit(4), ElementsAre());
        EXPECT_THAT(Lit(5), ElementsAre(0));
        EXPECT_THAT(Lit(7), ElementsAre(0));
        EXPECT_THAT(Lit(8), ElementsAre());
    }
}

TEST_F(Draw, BlendsWithWeightsOf255Over256) {
    Make(bitmap, 12, 12, 24);
    bitmap.FillRect({0, 0, 12, 12}, White);
    // Even with alpha 0 the target is weighed with 255 of 256, so white drops to 255 * 255 / 256 =
    // 254 (0xFE).
    bitmap.FillRect({0, 0, 12, 12}, Black, BLIT_ALPHA, {.alpha = 0});
    EXPECT_EQ(RawPixel(bitmap, 11, 11), 0xFEFEFEu);
    Make(bitmap, 12, 12, 16);
    // Unlike Blit, FillRect does not treat alpha 255 as a copy. 31 becomes 30 and 63 becomes 62.
    bitmap.FillRect({0, 0, 12, 12}, White, BLIT_ALPHA, {.alpha = 255});
    EXPECT_EQ(RawPixel(bitmap, 11, 11), 30u << 11 | 62 << 5 | 30);
}

TEST_F(Draw, ReplacesAPixelValueByASimilarOne) {
    Make(bitmap, 12, 12, 16);
    Fill(bitmap, 0x1234);
    uint32_t value = 0x1234;
    // The wanted value equals the one to be replaced, so the pixels would not change. The function
    // picks the neighbouring value 0x1233 and reports it through the reference.
    bitmap.ReplacePixelValue({0, 0, 11, 1}, 0x1234, value);
    EXPECT_EQ(value, 0x1233u);
    EXPECT_EQ(RawPixel(bitmap, 10, 0), 0x1233u);
    EXPECT_EQ(RawPixel(bitmap, 11, 0), 0x1234u);
}

TEST_F(Draw, DashesMarchWithTheirPhase) {
    // White and black dashes of 5 repeat after 10 pixels. The result is the phase for continuing
    // the pattern: 12 % 10 = 2.
    EXPECT_EQ(bitmap.DrawDashedHLine({0, 0, 12, 1}, 5, 0, White, Black), 2);
    EXPECT_THAT(Lit(0), ElementsAre(0, 1, 2, 3, 4, 10, 11));
    // Column x has phase (x + 7) % 10 and is white below 5, so white starts at column 3.
    bitmap.DrawDashedHLine({0, 1, 12, 1}, 5, 7, White, Black);
    EXPECT_THAT(Lit(1), ElementsAre(3, 4, 5, 6, 7));
    EXPECT_EQ(bitmap.DrawDashedHLine({0, 20, 12, 1}, 5, 0, White, Black), -1);
    // The border has 4 * 12 - 4 = 44 pixels, because corners count once. Starting from phase 3,
    // the pattern ends at 47 % 10 = 7.
    EXPECT_EQ(bitmap.DrawDashedRect({0, 0, 12, 12}, 5, 3, White, Black, 15), 7);
}

TEST_F(Draw, FramesStandWhereTheyShould) {
    const FrameStyle style = {.type = FRM_OUTLINED | FRM_3DSUNK,
                              .colour1 = Colour::FromArgb(1),
                              .colour2 = Colour::FromArgb(2),
                              .colour3 = Colour::FromArgb(3),
                              .colour4 = Colour::FromArgb(4)};
    // The colours are the plain numbers 1 to 4, so the rows show which of them painted a pixel.
    // Colour 2 spans columns 1 to 7, and colour 4 the same shape one pixel further right and down.
    // Colour 4 comes later and covers colour 2 at (7, 2). Pixel (8, 1) belongs to neither and
    // stays 0.
    bitmap.DrawFrame({0, 0, 10, 10}, style);
    EXPECT_THAT(Row(bitmap, 0), ElementsAre(1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 0, 0));
    EXPECT_THAT(Row(bitmap, 1), ElementsAre(1, 2, 2, 2, 2, 2, 2, 2, 0, 1, 0, 0));
    EXPECT_THAT(Row(bitmap, 2), ElementsAre(1, 2, 4, 4, 4, 4, 4, 4, 4, 1, 0, 0));
    EXPECT_THAT(Row(bitmap, 4), ElementsAre(1, 2, 4, 0, 0, 0, 0, 2, 4, 1, 0, 0));
    EXPECT_THAT(Row(bitmap, 9), ElementsAre(1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 0, 0));
}

TEST_F(Draw, ACaptionInterruptsTheTopEdge) {
    Make(bitmap, 100, 10, 32);
    // The caption spans columns 10 to 29, and one more column before it stays free. That leaves
    // columns 0 to 8 and 30 to 99 of the edge.
    bitmap.DrawFrame({0, 0, 100, 10}, {.type = FRM_FLAT, .colour1 = White}, 10, 30);
    const std::vector<int> lit = Lit(0);
    EXPECT_EQ(lit.size(), 9u + 70);
    EXPECT_EQ(lit[8], 8);
    EXPECT_EQ(lit[9], 30);
}

TEST_F(Draw, ACaptionWiderThanItsFrameLeavesNothingOfTheEdge) {
    // The caption ends beyond the frame, so the length left over for the edge is negative. It must
    // draw nothing, although FillSpanX takes a negative width as a span to the left.
    bitmap.DrawFrame({3, 2, 6, 6}, {.type = FRM_FLAT, .colour1 = White}, 0, 20);
    EXPECT_THAT(Lit(2), ElementsAre(3, 8)) << "only the left and right sides of the frame are visible";
}

TEST_F(Draw, TiledPicturesStayInsideTheClip) {
    Bitmap tile;
    Make(tile, 2, 2, 32);
    Fill(tile, 0xFFFFFF);
    // Three columns do not fit tiles of two, so the last tile has to be cut in the middle.
    const ClipGuard clip(bitmap, {4, 4, 3, 3});
    bitmap.TileRect(tile, {0, 0, 2, 2}, {0, 0, 12, 12});
    EXPECT_THAT(Lit(3), ElementsAre());
    EXPECT_THAT(Lit(5), ElementsAre(4, 5, 6));
}

TEST_F(Draw, GradientsRunFromLeftToRight) {
    Make(bitmap, 256, 3, 32);
    const FrameStyle style = {.type = FRM_SOLID | FRM_FILLED | FRM_GRADIENT, .gradient2 = Colour(255, 0, 0)};
    // The clip starts at column 100, but the gradient must still be counted from the frame's left
    // side. Column 128 therefore has red 128 * 255 / 256 = 127.
    ClipGuard clip(bitmap, {100, 1, 156, 2});
    bitmap.DrawFrame({0, 0, 256, 3}, style);
    EXPECT_EQ(RawPixel(bitmap, 99, 2), 0u);
    for (const int x : {100, 128, 255}) EXPECT_EQ(RawPixel(bitmap, x, 2), uint32_t(x * 255 / 256) << 16);
}

TEST_F(Draw, Shapes) {
    Make(bitmap, 30, 30, 32);
    bitmap.DrawCircle(15, 15, 10, White);
    EXPECT_THAT(Lit(15), ElementsAre(5, 25));
    EXPECT_THAT(Lit(5), testing::Contains(15));
    bitmap.FillChequered({0, 0, 20, 20}, 10, 10, White, Black);
    EXPECT_EQ(RawPixel(bitmap, 9, 9), 0xFFFFFFu);
    EXPECT_EQ(RawPixel(bitmap, 10, 9), 0u);
    EXPECT_EQ(RawPixel(bitmap, 9, 10), 0u);
    EXPECT_EQ(RawPixel(bitmap, 10, 10), 0xFFFFFFu);
    // A huge area must be filled quickly, and its squares must start at its own corner.
    bitmap.FillChequered({-1e9, -10, 2e9, 1e9}, 10, 10, White, Black);
    EXPECT_EQ(RawPixel(bitmap, 9, 9), 0u);
    EXPECT_EQ(RawPixel(bitmap, 10, 9), 0xFFFFFFu);
}

TEST_F(Draw, SmoothLinesCoverPixelsOnlyOnce) {
    SmoothLines lines;
    // The first line lies between two rows, so both rows get half of its colour. The second line overlaps it
    // and must not make the pixels brighter.
    lines.Add({2, 4.5, 0}, {8, 4.5, 0});
    lines.Add({5, 4.5, 0}, {11, 4.5, 0});
    lines.Paint(bitmap, White);
    const BitmapLock lock(bitmap);
    // The columns lie on the first line, on both lines and on the second one. Painting the lines
    // one after the other would make column 6 brighter, about 191 instead of 127.
    for (const int x : {3, 6, 9}) {
        EXPECT_NEAR(bitmap.GetPixelColour(x, 4).Red(), 127, 2);
        EXPECT_NEAR(bitmap.GetPixelColour(x, 5).Red(), 127, 2);
    }
    EXPECT_THAT(Lit(3), ElementsAre());
    EXPECT_THAT(Lit(6), ElementsAre());
}

TEST_F(Draw, SmoothLinesStayInsideTheClip) {
    SmoothLines lines;
    const ClipGuard clip(bitmap, {2, 2, 4, 4});
    lines.Add({-1e30, 3, 0}, {1e30, 3, 0});
    // Comparisons with NaN are false, so a simple range check can let such a point through. It
    // must not disturb the line before it.
    lines.Add({std::nan(""), 3, 0}, {5, 9, 0});
    lines.Paint(bitmap, White);
    EXPECT_THAT(Lit(3), ElementsAre(2, 3, 4, 5));
    EXPECT_THAT(Lit(6), ElementsAre());
    // A line without length is drawn as a disc.
    lines.Add({5, 5, 0}, {5, 5, 0}, 5);
    lines.Paint(bitmap, White);
    EXPECT_THAT(Lit(4), ElementsAre(3, 4, 5));
}

} // namespace ambrel
