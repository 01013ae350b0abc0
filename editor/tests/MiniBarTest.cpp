#include "editor/bars/MiniBar.h"

#include "editor/bars/PropertyBars.h"
#include "editor/scene/ActorValues.h"
#include "editor/scene/undo/UndoHistory.h"
#include "editor/shell/Desk.h"
#include "editor/tests/EditorTest.h"
#include "engine/gui/controls/ResizeObject.h"
#include "engine/gui/controls/view/ViewObject.h"
#include "engine/path/StepPath.h"

namespace ambrel {
namespace {

using platform::Event;
using platform::EventKind;
using platform::Point;

class MiniBarTest : public EditorTest {
protected:
    MiniBarTest() {
        Start();
        editor().prefs.useGrid = false;
        editor().prefs.scrollOnBounds = false;
        EditNewScene("Lake");
        vscreen.canvasWidth = 800;
        vscreen.canvasHeight = 600;
        editor().view->CenterView();
        actor = &AddButton({200, 200, 101, 51});
        object = actor->FirstObject();
        editor().selection->EditActor(actor);
        bar = editor().bars->mini.get();
        Pass();
    }

    GObject& Gadget(const char* toolTip) {
        return **std::ranges::find_if(bar->GetChildren(), [&](GObject* child) {
            return child->GetToolTip() && child->GetToolTip()->Find(WString(toolTip).View()) != WString::npos;
        });
    }
    void Choose(const char* menuTip, int command) {
        Click(Gadget(menuTip));
        ASSERT_NE(MenuObject::OpenMenu(), nullptr);
        Click(*MenuObject::OpenMenu()->GetItemButton(command));
    }
    Rect Place() const { return {object->GetX(), object->GetY(), object->GetWidth(), object->GetHeight()}; }
    /// Returns a point at the right of the bar where the mouse can drag it.
    Point Grip() const {
        const Vector3 at = bar->LocalToGlobal(180, 9);
        return {static_cast<int>(at.x), static_cast<int>(at.y)};
    }

    Actor* actor = nullptr;
    GObject* object = nullptr;
    MiniBar* bar = nullptr;
};

TEST_F(MiniBarTest, ResizingKeepsTheCentreInPlace) {
    Choose("Size Object", 12);
    EXPECT_EQ(Place(), Rect(225, 213, 50, 25));
    Choose("Size Object", 16);
    EXPECT_EQ(Place(), Rect(200, 213, 100, 25));
    EXPECT_EQ(actor->FirstPath()->GetSize(1).x, 100);
    editor().undo->Undo();
    EXPECT_EQ(actor->FirstPath()->GetSize(1).x, 50);

    Click(Gadget("able to be sized"));
    EXPECT_TRUE(actor->sizeLocked);
    const Rect locked = Place();
    Choose("Size Object", 15);
    EXPECT_EQ(Place(), locked);
    editor().undo->Undo();
    EXPECT_FALSE(actor->sizeLocked);
    EXPECT_EQ(Place(), locked);
}

TEST_F(MiniBarTest, ShowsThePresentSizeRounded) {
    const auto shows = [this](const char16_t* size) {
        return std::ranges::any_of(bar->GetChildren(), [size](const GObject* child) {
            return child->GetText().Find(size) != WString::npos;
        });
    };
    actor->FirstPath()->SetSizeRange(0, 3, {60, 59.999, COORD_UNSET});
    bar->ShowValues();
    EXPECT_TRUE(shows(u"(60,60)"));
    actor->FirstPath()->MovePathToPoint(1, {300.5, 200, COORD_UNSET});
    bar->ShowValues();
    EXPECT_TRUE(shows(u"(300,200,")) << "the fields of the page Size show 300, too";
    editor().desk->HideGUI();
    actor->FirstPath()->SetSizeRange(0, 3, {70, 50, COORD_UNSET});
    editor().desk->ReshowGUI();
    EXPECT_TRUE(shows(u"(70,50)")) << "changed while the bar was hidden";
}

TEST_F(MiniBarTest, IsWideEnoughForLongNumbers) {
    const double usual = bar->GetWidth();
    StepPath& path = *actor->FirstPath();
    path.SetSizeRange(0, path.GetLastPointIndex(), {3840, 2160, COORD_UNSET});
    path.MovePathToPoint(1, {-1920, -1080, COORD_UNSET});
    bar->ShowValues();
    for (const GObject* gadget : bar->GetChildren())
        EXPECT_LE(gadget->GetX() + gadget->GetWidth(), bar->GetWidth());
    path.SetSizeRange(0, path.GetLastPointIndex(), {40, 20, COORD_UNSET});
    path.MovePathToPoint(1, {100, 100, COORD_UNSET});
    bar->ShowValues();
    EXPECT_EQ(bar->GetWidth(), usual);
}

TEST_F(MiniBarTest, DoesNotCoverOtherActors) {
    const GObject& frame = *editor().selection->DragFrame(0);
    EXPECT_EQ(bar->GetY() + bar->GetHeight(), frame.GetY());
    AddButton({0, 0, 800, 600}); // covers the whole canvas, like a background
    const Actor& above = AddButton({200, 170, 100, 20});
    editor().selection->SetSelectBox();
    EXPECT_EQ(bar->GetY(), frame.GetY() + frame.GetHeight());
    Click(OnScreen(250, 180));
    EXPECT_EQ(editor().selection->CurrentActor(), &above);
}

TEST_F(MiniBarTest, LiesBesideTheActorWhileOtherBarsAreOpen) {
    editor().bars->OpenPage(Page::Actions);
    const GObject& frame = *editor().selection->DragFrame(0);
    for (int y = 0; y <= 550; y += 10) {
        editor().values->SetActorRect(0, {200, double(y), COORD_UNSET, COORD_UNSET});
        editor().selection->SetSelectBox();
        EXPECT_FALSE(bar->GetPlacement().Overlaps(frame.GetPlacement())) << y;
    }
}

TEST_F(MiniBarTest, IsHiddenByAClickOnTheEmptyCanvas) {
    Click(OnScreen(600, 500));
    EXPECT_FALSE(bar->IsVisible());
    EXPECT_EQ(editor().selection->CurrentActor(), actor);
    editor().selection->SetSelectBox();
    EXPECT_FALSE(bar->IsVisible());
    Click(OnScreen(250, 225));
    EXPECT_TRUE(bar->IsVisible());
}

TEST_F(MiniBarTest, CentresOnTheCanvas) {
    Choose("Align Object", 3);
    EXPECT_EQ(Place(), Rect(350, 275, 101, 51));
    EXPECT_EQ(actor->FirstPath()->GetPosition(1).x, 400);
}

TEST_F(MiniBarTest, AnActorStaysLockedAtFrontUntilAnotherIsSelected) {
    const double depth = object->GetZ();
    Click(Gadget("Lock Actor at Front"));
    EXPECT_GT(object->GetZ(), 1e6);
    EXPECT_TRUE(bar->KeepsActorInFront());
    Actor& other = AddButton({400, 300, 80, 40});
    const double otherDepth = other.FirstObject()->GetZ();
    editor().selection->EditActor(&other);
    EXPECT_FALSE(bar->KeepsActorInFront());
    EXPECT_EQ(object->GetZ(), depth);
    EXPECT_EQ(other.FirstObject()->GetZ(), otherDepth);
}

TEST_F(MiniBarTest, MovesTheActorsWithTheMouse) {
    editor().prefs.useGrid = true;
    editor().prefs.gridX = editor().prefs.gridY = 20;
    const Point from = Grip();
    desktop.Script({Event::Pointer(EventKind::PointerMove, from),
                    Event::Pointer(EventKind::PointerDown, from, PointerButton::Left)});
    Pass();
    // Small mouse movements add up, even if each is smaller than the distance of the grid.
    for (int i = 1; i <= 10; ++i) {
        desktop.Script(Event::Pointer(EventKind::PointerMove, {from.x + 4 * i, from.y + 3 * i}));
        Pass();
    }
    desktop.Script(Event::Pointer(EventKind::PointerUp, {from.x + 40, from.y + 30}, PointerButton::Left));
    Pass();
    EXPECT_EQ(Place().x, 240);
    EXPECT_NEAR(Place().y, 230, 10);
    EXPECT_EQ(bar->GetY() + bar->GetHeight(), editor().selection->DragFrame(0)->GetY());

    Click(Gadget("able to be moved"));
    const Rect locked = Place();
    Drag(Grip(), {from.x + 100, from.y + 100});
    EXPECT_EQ(Place(), locked);
}

TEST_F(MiniBarTest, DraggingContinuesAtTheEdgeOfTheScreen) {
    const Point from = Grip();
    desktop.Script({Event::Pointer(EventKind::PointerMove, from),
                    Event::Pointer(EventKind::PointerDown, from, PointerButton::Left),
                    Event::Pointer(EventKind::PointerMove, {20, from.y})});
    Pass();
    const double atEdge = Place().x;
    for (int i = 0; i < 10; ++i) {
        desktop.Script(Event::Pointer(EventKind::PointerMove, {desktop.PointerPosition().x - 15, from.y}));
        Pass();
    }
    EXPECT_EQ(desktop.PointerPosition().x, 20);
    EXPECT_EQ(Place().x, atEdge - 150);
    EXPECT_EQ(bar->GetX(), 0);
}

TEST_F(MiniBarTest, ScrollsWhileTheMouseIsAtAnEdge) {
    editor().prefs.scrollOnBounds = true;
    const double before = editor().view->GetOffset().x;
    const Point from = Grip(), edge{vscreen.GetScreenWidth() - 1, from.y};
    desktop.Script({Event::Pointer(EventKind::PointerMove, from),
                    Event::Pointer(EventKind::PointerDown, from, PointerButton::Left),
                    Event::Pointer(EventKind::PointerMove, edge)});
    Pass();
    EXPECT_EQ(editor().view->GetOffset().x, before);
    Pass(90); // waits for 90 passes of the main loop, i.e. 1.5 seconds
    const double scrolled = editor().view->GetOffset().x - before;
    EXPECT_GE(scrolled, 10 * editor().prefs.scrollSpeed);
    desktop.Script({Event::Pointer(EventKind::PointerMove, from),
                    Event::Pointer(EventKind::PointerUp, from, PointerButton::Left)});
    Pass(30);
    EXPECT_EQ(editor().view->GetOffset().x - before, scrolled);
    EXPECT_NEAR(Place().x, 200 + scrolled, 1);
}

} // namespace
} // namespace ambrel
