#include "engine/gui/base/tests/GuiTest.h"
#include "engine/gui/controls/ColourButtonObject.h"

using namespace ambrel;

namespace {

class ColourTest : public GuiTest {
protected:
    ColourTest() {
        target.Create(screen, {tag::Width(640), tag::Height(480)});
        target.onMessage = [this](int message) {
            if (message == MSG_COLOURCHANGING || message == MSG_COLOURCHANGED) told.push_back(message);
        };
    }
    ~ColourTest() override { Preferences().RemoveSettings(); }

    GuiPtr<ColourObject> ShowPicker() {
        auto picker = NewObject<ColourObject>(screen);
        picker->SetCol(Colour(200, 120, 60));
        picker->SetTarget(&target);
        picker->ShowColourControl(0, 0);
        return picker;
    }
    void ClickAt(int x, int y) {
        Play({Event::Pointer(EventKind::PointerMove, {x, y})});
        Click(x, y);
    }

    TestBox target;
    std::vector<int> told;
};

constexpr platform::Point Red{10 + 9 * 19 + 5, 205}, Field{20, 40}, Accept{170, 315}, Cancel{240, 315},
    Add{40, 315}, FirstCustom{15, 285}, Outside{500, 300};

TEST_F(ColourTest, CancelRestoresThePreviousColour) {
    const auto picker = ShowPicker();
    ClickAt(Red.x, Red.y);
    EXPECT_EQ(picker->GetColour(), Colour(255, 0, 0));
    ClickAt(Cancel.x, Cancel.y);
    EXPECT_EQ(picker->GetColour(), Colour(200, 120, 60));
    EXPECT_EQ(told, std::vector<int>({MSG_COLOURCHANGING, MSG_COLOURCHANGING, MSG_COLOURCHANGED}));
    EXPECT_FALSE(picker->IsShown());
}

TEST_F(ColourTest, AcceptKeepsTheChosenColour) {
    const auto picker = ShowPicker();
    const auto type = [this](const char16_t digit, Event end) {
        ClickAt(140 + 34 + 10, 168); // field with the green level
        Play({Event::Text(digit), end});
    };
    ClickAt(140 + 34 + 15, 42); // label of the green slider
    Play({Event::Text(u'5'), Event::Text(platform::key::Enter)});
    EXPECT_EQ(picker->GetColour(), Colour(200, 5, 60));
    type(u'9', Event::Text(platform::key::Enter));
    EXPECT_EQ(picker->GetColour(), Colour(200, 9, 60));
    type(u'7', Event::Key(EventKind::KeyUp, platform::key::Escape));
    EXPECT_EQ(picker->GetColour(), Colour(200, 9, 60));
    type(u'\b', Event::Text(platform::key::Enter));
    EXPECT_EQ(picker->GetColour(), Colour(200, 9, 60)) << "an empty field is ignored";
    type(u'8', Event::Text(platform::key::Tab));
    Play({Event::Text(u'6'), Event::Text(platform::key::Enter)});
    EXPECT_EQ(picker->GetColour(), Colour(200, 8, 6));
    ASSERT_TRUE(picker->IsShown());

    ClickAt(10 + 119, 36); // corner of the colour field: all green, no blue
    EXPECT_EQ(picker->GetColour(), Colour(200, 255, 0));
    ClickAt(Accept.x, Accept.y);
    EXPECT_FALSE(picker->IsShown());
    EXPECT_EQ(picker->GetColour(), Colour(200, 255, 0));
    EXPECT_EQ(told.back(), MSG_COLOURCHANGED);
    EXPECT_EQ(std::ranges::count(told, MSG_COLOURCHANGED), 1);
}

TEST_F(ColourTest, OnlyAClickKeepsAColourFromTheScreen) {
    const auto picker = ShowPicker();
    Settle();
    Play({Event::Pointer(EventKind::PointerMove, {Outside})});
    EXPECT_EQ(picker->GetColour(), Colour(255, 0, 0));
    Play({Event::Pointer(EventKind::PointerMove, {Field})});
    EXPECT_EQ(picker->GetColour(), Colour(200, 120, 60));
    ClickAt(Outside.x, Outside.y);
    ClickAt(Accept.x, Accept.y);
    EXPECT_EQ(picker->GetColour(), Colour(255, 0, 0));
}

TEST_F(ColourTest, AColourFromTheScreenIgnoresThePreview) {
    const auto picker = ShowPicker();
    target.onMessage = [&](int message) {
        if (message != MSG_COLOURCHANGING) return;
        target.colour = Colour(0, 0, 255);
        target.Invalidate();
    };
    Settle();
    Play({Event::Pointer(EventKind::PointerMove, {Outside})});
    Settle();
    Click(Outside.x + 1, Outside.y);
    EXPECT_EQ(picker->GetColour(), Colour(255, 0, 0));
}

TEST_F(ColourTest, CustomColoursAreRemembered) {
    const auto picker = ShowPicker();
    ClickAt(Add.x, Add.y);
    Play({Event::Key(EventKind::KeyUp, platform::key::Escape)});
    ClickAt(Add.x, Add.y);
    ClickAt(FirstCustom.x, FirstCustom.y);
    ClickAt(Accept.x, Accept.y);
    WString stored;
    ASSERT_TRUE(Preferences().GetItemString(u"Editor", u"CustomColours", stored));
    EXPECT_TRUE(stored.StartsWith(u"200,120,60,0,0,0,")) << stored;

    // The stored list may be too long or damaged.
    Preferences().SetItemString(u"Editor", u"CustomColours", u"1,2,3," + stored + u"," + stored);
    const auto other = ShowPicker();
    ClickAt(FirstCustom.x, FirstCustom.y);
    EXPECT_EQ(other->GetColour(), Colour(1, 2, 3));
    ClickAt(FirstCustom.x + 19, FirstCustom.y);
    EXPECT_EQ(other->GetColour(), Colour(200, 120, 60));
}

TEST_F(ColourTest, BrightnessKeepsTheHue) {
    const auto picker = ShowPicker();
    constexpr int x = 140 + 3 * 34 + 15, top = 56, bottom = 134;
    const auto left = platform::PointerButton::Left;
    // Drag the brightness slider down to black and up again.
    const int thumb = 52 + 3 + (255 - 126) * 70 / 255 + 5;
    Play({Event::Pointer(EventKind::PointerMove, {x, thumb}),
          Event::Pointer(EventKind::PointerDown, {x, thumb}, left),
          Event::Pointer(EventKind::PointerMove, {x, bottom + 60})});
    EXPECT_EQ(picker->GetColour(), Colour(0, 0, 0));
    Play({Event::Pointer(EventKind::PointerMove, {x, thumb + 1})});
    EXPECT_GT(picker->GetColour().Red(), picker->GetColour().Green());
    EXPECT_GT(picker->GetColour().Green(), picker->GetColour().Blue());
    Play({Event::Pointer(EventKind::PointerMove, {x, top - 50}),
          Event::Pointer(EventKind::PointerUp, {x, top - 50}, left)});
    EXPECT_EQ(picker->GetColour(), Colour(255, 255, 255));
}

TEST_F(ColourTest, ADoubleClickMustBeginInTheColourWindow) {
    const auto picker = ShowPicker();
    const auto second = [&] {
        Play({Event::Pointer(EventKind::DoubleClick, Field, platform::PointerButton::Left),
              Event::Pointer(EventKind::PointerUp, Field, platform::PointerButton::Left)});
    };
    Play({Event::Pointer(EventKind::PointerMove, Field)});
    second();
    EXPECT_TRUE(picker->IsShown());
    Click(Field.x, Field.y);
    second();
    EXPECT_FALSE(picker->IsShown());
}

TEST_F(ColourTest, AColourButtonWaitsForTheColourWindow) {
    const auto button = NewObject<ColourButtonObject>(
        &target, {tag::X(300), tag::Y(10), tag::Width(60), tag::Height(20), tag::Text("Ink")});
    button->SetColour(Colour(10, 20, 30));
    Play({Event::Pointer(EventKind::PointerMove, {310, 20})});
    desktop.Script(Event::Pointer(EventKind::PointerDown, {310, 20}, platform::PointerButton::Left));
    desktop.Script(Event::Pointer(EventKind::PointerUp, {310, 20}, platform::PointerButton::Left));
    desktop.Script(Event::Key(EventKind::KeyUp, platform::key::Escape));
    for (int i = 0; i < 5; ++i) MainLoopPass();
    EXPECT_EQ(button->GetColour(), Colour(10, 20, 30));
    EXPECT_THAT(told, testing::ElementsAre(MSG_COLOURCHANGED));
    EXPECT_THAT(target.heard, testing::IsSupersetOf({MSG_SELECTED, MSG_PRESSED}));
}

} // namespace
