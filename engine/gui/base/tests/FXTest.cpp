#include "engine/gui/base/looks/FX.h"
#include "engine/gui/base/looks/Preferences.h"

#include <gtest/gtest.h>

namespace ambrel {

TEST(FXTest, ReadsDefaultsOfWhatNobodySet) {
    const FX look;
    EXPECT_EQ(look.GetAlpha(), 255);
    EXPECT_EQ(look.GetFontSize(), 0);
    EXPECT_TRUE(look.GetText().IsEmpty());
    EXPECT_EQ(look.GetShadowColour(), Colour());
    EXPECT_EQ(look.GetFadeValueB(), 0);
    EXPECT_TRUE(look.HasFlags(0, 0));
    EXPECT_FALSE(look.HasFlags(1, 0));
}

TEST(FXTest, StartsFromADefaultLook) {
    Preferences().SetDefaults();
    EXPECT_EQ(FX(6).GetBackColour(), Colour(31, 48, 176));
    EXPECT_EQ(FX(200).GetBackColour(), FX(0).GetBackColour());
}

TEST(FXTest, ReadsTheFontCodeOfAText) {
    struct Case {
        const char16_t* text;
        const char16_t* font;
        int size;
    };
    for (const Case& c : {Case{u"|F'Tahoma'9:Hello", u"Tahoma", 9},
                          {u"|F'Tahoma'0:Hi", u"", 0},
                          {u"|FTahoma", u"", 0},
                          {u"|F'Tahoma", u"", 0},
                          {u"a|F'Arial'12:", u"Arial", 12}}) {
        FX look;
        look.SetText(c.text);
        EXPECT_EQ(look.GetText(), c.text);
        EXPECT_EQ(look.GetFontName(), c.font) << look.GetText();
        EXPECT_EQ(look.GetFontSize(), c.size) << look.GetText();
    }
}

TEST(FXTest, MeasuresItsTextInItsFont) {
    FX look;
    look.SetText(u"Hello");
    look.SetFontSize(8);
    const double small = look.GetTextWidth();
    look.SetFontSize(24);
    EXPECT_GT(small, 0);
    EXPECT_GT(look.GetTextWidth(), 2 * small);
}

TEST(FXTest, MergeTakesWhatTheOtherHasSet) {
    FX look, other, third;
    look.SetBackColour(Colour(1, 1, 1));
    look.SetForeColour(Colour(2, 2, 2));
    look.SetFlags64(5);
    look.SetText(u"kept");
    other.SetBackColour(Colour(9, 9, 9));
    other.SetFrameType(FRM_FILLED);
    look.Merge(other);
    EXPECT_EQ(look.GetBackColour(), Colour(9, 9, 9));
    EXPECT_EQ(look.GetForeColour(), Colour(2, 2, 2));
    EXPECT_EQ(look.GetFrameType(), uint32_t{FRM_FILLED});
    EXPECT_EQ(look.GetText(), u"kept");
    // After merging, only the attributes that were set in `other` count as set in `look`. So merging `look`
    // into `third` does not pass on the flags.
    third.Merge(look);
    EXPECT_EQ(third.GetFrameType(), uint32_t{FRM_FILLED});
    EXPECT_FALSE(third.HasFlags(5, 0));
}

TEST(FXTest, IgnoresRoundingErrorsButNoSlowTurn) {
    FX look;
    look.SetAngles(20.3, 0, 0);
    const uint32_t changes = look.ChangeCount();
    look.SetAngles(20.3 + Tolerance / 10, 0, 0);
    EXPECT_EQ(look.ChangeCount(), changes);
    for (int step = 1; step <= 1000; ++step) look.SetAngles(20.3 + step * Tolerance / 10, 0, 0);
    EXPECT_NEAR(look.GetAngleX(), 20.3 + 100 * Tolerance, 2 * Tolerance);
}

TEST(FXTest, SkipsUnsetComponents) {
    FX look;
    look.SetTextOffset(3, 4);
    look.SetTextOffset(COORD_UNSET, 5.9);
    EXPECT_EQ(look.GetTextOffsetX(), 3);
    EXPECT_EQ(look.GetTextOffsetY(), 5);
    look.SetShadowOffset(1, 2, 3);
    look.SetShadowOffset(COORD_UNSET, 7, COORD_UNSET);
    EXPECT_EQ(look.GetShadowOffsetX(), 1);
    EXPECT_EQ(look.GetShadowOffsetY(), 7);
}

} // namespace ambrel
