/*
 * Opens the window that edits a named property set and checks that only Ok writes the changes back
 * and tells the target. The registry is global, so the fixture fills it before a test and clears
 * it afterwards.
 */
#include "engine/gui/base/tests/GuiTest.h"
#include "engine/gui/controls/PropertyObject.h"

using namespace ambrel;

namespace {

class PropertyTest : public GuiTest {
protected:
    PropertyTest() {
        PropertySet& set = PropertyRegistry()[u"Features"];
        // The test clicks at fixed heights, 47 for "grid" and 82 for "snap", so adding or
        // reordering rows here moves its targets.
        set.AddProperty(u"grid", u"Show grid", u"", PROPERTY_SWITCH, u"true");
        set.AddProperty(u"", u"", u"", PROPERTY_DIVIDER, u"");
        set.AddProperty(u"name", u"Name", u"", 3, u"text");
        set.AddProperty(u"snap", u"Snap", u"", PROPERTY_SWITCH, u"false");
        target.Create(screen, {tag::Width(10), tag::Height(10)});
    }
    ~PropertyTest() override { PropertyRegistry().clear(); }

    WString Value(const WString& key) { return PropertyRegistry()[u"Features"].GetValue(key); }
    void ClickAt(int x, int y) {
        Play({Event::Pointer(EventKind::PointerMove, {x, y})});
        Click(x, y);
        Settle();
    }
    TestBox target;
};

TEST_F(PropertyTest, OnlyOkChangesTheSet) {
    EXPECT_FALSE(OpenPropertyWindow(u"Nothing", &target));
    // Positions of Cancel and Ok.
    for (const int button : {150, 30}) {
        ASSERT_TRUE(OpenPropertyWindow(u"Features", &target));
        EXPECT_FALSE(OpenPropertyWindow(u"Features", &target));
        // The window just opened is the last child of the screen.
        const GObject& window = *screen->GetChildren().back();
        const int x = static_cast<int>(window.GetX()), y = static_cast<int>(window.GetY());
        EXPECT_NEAR(x + window.GetWidth() / 2, screen->GetWidth() / 2, 1);
        EXPECT_NEAR(y + window.GetHeight() / 2, screen->GetHeight() / 2, 1);
        ClickAt(x + 20, y + 47);
        ClickAt(x + 20, y + 82);
        const bool accepts = button == 30;
        ClickAt(x + button, y + 108);
        EXPECT_EQ(Value(u"grid"), accepts ? u"false" : u"true");
        EXPECT_EQ(Value(u"snap"), accepts ? u"true" : u"false");
        EXPECT_EQ(Value(u"name"), u"text");
        // The list is not cleared between the passes, so a message sent by Cancel would also spoil
        // the count after Ok.
        EXPECT_EQ(std::ranges::count(target.heard, MSG_REQUEST_COMPLETE), accepts);
    }
}

} // namespace
