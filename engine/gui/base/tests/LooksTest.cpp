#include "engine/gui/base/tests/GuiTest.h"

#include "engine/commands/script/ScriptHost.h"
#include "engine/gui/base/looks/StyleTable.h"

using namespace ambrel;

TEST(Preferences, LookOfEachKind) {
    Preferences().SetDefaults();
    EXPECT_EQ(GetDefaultStyle(12)->GetBackColour(), Colour(47, 91, 156));
    EXPECT_EQ(GetDefaultStyle(12)->GetFrameType(), 259u);
    EXPECT_EQ(GetDefaultStyle(12)->GetAlpha(), 0);
    EXPECT_EQ(GetDefaultStyle(6)->GetBackColour(), Colour(31, 48, 176));
    EXPECT_EQ(GetDefaultStyle(83)->GetBackColour(), Colour(27, 51, 126));
    EXPECT_EQ(GetDefaultStyle(118), nullptr);
}

TEST(StyleTable, TheScriptSetsTheLooks) {
    Preferences().SetDefaults();
    ASSERT_TRUE(RunStyleScripts());
    SetDefaultGUI();
    struct Case {
        int style;
        unsigned type;
        const char16_t* font;
        int size;
        Colour text;
        Colour ground;
    };
    const Colour white(255, 255, 255), face(47, 91, 156);
    const Case cases[] = {
        {1, FRM_EMBOSSED | FRM_FILLED, u"tahoma", 10, white,
         // Expected background colour. That of modal windows replaces that of normal windows.
         face},
        {5, FRM_FANCY1 | FRM_OUTLINED | FRM_FILLED, u"tahoma", 8, white, face},
        {6, FRM_FANCY1 | FRM_OUTLINED | FRM_FILLED, u"tahoma", 8, Colour(255, 255, 0), Colour(50, 70, 230)},
        {7, FRM_FANCY2 | FRM_OUTLINED | FRM_FILLED, u"tahoma", 8, Colour(210, 210, 0), Colour(30, 50, 120)},
        {25, FRM_RECESSED | FRM_OUTLINED | FRM_FILLED, u"tahoma", 10, white, face},
        {28, FRM_EMBOSSED | FRM_FILLED, u"", 0, white, face},
        {50, FRM_EMBOSSED | FRM_FILLED, u"tahoma", 9, Colour(255, 255, 0), Colour(50, 70, 230)},
        {76, FRM_EMBOSSED | FRM_FILLED, u"tahoma", 9, white, face},
        {82, FRM_FANCY3 | FRM_FILLED, u"tahoma", 8, Colour(255, 255, 0), Colour(31, 48, 176)},
    };
    for (const Case& c : cases) {
        const FX& look = *GetDefaultStyle(c.style);
        EXPECT_EQ(look.GetFrameType(), c.type) << c.style;
        EXPECT_EQ(look.GetFontName(), c.font) << c.style;
        EXPECT_EQ(look.GetFontSize(), c.size) << c.style;
        EXPECT_EQ(look.GetForeColour(), c.text) << c.style;
        EXPECT_EQ(look.GetBackColour(), c.ground) << c.style;
    }
    EXPECT_EQ(GetDefaultStyle(50)->GetAlpha(), 0);

    const auto* window = FindTypeImages(STATE_NORMAL, static_cast<int>(ObjectType::Window));
    ASSERT_TRUE(window);
    ASSERT_EQ(window->size(), 3u);
    EXPECT_EQ((*window)[1].column, 5);
    EXPECT_EQ(FindTypeImages(STATE_DISABLED, static_cast<int>(ObjectType::Button)), nullptr);
    EXPECT_EQ(FindTypeImages(STATE_NORMAL, static_cast<int>(ObjectType::Image)), nullptr);
}

TEST(StyleTable, ASkinChangesButtonsAndMenusTogether) {
    Preferences().SetDefaults();
    ASSERT_TRUE(RunStyleScripts());
    ScriptHost::Get().Run(
        u"AB2FX[BUTTON][STATE_HIGHLIGHTED][FCOL] = '300,1'; AB2FX[MENU][STATE_HIGHLIGHTED][FCOL] = '9,9,9'");
    SetDefaultGUI();
    EXPECT_EQ(GetDefaultStyle(6)->GetForeColour(), Colour(300, 1, 0));
    EXPECT_EQ(GetDefaultStyle(50)->GetForeColour(), Colour(300, 1, 0));
}
