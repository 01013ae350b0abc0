#include "engine/gui/base/tests/GuiTest.h"
#include "engine/gui/controls/TabCtrlObject.h"

using namespace ambrel;

namespace {

class TabCtrlTest : public GuiTest {
protected:
    GuiPtr<TabCtrlObject> MakeTabs(int count, int width, int height) {
        auto tabs = NewObject<TabCtrlObject>(
            screen, {tag::X(10), tag::Y(10), tag::Width(width), tag::Height(height)});
        for (int i = 0; i < count; ++i) tabs->AddTab(i, "tab");
        return tabs;
    }
    static std::vector<Rect> Titles(const TabCtrlObject& tabs) {
        std::vector<GObject*> titles = tabs.GetChildren();
        std::ranges::sort(titles, {},
                          [](const GObject* title) { return std::pair(title->GetY(), title->GetX()); });
        std::vector<Rect> areas;
        for (const GObject* title : titles)
            areas.push_back({title->GetX(), title->GetY(), title->GetWidth(), title->GetHeight()});
        return areas;
    }
};

TEST_F(TabCtrlTest, TitlesShareTheWidth) {
    const auto row = MakeTabs(5, 352, 24);
    EXPECT_EQ(Titles(*row)[0], Rect(1, 0, 72, 22));
    EXPECT_EQ(Titles(*row)[4], Rect(281, 1, 70, 20));

    // If there is enough height, narrow titles are arranged in two rows. The row of the current tab is below.
    const auto rows = MakeTabs(4, 200, 44);
    EXPECT_EQ(Titles(*rows)[1], Rect(100, 1, 99, 21));
    EXPECT_EQ(Titles(*rows)[2], Rect(1, 21, 101, 23));
}

TEST_F(TabCtrlTest, AClickShowsTheObjectsOfThePage) {
    const auto tabs = MakeTabs(3, 300, 24);
    TestBox boxes[3];
    for (int i = 0; i < 3; ++i) {
        boxes[i].Create(screen, {tag::Y(100), tag::Width(10), tag::Height(10)});
        EXPECT_TRUE(tabs->AddTabControl(i, &boxes[i]));
    }
    boxes[2].Disable();
    EXPECT_TRUE(boxes[0].IsVisible());
    Play({Event::Pointer(EventKind::PointerMove, {260, 20})});
    Click(260, 20);
    EXPECT_EQ(tabs->GetCurrentTab(), 2);
    EXPECT_FALSE(boxes[0].IsVisible());
    EXPECT_TRUE(boxes[2].IsVisible());
    EXPECT_EQ(boxes[2].GetState(), STATE_DISABLED);
    EXPECT_FALSE(tabs->SelectTab(7));
    EXPECT_FALSE(tabs->AddTabControl(7, &boxes[0]));
}

} // namespace
