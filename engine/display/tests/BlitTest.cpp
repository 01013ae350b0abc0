/*
 * Draws between small bitmaps and compares raw pixel values with results worked out by hand. One
 * table checks how two pixel values mix, BlitAreas4 numbers its pixels to show which source pixel
 * lands where, and AlphaMap fades through a ramp of levels at three depths. Tests fill bitmaps,
 * draw, and read rows back. They rely on new bitmaps holding zeros, so a zero in an expected row
 * can mark a pixel that must stay untouched. The display format is shared state, so a test that
 * changes it has to put it back.
 */
#include "engine/display/SmoothStretch.h"
#include "engine/display/tests/TestBitmap.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace ambrel {

using testing::Each;
using testing::ElementsAre;

/// A way to copy one pixel onto another, and the expected result. Tests use rows of odd width, because vector
/// loops handle the last pixels separately.
struct Mixing {
    const char* name;
    int depth;
    // Raw value in the layout of the given depth, not a colour. At 16 bits, for example, 63 << 5
    // is full green.
    uint32_t source;
    uint32_t dest;
    uint32_t mode;
    BlitParams params;
    uint32_t result;
};

// GoogleTest prints a parameter with this operator, so a failure names the rule instead of showing
// the bytes of the struct.
std::ostream& operator<<(std::ostream& out, const Mixing& mixing) {
    return out << mixing.name;
}

class BlitMixing : public testing::TestWithParam<Mixing> {};

TEST_P(BlitMixing, FollowsItsRuleInEveryColumn) {
    const Mixing& mixing = GetParam();
    Bitmap source;
    Bitmap dest;
    // 1047 leaves a remainder for steps of 4, 8 and 16 pixels (3, 7 and 7), so the code for the
    // last pixels runs too.
    Make(source, 1047, 1, mixing.depth);
    Make(dest, 1047, 1, mixing.depth);
    Fill(source, mixing.source);
    Fill(dest, mixing.dest);
    dest.Blit(source, {}, {}, mixing.mode, mixing.params);
    EXPECT_THAT(Row(dest, 0), Each(mixing.result));
}

constexpr uint32_t Key = BLIT_SRCKEY;
constexpr uint32_t Alpha = BLIT_ALPHA;
constexpr uint32_t Shadow = BLIT_SHADOW;
// The key is magenta, which is 0xF81F at 16 bits and 0xFF00FF at 24. The table also uses 0xF81E,
// one step of blue away, which must not count as the key.
const BlitParams Half = {.alpha = 128, .srcKey = Colour(255, 0, 255)};
const BlitParams HalfShadow = {
    .srcKey = Colour(255, 0, 255), .shadowAlpha = 128, .shadowColour = Colour(80, 80, 80)};
const BlitParams FullShadow = {
    .alpha = 128, .srcKey = Colour(255, 0, 255), .shadowAlpha = 255, .shadowColour = Colour(10, 20, 30)};

// Mixing weighs the source with alpha and the target with 255 - alpha, then divides by 256, so
// results come out slightly dark. White on white gives 255 * 255 / 256 = 254 (0xFE) and black on
// white 255 * 127 / 256 = 126 (0x7E). Alpha 255 is an exact copy instead. The translucent shadow
// gives (80 * 128 + 255 * 127) / 256 = 166 (0xA6). Without the key flag the shadow ignores its
// colour and darkens the whole box towards black. At 32 bits the key is compared with all four
// bytes.
INSTANTIATE_TEST_SUITE_P(
    Rules, BlitMixing,
    testing::Values(Mixing{"copy 8", 8, 7, 1, 0, {}, 7}, Mixing{"copy 24", 24, 0x123456, 1, 0, {}, 0x123456},
                    Mixing{"key 16", 16, 0xF81F, 5, Key, Half, 5},
                    Mixing{"no key 16", 16, 0xF81E, 5, Key, Half, 0xF81E},
                    Mixing{"key 24", 24, 0xFF00FF, 5, Key, Half, 5},
                    Mixing{"key 32", 32, 0x00FF00FF, 5, Key, Half, 5},
                    Mixing{"a fourth byte is no key", 32, 0xFFFF00FF, 5, Key, Half, 0xFFFF00FF},
                    Mixing{"alpha 32 white on white", 32, 0xFFFFFFFF, 0xFFFFFFFF, Alpha, Half, 0xFEFEFEFE},
                    Mixing{"alpha 24 black on white", 24, 0, 0xFFFFFF, Alpha, Half, 0x7E7E7E},
                    Mixing{"alpha 565", 16, 63 << 5, 0, Alpha, Half, 31 << 5},
                    Mixing{"alpha and key 32", 32, 0xFF00FF, 5, Alpha | Key, Half, 5},
                    Mixing{"alpha, no key 16", 16, 63 << 5, 0, Alpha | Key, Half, 31 << 5},
                    Mixing{"alpha 1 is nothing", 32, 0xFFFFFF, 5, Alpha, {.alpha = 1}, 5},
                    Mixing{"alpha 255 is a copy", 32, 0xFFFFFF, 5, Alpha, {}, 0xFFFFFF},
                    Mixing{"opaque shadow", 24, 1, 5, Shadow | Key | Alpha, FullShadow, 0x0A141E},
                    Mixing{"no shadow of the key", 24, 0xFF00FF, 5, Shadow | Key, FullShadow, 5},
                    Mixing{"translucent shadow", 32, 1, 0xFFFFFF, Shadow | Key | Alpha, HalfShadow, 0xA6A6A6},
                    Mixing{"box shadow", 32, 1, 0xFFFFFFFF, Shadow | Alpha, HalfShadow, 0x7E7E7E7E},
                    Mixing{"shadow of no opacity", 32, 1, 5, Shadow | Key | Alpha, Half, 5}));

// Swaps red and blue in a 565 layout, then tries a 555 layout. A weight of 128 becomes 16 of 32,
// so 31 turns into 15 and 63 into 31.
TEST(Blit, UsesFiveBitWeightsForUnusualLayouts) {
    const PixelFormat before = DisplayFormat();
    SetDisplayFormat(PixelFormat(16, 0x001F, 0x07E0, 0xF800));
    Bitmap source;
    Bitmap dest;
    Make(source, 3, 1, 0);
    Make(dest, 3, 1, 0);
    Fill(source, 0xFFFF);
    dest.Blit(source, {}, {}, BLIT_ALPHA, {.alpha = 128});
    EXPECT_THAT(Row(dest, 0), Each(15u << 11 | 31 << 5 | 15));
    SetDisplayFormat(PixelFormat(16, 0x7C00, 0x03E0, 0x001F));
    // Depth 0 takes the current display format, so the bitmaps have to be made again after the
    // format changes.
    Make(source, 3, 1, 0);
    Make(dest, 3, 1, 0);
    Fill(source, 31 << 5);
    dest.Blit(source, {}, {}, BLIT_ALPHA, {.alpha = 128});
    EXPECT_THAT(Row(dest, 0), Each(15u << 5));
    // The checks above use EXPECT, which carries on after a failure, so the format is restored
    // even then.
    SetDisplayFormat(before);
}

TEST(Blit, DrawsNothingBetweenLayouts) {
    Bitmap source;
    Bitmap dest;
    Make(source, 4, 4, 24);
    Make(dest, 4, 4, 32);
    Fill(source, 9);
    // Blit needs the same layout on both sides and leaves the target alone otherwise.
    // CopyConverted is the call that translates pixels.
    dest.Blit(source);
    EXPECT_THAT(Row(dest, 0), Each(0u));
    EXPECT_TRUE(dest.CopyConverted(source));
    EXPECT_THAT(Row(dest, 0), Each(9u));
}

class BlitAreas4 : public testing::Test {
protected:
    void SetUp() override {
        Make(source, 4, 4, 32);
        // Pixel (x, y) holds 4 * y + x + 1. Counting from 1 keeps source pixels apart from the
        // zeros of the target.
        for (int i = 0; i < 16; ++i) SetRawPixel(source, i % 4, i / 4, i + 1);
        Make(dest, 8, 8, 32);
    }
    Bitmap source;
    Bitmap dest;
};

TEST_F(BlitAreas4, ClippingMovesTheSourceToo) {
    // One column and two rows fall outside, so the target's corner shows source pixel (1, 2),
    // which is 4 * 2 + 1 + 1 = 10.
    dest.Blit(source, {0, 0, 4, 4}, {-1, -2, 4, 4});
    EXPECT_THAT(Row(dest, 0), ElementsAre(10, 11, 12, 0, 0, 0, 0, 0));
    // Both areas are too large here. Three columns remain on either side, and the cut must not
    // turn the copy into a stretch.
    dest.Blit(source, {1, 1, 9, 9}, {5, 7, 9, 9});
    EXPECT_THAT(Row(dest, 7), ElementsAre(0, 0, 0, 0, 0, 6, 7, 8));
    ClipGuard clip(dest, {2, 3, 2, 1});
    dest.Blit(source, {0, 0, 4, 4}, {0, 0, 4, 4});
    EXPECT_THAT(Row(dest, 3), ElementsAre(0, 0, 15, 16, 0, 0, 0, 0));
}

TEST_F(BlitAreas4, StretchesWholeBitmaps) {
    // Without areas the whole source fills the whole target, so different sizes mean stretching.
    dest.Blit(source);
    EXPECT_THAT(Row(dest, 0), ElementsAre(1, 1, 2, 2, 3, 3, 4, 4));
    EXPECT_THAT(Row(dest, 7), ElementsAre(13, 13, 14, 14, 15, 15, 16, 16));
    // With a colour key, stretching maps the last source pixel to the last target pixel.
    dest.Blit(source, {0, 0, 4, 1}, {0, 0, 7, 1}, BLIT_SRCKEY, {.srcKey = Colour(0, 0, 2)});
    // Columns 2 and 3 would get the key value 2, so they keep the pixels of the stretch above.
    // Column 7 lies beyond the target area and keeps its 4.
    EXPECT_THAT(Row(dest, 0), ElementsAre(1, 1, 2, 2, 3, 3, 4, 4));
    // A single target pixel has no distance between first and last, so a division by width - 1
    // would be a division by zero. The first source pixel is expected.
    dest.Blit(source, {0, 0, 4, 4}, {0, 0, 1, 1}, BLIT_SRCKEY);
    EXPECT_EQ(RawPixel(dest, 0, 0), 1u);
}

TEST_F(BlitAreas4, ScrollsWithinItself) {
    // Source and target overlap. Copying rows from the top down would overwrite row 1 before it is
    // read, and row 3 would end as 13, 9, 5, 1.
    source.Blit(source, {0, 0, 3, 3}, {1, 1, 3, 3});
    EXPECT_THAT(Row(source, 3), ElementsAre(13, 9, 10, 11));
    EXPECT_THAT(Row(source, 1), ElementsAre(5, 1, 2, 3));
}

TEST_F(BlitAreas4, TilesOnAGridFromTheOrigin) {
    // The pattern is anchored at the bitmap's origin, not at the corner of the area, so (1, 1)
    // shows source pixel (1, 1), which is 6. Neighbouring areas tiled separately therefore fit
    // together.
    EXPECT_TRUE(dest.TileRect(source, {0, 0, 4, 4}, {1, 1, 6, 3}));
    EXPECT_THAT(Row(dest, 0), Each(0u));
    EXPECT_THAT(Row(dest, 1), ElementsAre(0, 6, 7, 8, 5, 6, 7, 0));
    EXPECT_TRUE(dest.TileColumns(source, {0, 0, 2, 2}, {0, 6, 8, 2}));
    EXPECT_THAT(Row(dest, 7), ElementsAre(5, 6, 5, 6, 5, 6, 5, 6));
}

TEST_F(BlitAreas4, AveragesWhenItIsAskedTo) {
    Make(dest, 2, 2, 32);
    ASSERT_TRUE(dest.CopyConverted(source, {}, {}, true));
    EXPECT_THAT(Row(dest, 0), ElementsAre(4, 6)); // averages of 2 x 2 pixels: 14 / 4 and 22 / 4, rounded
}

class AlphaMap : public testing::TestWithParam<int> {
protected:
    void SetUp() override {
        Make(source, 256, 1, GetParam());
        Make(dest, 256, 1, GetParam());
        Make(backdrop, 256, 1, GetParam());
        Make(map, 256, 1, 8);
        Fill(source, 0x111111 & Mask());
        Fill(backdrop, 0x2222);
        // Column x has level x, so one row shows the result for all 256 levels at once.
        for (int x = 0; x < 256; ++x) SetRawPixel(map, x, 0, x);
    }
    uint32_t Mask() const { return GetParam() == 16 ? 0xFFFF : 0xFFFFFF; }
    // The parameters point to the fixture's own bitmaps, so they must not be used after the test.
    BlitParams At(double position) {
        return {
            .srcKey = Colour(255, 0, 255), .alphaMap = &map, .backdrop = &backdrop, .fadePosition = position};
    }

    Bitmap source, dest, backdrop, map;
};

TEST_P(AlphaMap, ShowsTheSourceAboveTheLevel) {
    const bool threeBytes = GetParam() == 24;
    // The position becomes level 100; the extra half keeps rounding errors from making it 99. At
    // 24 bits a pixel on the level already shows the source, while the other depths need a higher
    // one.
    dest.Blit(source, {}, {}, BLIT_ALPHAMAP, At(100.5 / 255));
    EXPECT_EQ(RawPixel(dest, 99, 0), 0u);
    EXPECT_EQ(RawPixel(dest, 100, 0), threeBytes ? 0x111111u : 0u);
    EXPECT_EQ(RawPixel(dest, 101, 0), 0x111111u & Mask());
    Fill(source, 0);
    // Without the key flag a source value of 0 arrives as the smallest step above black: 1, or
    // 0x100 at 24 bits.
    dest.Blit(source, {}, {}, BLIT_ALPHAMAP, At(0));
    EXPECT_EQ(RawPixel(dest, 255, 0), threeBytes ? 0x100u : 1u);
    // With the key flag black stays 0, and columns below the level receive the key colour.
    dest.Blit(source, {}, {}, BLIT_ALPHAMAP | BLIT_SRCKEY, At(0.5));
    EXPECT_EQ(RawPixel(dest, 255, 0), 0u);
    EXPECT_EQ(RawPixel(dest, 0, 0), dest.ColourToPixel(Colour(255, 0, 255)));
}

TEST_P(AlphaMap, BlendsFromTheSourceToTheBackdrop) {
    dest.Blit(source, {}, {}, BLIT_ALPHAMAP | BLIT_BACKDROP, At(1));
    EXPECT_THAT(Row(dest, 0), Each(0x2222u));
    // At 24 and 32 bits the source weighs 255 of 256. Red fades towards 0, so 17 * 255 / 256 gives
    // 16 (0x10). Green and blue lean towards 34 in the backdrop, and 17.07 still gives 17 (0x11).
    dest.Blit(source, {}, {}, BLIT_ALPHAMAP | BLIT_BACKDROP, At(0));
    if (GetParam() == 16)
        EXPECT_THAT(Row(dest, 0), Each(0x1111u));
    else
        EXPECT_THAT(Row(dest, 0), Each(0x101111u));
    Fill(source, dest.ColourToPixel(Colour(255, 0, 255)));
    // The source would win at position 0, but its pixels have the key colour and so let the
    // backdrop through.
    dest.Blit(source, {}, {}, BLIT_ALPHAMAP | BLIT_BACKDROP | BLIT_SRCKEY, At(0));
    EXPECT_THAT(Row(dest, 0), Each(0x2222u));
}

INSTANTIATE_TEST_SUITE_P(Depths, AlphaMap, testing::Values(16, 24, 32));

TEST(Blit, AnOffsetOutOfTheBackdropMovesTheDestination) {
    Bitmap source, dest, backdrop, map;
    for (Bitmap* bitmap : {&source, &dest, &backdrop}) Make(*bitmap, 4, 1, 32);
    Make(map, 4, 1, 8);
    for (int x = 0; x < 4; ++x) SetRawPixel(backdrop, x, 0, x + 1);
    BlitParams params = {.alphaMap = &map, .backdrop = &backdrop, .fadePosition = 1, .backdropOffsetX = -1};
    // Target column x reads backdrop column x - 1. Column 0 has no such pixel and stays 0.
    dest.Blit(source, {}, {}, BLIT_ALPHAMAP | BLIT_BACKDROP, params);
    EXPECT_THAT(Row(dest, 0), ElementsAre(0, 1, 2, 3));
    // An offset of 9 lies past all four backdrop columns, so nothing is drawn and the row keeps
    // its earlier content.
    params.backdropOffsetX = 9;
    dest.Blit(source, {}, {}, BLIT_ALPHAMAP | BLIT_BACKDROP, params);
    EXPECT_THAT(Row(dest, 0), ElementsAre(0, 1, 2, 3));
}

TEST(StretchSmoothly, MixesWhatEachPixelCovers) {
    struct Case {
        int from, to;
    };
    // The sizes cover enlarging, shrinking by almost nothing, shrinking about three times, no
    // change, and a source so small that many target pixels lie beyond its outer centres.
    for (const Case& each : {Case{64, 160}, Case{64, 63}, Case{64, 21}, Case{64, 64}, Case{3, 50}}) {
        SCOPED_TRACE(each.to);
        Bitmap source, dest;
        Make(source, each.from, each.from, 32);
        Make(dest, each.to, each.to, 32);
        for (int y = 0; y < each.from; ++y)
            for (int x = 0; x < each.from; ++x)
                SetRawPixel(source, x, y, (x * 3u) << 16 | (y * 3u) << 8 | 77);
        StretchSmoothly(dest, {}, source);
        const double ratio = double(each.from) / each.to;
        // The picture is a gradient, so each pixel must have the brightness at its centre.
        const auto expected = [&](int i) {
            // Converts the centre of a target pixel to source coordinates. From 64 to 160 the
            // ratio is 0.4, so pixel 1 lies at 1.5 * 0.4 - 0.5 = 0.1 and has brightness 0.3. Pixel
            // 0 would lie at -0.3, so the clamp repeats the edge.
            return 3 * std::clamp((i + 0.5) * ratio - 0.5, 0.0, each.from - 1.0);
        };
        for (const int i : {0, 1, each.to / 3, each.to - 1}) {
            const uint32_t pixel = RawPixel(dest, i, each.to / 2);
            EXPECT_NEAR(pixel >> 16, expected(i), 1.1) << i;
            EXPECT_NEAR(pixel >> 8 & 0xFF, expected(each.to / 2), 1.1) << i;
            // Blue is the same everywhere, so it must come out exactly. Any deviation means that
            // the weights of a pixel do not add up to one.
            EXPECT_EQ(pixel & 0xFF, 77u) << i;
        }
        // Drawing two clipped parts must give the same result as drawing the whole picture.
        Bitmap pieces;
        Make(pieces, each.to, each.to, 32);
        // The second part starts in the middle of the picture, so positions have to be counted
        // from the picture's edge and not from the clip's.
        for (const Rect& part : {Rect(0, 0, 9, each.to), Rect(9, 0, each.to - 9, each.to)}) {
            const ClipGuard clip(pieces, part);
            StretchSmoothly(pieces, {}, source);
        }
        for (int y = 0; y < each.to; y += 5) EXPECT_EQ(Row(pieces, y), Row(dest, y));
    }
}

} // namespace ambrel
