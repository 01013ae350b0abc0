#include "editor/scene/Selection.h"
#include "editor/scene/ActorValues.h"
#include "editor/scene/SceneActors.h"
#include "editor/scene/paths/PathViewObject.h"
#include "editor/shell/Desk.h"
#include "editor/tests/EditorTest.h"
#include "engine/actors/TextActor.h"
#include "engine/gui/base/looks/FX.h"
#include "engine/gui/controls/ResizeObject.h"
#include "engine/gui/controls/view/ViewObject.h"
#include "engine/path/VisionStep.h"

namespace ambrel {
namespace {

using testing::ElementsAre;

class SelectionTest : public EditorTest {
protected:
    SelectionTest() {
        Start();
        scene = &EditNewScene(u"Scene");
        first = &AddButton({100, 100, 80, 40});
        second = &AddButton({300, 100, 80, 40});
        third = &AddButton({500, 300, 80, 40});
    }
    Selection& selection() { return *editor().selection; }
    std::vector<Actor*> Selected() {
        std::vector<Actor*> actors;
        for (const EditActorInfo& record : selection().editActors) actors.push_back(record.actor);
        return actors;
    }
    void ClickActor(Actor& actor, bool toggle = false) {
        selection().ActorObjectClicked(actor.FirstObject(), toggle);
    }

    VisionChapter* scene;
    Actor* first;
    Actor* second;
    Actor* third;
};

TEST_F(SelectionTest, AClickSelectsOneActorAndATogglingClickAddsOrRemovesOne) {
    ClickActor(*first);
    EXPECT_THAT(Selected(), ElementsAre(first));
    ClickActor(*second, true);
    ClickActor(*third, true);
    EXPECT_THAT(Selected(), ElementsAre(first, second, third));
    EXPECT_EQ(selection().CurrentActor(), third);

    ClickActor(*first, true);
    EXPECT_THAT(Selected(), ElementsAre(second, third));
    EXPECT_EQ(selection().CurrentActor(), third) << "a different actor was deselected";
    selection().EditActor(second);
    EXPECT_THAT(Selected(), ElementsAre(second, third));
    selection().EditActor(first);
    EXPECT_THAT(Selected(), ElementsAre(first)) << "an actor that was not selected replaces the selection";
    ClickActor(*second);
    ClickActor(*third, true);
    ClickActor(*third, true);
    EXPECT_EQ(selection().CurrentActor(), second);
    ClickActor(*second, true);
    EXPECT_THAT(Selected(), ElementsAre(second)) << "the last selected actor stays selected";
    ClickActor(*first);
    EXPECT_THAT(Selected(), ElementsAre(first));
}

TEST_F(SelectionTest, CommandsKeepTheCurrentActor) {
    selection().EditActor(second);
    selection().EditActorPathClicked(1, 0);
    selection().SelectAllActors();
    EXPECT_THAT(Selected(), ElementsAre(first, second, third));
    EXPECT_EQ(selection().CurrentActor(), second);
    EXPECT_EQ(editor().pathView->GetSelectedPoint(), 1)
        << "only control points of the current actor are shown";
    selection().SelectNoActors();
    EXPECT_THAT(Selected(), ElementsAre(second));

    selection().EditNextActor();
    selection().EditNextActor();
    EXPECT_THAT(Selected(), ElementsAre(first)) << "the first actor follows the last one";
    selection().EditPreviousActor();
    EXPECT_THAT(Selected(), ElementsAre(third));
}

TEST_F(SelectionTest, ASelectionRectangleSelectsActorsThatItTouches) {
    selection().EditActor(third);
    selection().SelectActorsFromCord({170, 120, 140, 10});
    EXPECT_THAT(Selected(), ElementsAre(first, second));
    EXPECT_EQ(selection().CurrentActor(), first);
    selection().SelectActorsFromCord({180, 120, 120, 10});
    EXPECT_THAT(Selected(), ElementsAre(first)) << "actors that only meet the edge are not selected; if "
                                                   "there is no other, the first actor is selected";
    editor().actors->AddActor(ActorTypeCode::LastScene, {});
    selection().SelectActorsFromCord({0, 0, 800, 600});
    EXPECT_THAT(Selected(), ElementsAre(first, second, third))
        << "an actor that shows the last scene is invisible";
}

TEST_F(SelectionTest, FramesStandAroundTheSelectedActorsAtAnyZoom) {
    editor().view->SetScale({2, 2, 1});
    editor().view->SetOffset({10, 20, 0});
    second->sizeLocked = true;
    selection().SelectAllActors();
    const Rect& frame = selection().DragFrame(1)->GetPlacement();
    EXPECT_EQ(Rect(frame.x, frame.y, frame.width, frame.height),
              Rect(300 * 2 - 10 - 6, 100 * 2 - 20 - 6, 2 * 80 + 13, 2 * 40 + 13));
    EXPECT_TRUE(selection().DragFrame(2)->IsVisible());
    selection().SelectNoActors();
    EXPECT_EQ(selection().DragFrame(1), nullptr);
}

TEST_F(SelectionTest, SelectingAnActorScrollsItOutFromUnderTheBars) {
    editor().prefs.scrollOnBounds = true;
    editor().view->SetOffset({0, 150, 0});
    selection().EditActor(second);
    const int bars = editor().view->GetTopMargin();
    ASSERT_GT(bars, 0);
    EXPECT_EQ(selection().DragFrame(0)->GetY(), bars);

    editor().view->SetShowScrollers(true);
    editor().view->SetOffset({0, -600, 0});
    selection().EditActor(third);
    const ResizeObject& frame = *selection().DragFrame(0);
    EXPECT_LE(frame.GetPlacement().Bottom(), editor().view->GetUncoveredArea().Bottom() + 1);

    editor().desk->ScrollScene(-1000, 0);
    editor().scenes->EnterEditChapterView();
    editor().scenes->EditChapter(scene);
    EXPECT_EQ(editor().view->GetOffset().x, -1000) << "opening a scene does not scroll it";
}

TEST_F(SelectionTest, SelectingDoesNotChangeThePresentation) {
    editor().SetPresentationModified(false);
    const StepPath before = *first->FirstPath();
    ClickActor(*first);
    selection().EditActorPathClicked(1, 0);
    EXPECT_FALSE(editor().IsModified());
    for (int point = 0; point < before.PointCount(); ++point) {
        EXPECT_EQ(first->FirstPath()->GetPosition(point), before.GetPosition(point));
        EXPECT_EQ(first->FirstPath()->GetPointEvent(point)->keyed, before.GetPointEvent(point)->keyed);
    }
}

TEST_F(SelectionTest, ATextThatFadesInIsVisibleWhileTyping) {
    auto& actor = static_cast<TextActor&>(*editor().actors->AddActor(ActorTypeCode::Text, "Text Actor"));
    actor.GetTextObject()->ExitEditFocus(true);
    selection().EditActorPathClicked(1, selection().currentIndex);
    editor().values->EditActorSetAlpha(1, false);
    const auto alpha = [&actor] { return actor.FirstObject()->FindFX(STATE_NORMAL)->GetAlpha(); };
    const int faded = alpha();
    EXPECT_NE(faded, 0);
    actor.GetTextObject()->EnterEditFocus();
    EXPECT_EQ(alpha(), 0);
    actor.GetTextObject()->ExitEditFocus(true);
    EXPECT_EQ(alpha(), faded);
}

TEST_F(SelectionTest, OtherActorsAreHiddenOnlyUntilTheSelectionChanges) {
    const auto isSeen = [](const Actor* actor) { return actor->FirstObject()->IsVisible(); };
    const auto hideOthers = [&] {
        selection().ToggleShowOnlySelectedActors();
        return !isSeen(third);
    };
    VisionChapter& next = EditNewScene(u"Next");
    AddButton({100, 100, 80, 40});
    for (const int change : {0, 1, 2}) {
        SCOPED_TRACE(change);
        editor().scenes->EditChapter(scene);
        selection().EditActor(first);
        ClickActor(*second, true);
        ASSERT_TRUE(hideOthers());
        ClickActor(*first);
        EXPECT_FALSE(isSeen(third)) << "selecting one of the selected actors does not show the others";
        if (change == 0) selection().EditActor(third);
        if (change == 1) selection().EditNextActor(), selection().EditNextActor();
        if (change == 2) editor().scenes->EditChapter(&next), editor().scenes->EditChapter(scene);
        EXPECT_FALSE(selection().showOnlySelected);
        EXPECT_TRUE(isSeen(first) && isSeen(second) && isSeen(third));
    }
}

TEST_F(SelectionTest, AnActorThatLeavesTheSceneIsDeselected) {
    selection().SelectAllActors();
    selection().EditActor(third);
    selection().RemoveFromSelection(*third);
    scene->DetachActor(third).reset();
    EXPECT_THAT(Selected(), ElementsAre(first, second));
    EXPECT_EQ(selection().CurrentActor(), second);
    selection().EditActor(first);
    scene->DetachActor(second).reset(); // without calling RemoveFromSelection() before
    selection().ResetEditActors();
    EXPECT_THAT(Selected(), ElementsAre(nullptr));
}

} // namespace
} // namespace ambrel
