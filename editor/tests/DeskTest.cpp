#include "editor/shell/Desk.h"

#include "editor/bars/PosBar.h"
#include "editor/bars/PropertyBars.h"
#include "editor/menus/ObjectBar.h"
#include "editor/menus/TitleBar.h"
#include "editor/menus/ToolButtonsBar.h"
#include "editor/scene/PathViewObject.h"
#include "editor/shell/TextEditing.h"
#include "editor/tests/EditorTest.h"
#include "engine/gui/controls/ViewObject.h"

namespace ambrel {
namespace {

class DeskTest : public EditorTest {
protected:
    DeskTest() {
        Start();
        EditNewScene(u"Scene");
        editor().selection->EditActor(&AddButton({100, 100, 80, 40}));
    }
    Desk& desk() { return *editor().desk; }
    std::vector<const GObject*> Visible() {
        std::vector<const GObject*> visible;
        for (const GuiRef<>& bar : desk().barList)
            if (bar->IsVisible()) visible.push_back(bar.Get());
        return visible;
    }
};

TEST_F(DeskTest, BarsStepAsideAndComeBackAsTheyWere) {
    editor().bars->OpenPage(Page::Size);
    const auto before = Visible();
    EXPECT_THAT(before, testing::Contains(editor().bars->position.get()));
    desk().HideGUI(Desk::KeepPathView | Desk::KeepSizeBoxes);
    EXPECT_THAT(Visible(), testing::IsEmpty());
    EXPECT_TRUE(editor().pathView->IsVisible());
    desk().HideGUI(); // something plays meanwhile
    EXPECT_FALSE(editor().pathView->IsVisible());
    desk().ReshowGUI();
    EXPECT_EQ(Visible(), before);
    EXPECT_TRUE(editor().pathView->IsVisible());

    editor().bars->position->Hide();
    desk().ReshowGUI();
    EXPECT_FALSE(editor().bars->position->IsVisible()) << "it was closed since";
}

TEST_F(DeskTest, AnObjectStandsBelowTheBarsThatItWouldLieUnder) {
    for (const GuiRef<>& bar : desk().barList) bar->Hide();
    EXPECT_EQ(desk().SnapToVisibleObjects(300, 100, 0, 20), 0);
    editor().titleBar->Show();
    const double bottom = editor().titleBar->GetY() + editor().titleBar->GetHeight();
    EXPECT_EQ(desk().SnapToVisibleObjects(300, 100, 0, 20), bottom);

    // The insertion bar stands at the left only.
    GObject& bar = *editor().objectBar;
    bar.Show();
    editor().titleBar->Hide();
    EXPECT_EQ(desk().SnapToVisibleObjects(bar.GetWidth() + 10, 100, 0, 20), 0);
    EXPECT_EQ(desk().SnapToVisibleObjects(bar.GetWidth(), 100, 0, 60), bar.GetY() + bar.GetHeight());
}

TEST_F(DeskTest, TheListOfActorsFollowsTheScene) {
    desk().MakeActorListview();
    ListViewObject& list = editor().toolButtonsBar->ActorList().GetList();
    EXPECT_EQ(list.GetRowCount(), 1);
    EXPECT_TRUE(editor().titleBar->CanChoose(MenuCommand::ShowActorProperties));
    EditNewScene(u"Empty");
    desk().MakeActorListview();
    EXPECT_EQ(list.GetRowCount(), 0);
    EXPECT_FALSE(editor().titleBar->CanChoose(MenuCommand::ShowActorProperties));
}

TEST(TextNameTest, ANameIsTheFirstWords) {
    EXPECT_EQ(NameFromText(u"  Hello world"), u"Hello");
    EXPECT_EQ(NameFromText(u"a b c d e f"), u"abcde");
    EXPECT_EQ(NameFromText(u"On\nthe lake"), u"Onthe");
    EXPECT_EQ(NameFromText(u" \n"), u"Text");
}

} // namespace
} // namespace ambrel
