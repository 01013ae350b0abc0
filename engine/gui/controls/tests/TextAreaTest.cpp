#include "engine/gui/base/tests/GuiTest.h"
#include "engine/gui/controls/TextAreaObject.h"

namespace ambrel {

class TextAreaTest : public GuiTest {
protected:
    TextAreaTest() {
        parent.Create(screen, {tag::Width(640), tag::Height(480)});
        area = NewObject<TextAreaObject>(
            &parent, {tag::X(10), tag::Y(10), tag::Width(200), tag::Height(100), TextObject::Editable(true)});
        Settle();
    }
    int Bars() const {
        return static_cast<int>(std::ranges::count_if(area->GetChildren(), [](const GObject* child) {
            return child->GetType() == ObjectType::ScrollBar && child->IsVisible();
        }));
    }

    TestBox parent;
    GuiPtr<TextAreaObject> area;
};

TEST_F(TextAreaTest, BarsComeWhereTheTextNeedsThem) {
    area->SetText("one\ntwo");
    EXPECT_EQ(Bars(), 0);
    area->SetText("1\n2\n3\n4\n5\n6\n7\n8\n9\n10\n11\n12");
    EXPECT_EQ(Bars(), 1);
    area->SetText("1\n2\n3\n4\n5\n6\n7\n8\n9\n10\n11\n12 a line that is a good deal wider than the sheet");
    EXPECT_EQ(Bars(), 2);
    area->Resize({10, 10, 600, 400});
    EXPECT_EQ(Bars(), 0);
}

TEST_F(TextAreaTest, TheScrollPositionRemainsAfterEditing) {
    area->SetText("1\n2\n3\n4\n5\n6\n7\n8\n9");
    Click(20, 20);
    parent.heard.clear();
    Play({Event::Key(EventKind::KeyDown, platform::key::PageDown), Event::Text(u'x')});
    EXPECT_LT(area->Field().ScrollY(), 0);
    EXPECT_NE(std::ranges::find(parent.heard, MSG_TEXTCHANGING), parent.heard.end());
    const double place = area->Field().ScrollY();
    Click(500, 300);
    EXPECT_FALSE(area->Field().IsEditing());
    EXPECT_EQ(area->Field().ScrollY(), place);
}

TEST_F(TextAreaTest, AShorterTextIsVisibleAfterPasting) {
    area->SetText("1\n2\n3\n4\n5\n6\n7\n8\n9 a line that is a good deal wider than the sheet");
    Click(20, 20);
    desktop.clipboardText = "one\ntwo";
    desktop.SetKeyDown(platform::key::Control, true);
    Play({Event::Key(EventKind::KeyDown, platform::key::End), Event::Text(u'a'), Event::Text(u'v')});
    desktop.SetKeyDown(platform::key::Control, false);
    EXPECT_EQ(area->Field().GetText(), "one\ntwo");
    EXPECT_EQ(area->Field().ScrollX(), 0);
    EXPECT_EQ(area->Field().ScrollY(), 0);
}

TEST_F(TextAreaTest, TheCaretStaysInsideOfTheFieldWhenTheTextIsScrolled) {
    area->SetText("1\n2\n3\n4\n5\n6\n7\n8\n9");
    Click(20, 20);
    const GObject& caret = **std::ranges::find(GObject::All(), ObjectType::Cursor, &GObject::GetType);
    TextObject& field = area->Field();
    EXPECT_TRUE(caret.IsVisible());
    for (int y = -2; y > -60; y -= 2) {
        field.ScrollToPos(COORD_UNSET, y);
        EXPECT_TRUE(!caret.IsVisible() || caret.GetY() >= field.ScreenY()) << y;
    }
    EXPECT_FALSE(caret.IsVisible());
    field.ScrollToPos(COORD_UNSET, 0);
    EXPECT_TRUE(caret.IsVisible());
}

} // namespace ambrel
