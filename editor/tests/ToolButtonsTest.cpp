#include "editor/menus/ToolButtonsBar.h"
#include "editor/scene/SceneActors.h"
#include "editor/scene/Selection.h"
#include "editor/scene/storyboard/Scenes.h"
#include "editor/tests/EditorTest.h"
#include "engine/gui/controls/SpinObject.h"
#include "engine/gui/controls/requesters/Notifications.h"
#include "engine/gui/controls/view/ViewObject.h"

namespace ambrel {
namespace {

/// Tests for the tool buttons, while a scene with two texts is being edited.
class ToolButtonsTest : public EditorTest {
protected:
    ToolButtonsTest() {
        Start();
        guiSettings.attended = false;
        editor().presentation->AddChapter("Morning");
        editor().presentation->AddChapter("Evening");
        editor().scenes->MakeChapterList();
        editor().scenes->EditChapter(editor().presentation->FindChapterByName("Morning"));
        editor().actors->AddActor(ActorTypeCode::Text, "Hello");
        editor().actors->AddActor(ActorTypeCode::Text, "World");
        Pass();
    }

    ToolButtonsBar& bar() { return *editor().toolButtonsBar; }
    WString ActorName() { return editor().selection->CurrentActor()->Name(); }

    void TypeInto(const GObject& list, const std::string& text) {
        Click({static_cast<int>(list.ScreenX() + 20), static_cast<int>(list.ScreenY() + 10)});
        std::vector<platform::Event> events;
        for (const char letter : text + '\r') events.push_back(platform::Event::Text(letter));
        desktop.Script(events);
        Pass(5);
    }
};

TEST_F(EditorTest, TheListOfScenesIsHiddenWithoutScenes) {
    Start();
    const GObject& list = editor().toolButtonsBar->SceneList();
    EXPECT_FALSE(list.IsVisible());
    EditNewScene("Scene");
    Pass();
    EXPECT_TRUE(list.IsVisible());
}

TEST_F(ToolButtonsTest, TypingANameSelectsThatActorOrRenamesTheCurrentOne) {
    const Actor& actor = *editor().selection->CurrentActor();
    Actor& other = *editor().currentChapter->Actors().front();
    ASSERT_NE(&actor, &other);
    for (const char* name : {"Greeting", "greeting"}) {
        TypeInto(bar().ActorList(), name);
        EXPECT_EQ(ActorName(), name);
    }
    TypeInto(bar().ActorList(), other.Name().Lowered().ToUtf8());
    EXPECT_EQ(editor().selection->CurrentActor(), &other);
    EXPECT_EQ(bar().ActorList().GetEditText(), other.Name());
    EXPECT_EQ(actor.Name(), "greeting");
}

TEST_F(ToolButtonsTest, TypingANameOpensThatSceneOrRenamesTheCurrentOne) {
    for (const char* name : {"Dawn", "dawn"}) {
        TypeInto(bar().SceneList(), name);
        EXPECT_EQ(editor().currentChapter->GetName(), name);
    }
    for (const char* name : {"evening", "Dawn"}) {
        TypeInto(bar().SceneList(), name);
        EXPECT_EQ(editor().currentChapter->GetName().Lowered(), WString(name).Lowered());
        EXPECT_EQ(bar().SceneList().GetEditText(), editor().currentChapter->GetName());
    }
    EXPECT_TRUE(editor().presentation->FindChapterByName("dawn"));
    EXPECT_TRUE(editor().presentation->FindChapterByName("Evening"));
}

TEST_F(ToolButtonsTest, ChoosingFromAListOpensTheSceneOrSelectsTheActor) {
    const auto& actors = editor().currentChapter->Actors();
    for (const int row : {0, 1}) {
        editor().selection->SelectAllActors();
        bar().OpenActorList();
        Pass();
        const ListViewObject& list = bar().ActorList().GetList();
        Click({static_cast<int>(list.ScreenX() + 20), static_cast<int>(list.ScreenY() + 10 + 18 * row)});
        EXPECT_EQ(editor().selection->CurrentActor(), actors[row]);
        EXPECT_EQ(editor().selection->editActors.size(), 1u) << "all other actors are deselected";
    }

    bar().OpenSceneList();
    Pass();
    const ListViewObject& scenes = bar().SceneList().GetList();
    Click({static_cast<int>(scenes.ScreenX() + 20), static_cast<int>(scenes.ScreenY() + 28)});
    EXPECT_EQ(editor().currentChapter->GetName(), "Evening");
}

TEST_F(ToolButtonsTest, ADoubleClickDeletesOnlyOneScene) {
    editor().presentation->AddChapter("Night");
    editor().scenes->EnterEditChapterView();
    Pass();
    const platform::Point button = MiddleOf(*bar().Button(ToolButtonsBar::Delete));
    Click(button);
    DoubleClick(button);
    EXPECT_EQ(editor().presentation->GetChapterCount(), 2);
    clock.Advance(std::chrono::milliseconds(300));
    DoubleClick(button);
    EXPECT_EQ(editor().presentation->GetChapterCount(), 1) << "the author has seen the first one disappear";
}

TEST_F(ToolButtonsTest, TheZoomFieldZoomsTheScene) {
    TypeInto(*bar().Button(ToolButtonsBar::Zoom), "250");
    EXPECT_EQ(editor().view->GetScale().x, 2.5);
    Click(*bar().Button(ToolButtonsBar::CenterView));
    const double whole = editor().view->GetScale().x;
    EXPECT_LT(whole, 1) << "the canvas is larger than the window";
    EXPECT_NEAR(static_cast<SpinObject*>(bar().Button(ToolButtonsBar::Zoom))->GetValue(), whole * 100, 0.01);
}

} // namespace
} // namespace ambrel
