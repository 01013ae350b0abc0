#include "editor/scene/UndoHistory.h"
#include "editor/tests/EditorTest.h"
#include "engine/gui/controls/ResizeObject.h"

namespace ambrel {
namespace {

class ActorMouseTest : public EditorTest {
protected:
    ActorMouseTest() {
        Start();
        editor().prefs.useGrid = false;
        EditNewScene(u"Scene");
        editor().view->SetOffset({0, -100, 0});
        first = &AddButton({100, 100, 80, 40});
        second = &AddButton({300, 100, 80, 40});
        editor().selection->EditActor(first);
        Pass(); // the bars have their height
        editor().undo->FreeUndoList();
        editor().SetPresentationModified(false);
    }
    static Rect PlaceOf(const Actor& actor) {
        const Rect& place = actor.FirstObject()->GetPlacement();
        return {place.x, place.y, place.width, place.height};
    }

    Actor* first;
    Actor* second;
};

TEST_F(ActorMouseTest, AnActorFollowsTheMouse) {
    Drag(OnScreen(320, 120), OnScreen(350, 135));
    EXPECT_EQ(PlaceOf(*second), Rect(330, 115, 80, 40));
    EXPECT_EQ(second->FirstPath()->GetPosition(1),
              (Vector3{370, 135, second->FirstPath()->GetPosition(1).z}));
    EXPECT_EQ(editor().selection->CurrentActor(), second);
    EXPECT_FALSE(editor().selection->IsDragging());
    editor().undo->Undo();
    EXPECT_EQ(PlaceOf(*second), Rect(300, 100, 80, 40));
}

TEST_F(ActorMouseTest, AnActorThatWasJustClickedFollowsAtOnce) {
    using platform::Event;
    using platform::EventKind;
    const platform::Point from = OnScreen(320, 120), to = OnScreen(370, 120);
    Click(from);
    desktop.Script({Event::Pointer(EventKind::DoubleClick, from, PointerButton::Left),
                    Event::Pointer(EventKind::PointerMove, to)});
    Pass();
    desktop.Script({Event::Pointer(EventKind::PointerUp, to, PointerButton::Left)});
    Pass();
    EXPECT_EQ(PlaceOf(*second), Rect(350, 100, 80, 40));
}

TEST_F(ActorMouseTest, AClickChangesNothing) {
    editor().prefs.useGrid = true;
    AddButton({502, 103, 80, 40}); // not on the grid
    editor().SetPresentationModified(false);
    Drag(OnScreen(520, 120), OnScreen(525, 115));
    EXPECT_EQ(editor().selection->Current().Object()->GetX(), 502);
    EXPECT_FALSE(editor().IsModified());
    EXPECT_FALSE(editor().undo->CanUndo());
    Drag(OnScreen(520, 120), OnScreen(526, 120));
    EXPECT_EQ(editor().selection->Current().Object()->GetX(), 510);
}

TEST_F(ActorMouseTest, LocksAndModifiersKeepAnActorWhereItIs) {
    desktop.SetKeyDown(platform::key::Shift, true);
    Drag(OnScreen(320, 120), OnScreen(380, 120));
    desktop.SetKeyDown(platform::key::Shift, false);
    EXPECT_EQ(PlaceOf(*second), Rect(300, 100, 80, 40));
    second->positionLocked = true;
    Drag(OnScreen(320, 120), OnScreen(380, 120));
    EXPECT_EQ(PlaceOf(*second), Rect(300, 100, 80, 40));
    // It can still be sized.
    Drag(OnScreen(300 - 3, 120), OnScreen(290 - 3, 120));
    EXPECT_EQ(PlaceOf(*second), Rect(290, 100, 90, 40));
    second->sizeLocked = true;
    editor().selection->SetSelectBox();
    Drag(OnScreen(290 - 3, 100 - 3), OnScreen(250, 80));
    EXPECT_EQ(PlaceOf(*second), Rect(290, 100, 90, 40));
}

TEST_F(ActorMouseTest, ASelectedActorTakesTheOthersAlongAndAClickChoosesIt) {
    editor().selection->SelectAllActors();
    Drag(OnScreen(320, 120), OnScreen(350, 135));
    EXPECT_EQ(PlaceOf(*first), Rect(130, 115, 80, 40));
    EXPECT_EQ(PlaceOf(*second), Rect(330, 115, 80, 40));
    EXPECT_EQ(editor().selection->editActors.size(), 2);
    Click(OnScreen(350, 135));
    EXPECT_EQ(editor().selection->editActors.size(), 1);
    EXPECT_EQ(editor().selection->CurrentActor(), second);
}

TEST_F(ActorMouseTest, TheFrameMovesAndSizesAllSelectedActors) {
    editor().selection->SelectAllActors();
    const double margin = 3;
    Drag(OnScreen(180 + margin, 140 + margin), OnScreen(200 + margin, 150 + margin));
    EXPECT_EQ(PlaceOf(*first), Rect(100, 100, 100, 50));
    EXPECT_EQ(PlaceOf(*second), Rect(300, 100, 100, 50));
    // Between two handles the frame moves.
    Drag(OnScreen(125, 100 - margin), OnScreen(135, 120 - margin));
    EXPECT_EQ(PlaceOf(*first), Rect(110, 120, 100, 50));
    EXPECT_EQ(PlaceOf(*second), Rect(310, 120, 100, 50));
    editor().undo->Undo();
    editor().undo->Undo();
    EXPECT_EQ(PlaceOf(*second), Rect(300, 100, 80, 40));
}

TEST_F(ActorMouseTest, SizesStayExactAtAnyZoom) {
    editor().view->SetScale({0.7, 0.7, 1});
    editor().selection->SetSelectBox();
    const Vector3 border = editor().selection->DragFrame(0)->LocalToGlobal(15, 2);
    const int x = static_cast<int>(border.x), y = static_cast<int>(border.y);
    Drag({x, y}, {x + 70, y});
    EXPECT_NEAR(PlaceOf(*first).x, 200, 1);
    EXPECT_EQ(PlaceOf(*first).width, 80);
    EXPECT_EQ(PlaceOf(*first).height, 40);
    EXPECT_EQ(PlaceOf(*first).y, 100);
}

TEST_F(ActorMouseTest, MiddleButtonAndWheelEditThePath) {
    StepPath& path = *first->FirstPath();
    const int before = path.PointCount();
    Click(OnScreen(500, 300), PointerButton::Middle);
    ASSERT_EQ(path.PointCount(), before + 1);
    EXPECT_EQ(path.GetPosition(editor().selection->Current().GetEditPointIndex()).x, 500);

    editor().selection->EditActorPathClicked(1, 0);
    platform::Event wheel = platform::Event::Pointer(platform::EventKind::Wheel, OnScreen(500, 300));
    wheel.wheel = 120;
    desktop.Script(wheel);
    Pass();
    EXPECT_EQ(editor().selection->Current().GetEditPointIndex(), 2);
}

} // namespace
} // namespace ambrel
