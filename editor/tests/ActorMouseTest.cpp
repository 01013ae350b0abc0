#include "editor/bars/MiniBar.h"
#include "editor/bars/PropertyBars.h"
#include "editor/scene/ActorValues.h"
#include "editor/scene/undo/UndoHistory.h"
#include "editor/tests/EditorTest.h"
#include "engine/actors/ButtonActor.h"
#include "engine/actors/TextActor.h"
#include "engine/gui/controls/ResizeObject.h"
#include "engine/host/Format.h"
#include "tests/support/ModelFiles.h"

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
        Pass(); // bars get their height in this pass
        editor().undo->FreeUndoList();
        editor().SetPresentationModified(false);
    }
    static Rect ActorRect(const Actor& actor) {
        const Rect& place = actor.FirstObject()->GetPlacement();
        return {place.x, place.y, place.width, place.height};
    }

    Actor* first;
    Actor* second;
};

TEST_F(ActorMouseTest, AnActorFollowsTheMouse) {
    Drag(OnScreen(320, 120), OnScreen(350, 135));
    EXPECT_EQ(ActorRect(*second), Rect(330, 115, 80, 40));
    EXPECT_EQ(second->FirstPath()->GetPosition(1),
              (Vector3{370, 135, second->FirstPath()->GetPosition(1).z}));
    EXPECT_EQ(editor().selection->CurrentActor(), second);
    EXPECT_TRUE(ExclusiveObjects.empty());
    editor().undo->Undo();
    EXPECT_EQ(ActorRect(*second), Rect(300, 100, 80, 40));
}

TEST_F(ActorMouseTest, AnActorCanBeDraggedRightAfterAClick) {
    using platform::Event;
    using platform::EventKind;
    const platform::Point from = OnScreen(320, 120), to = OnScreen(370, 120);
    Click(from);
    desktop.Script({Event::Pointer(EventKind::DoubleClick, from, PointerButton::Left),
                    Event::Pointer(EventKind::PointerMove, to)});
    Pass();
    desktop.Script({Event::Pointer(EventKind::PointerUp, to, PointerButton::Left)});
    Pass();
    EXPECT_EQ(ActorRect(*second), Rect(350, 100, 80, 40));
}

TEST_F(ActorMouseTest, ADoubleClickOnAButtonEditsItsCaption) {
    Click(OnScreen(320, 120));
    DoubleClick(OnScreen(320, 120));
    EXPECT_TRUE(editor().bars->IsPageOpen(Page::States));
    for (const char16_t character : std::u16string_view(u"Wishes\r")) TypeCharacter(character);
    EXPECT_EQ(static_cast<const ButtonActor*>(second)->GetStateAppearance(STATE_NORMAL).text, u"Wishes");
    EXPECT_EQ(ActorRect(*second), Rect(300, 100, 80, 40));
    editor().undo->Undo();
    EXPECT_EQ(static_cast<const ButtonActor*>(second)->GetStateAppearance(STATE_NORMAL).text, u"Button");
    EXPECT_FALSE(editor().undo->CanUndo());
}

/// Several actors often end their path at the same place beside the canvas, where they are invisible.
TEST_F(ActorMouseTest, OutsideTheCanvasTheMouseMeansTheSelectedActor) {
    editor().view->SetOffset({-150, -100, 0});
    for (Actor* actor : {first, second}) {
        actor->FirstPath()->MovePathToPoint(1, {-60, 200, COORD_UNSET});
        actor->ShowAtPathPoint(1);
    }
    editor().selection->EditActor(first);
    Pass();
    Click(OnScreen(-60, 200));
    DoubleClick(OnScreen(-60, 200));
    for (const char16_t character : std::u16string_view(u"Wishes\r")) TypeCharacter(character);
    EXPECT_EQ(static_cast<const ButtonActor*>(first)->GetStateAppearance(STATE_NORMAL).text, u"Wishes");

    Answer(platform::key::Escape); // closes the context menu
    Click(OnScreen(-60, 200), PointerButton::Right);
    EXPECT_EQ(editor().selection->CurrentActor(), first);

    Drag(OnScreen(-60, 200), OnScreen(60, 200));
    EXPECT_EQ(ActorRect(*first), Rect(20, 180, 80, 40));
    EXPECT_EQ(ActorRect(*second), Rect(-100, 180, 80, 40));
    Drag(OnScreen(-60, 200), OnScreen(60, 200));
    EXPECT_EQ(ActorRect(*second), Rect(20, 180, 80, 40)) << "the mouse was outside the selected actor";
    editor().selection->EditActor(first);
    Click(OnScreen(60, 200));
    EXPECT_EQ(editor().selection->CurrentActor(), second) << "on the canvas, the visible actor is meant";
}

TEST_F(ActorMouseTest, AClickChangesNothing) {
    editor().prefs.useGrid = true;
    AddButton({502, 103, 80, 40}); // this position is not on the grid
    editor().SetPresentationModified(false);
    Drag(OnScreen(520, 120), OnScreen(525, 115));
    EXPECT_EQ(editor().selection->Current().Object()->GetX(), 502);
    EXPECT_FALSE(editor().IsModified());
    EXPECT_FALSE(editor().undo->CanUndo());
    const GObject& frame = *editor().selection->DragFrame(editor().selection->currentIndex);
    const platform::Point corner{static_cast<int>(frame.ScreenX()) + 2,
                                 static_cast<int>(frame.ScreenY()) + 2};
    Drag(corner, {corner.x + 5, corner.y - 5});
    EXPECT_FALSE(editor().undo->CanUndo()) << "a small movement must not resize the actor";
    Drag(OnScreen(520, 120), OnScreen(526, 120));
    EXPECT_EQ(editor().selection->Current().Object()->GetX(), 510);
}

TEST_F(ActorMouseTest, LocksAndShiftPreventDragging) {
    desktop.SetKeyDown(platform::key::Shift, true);
    Drag(OnScreen(320, 120), OnScreen(380, 120));
    desktop.SetKeyDown(platform::key::Shift, false);
    EXPECT_EQ(ActorRect(*second), Rect(300, 100, 80, 40));
    second->positionLocked = true;
    Drag(OnScreen(320, 120), OnScreen(380, 120));
    EXPECT_EQ(ActorRect(*second), Rect(300, 100, 80, 40));
    // An actor with a locked position can still be resized.
    editor().selection->EditActor(second);
    Drag(OnScreen(300 - 3, 120), OnScreen(290 - 3, 120));
    EXPECT_EQ(ActorRect(*second), Rect(290, 100, 90, 40));
    second->sizeLocked = true;
    editor().selection->SetSelectBox();
    Drag(OnScreen(290 - 3, 100 - 3), OnScreen(250, 80));
    EXPECT_EQ(ActorRect(*second), Rect(290, 100, 90, 40));
}

TEST_F(ActorMouseTest, DraggingMovesAllSelectedActorsAndAClickSelectsOne) {
    editor().selection->SelectAllActors();
    Drag(OnScreen(320, 120), OnScreen(350, 135));
    EXPECT_EQ(ActorRect(*first), Rect(130, 115, 80, 40));
    EXPECT_EQ(ActorRect(*second), Rect(330, 115, 80, 40));
    EXPECT_EQ(editor().selection->editActors.size(), 2);
    Click(OnScreen(350, 135));
    EXPECT_EQ(editor().selection->editActors.size(), 1);
    EXPECT_EQ(editor().selection->CurrentActor(), second);
}

TEST_F(ActorMouseTest, TheFrameMovesAndSizesAllSelectedActors) {
    editor().selection->SelectAllActors();
    const double margin = 3;
    Drag(OnScreen(180 + margin, 140 + margin), OnScreen(200 + margin, 150 + margin));
    EXPECT_EQ(ActorRect(*first), Rect(100, 100, 100, 50));
    EXPECT_EQ(ActorRect(*second), Rect(300, 100, 100, 50));
    // Dragging the frame between two of its handles moves the actors.
    Drag(OnScreen(125, 100 - margin), OnScreen(135, 120 - margin));
    EXPECT_EQ(ActorRect(*first), Rect(110, 120, 100, 50));
    EXPECT_EQ(ActorRect(*second), Rect(310, 120, 100, 50));
    editor().undo->Undo();
    editor().undo->Undo();
    EXPECT_EQ(ActorRect(*second), Rect(300, 100, 80, 40));
}

TEST_F(ActorMouseTest, LockedActorsStayWhileOthersChange) {
    Actor& locked = AddButton({500, 100, 80, 40});
    locked.positionLocked = locked.sizeLocked = true;
    second->sizeLocked = true;
    editor().selection->SelectAllActors();
    Drag(OnScreen(100 - 3, 100 - 3), OnScreen(80 - 3, 90 - 3));
    EXPECT_EQ(ActorRect(*first), Rect(80, 90, 100, 50));
    EXPECT_EQ(ActorRect(*second), Rect(300, 100, 80, 40))
        << "an actor with a locked size is not moved either";
    Drag(OnScreen(120, 110), OnScreen(140, 130));
    EXPECT_EQ(ActorRect(*first), Rect(100, 110, 100, 50));
    EXPECT_EQ(ActorRect(*second), Rect(320, 120, 80, 40));
    EXPECT_EQ(ActorRect(locked), Rect(500, 100, 80, 40));
}

TEST_F(ActorMouseTest, OnlyTheDraggedActorSnapsToTheGrid) {
    editor().prefs.useGrid = true;
    editor().prefs.gridX = editor().prefs.gridY = 20;
    Actor& third = AddButton({507, 111, 80, 40});
    editor().selection->SelectAllActors();
    Drag(OnScreen(310, 110), OnScreen(337, 110));
    EXPECT_EQ(ActorRect(*second), Rect(320, 100, 80, 40));
    EXPECT_EQ(ActorRect(third), Rect(527, 111, 80, 40));
}

TEST_F(ActorMouseTest, EscapeCancelsADragAndOtherButtonsDoNothing) {
    using platform::Event;
    using platform::EventKind;
    StepPath& path = *first->FirstPath();
    path.SetPosition(2, {400, 300, COORD_UNSET});
    editor().selection->EditActorPathClicked(1, 0);
    Pass(10); // the scene moves below the bars
    // Drag the actor, its frame, the mini bar, and a control point of the path.
    const Vector3 bar = editor().bars->mini->LocalToGlobal(180, 9);
    for (const platform::Point from : {OnScreen(110, 110), OnScreen(183, 143),
                                       platform::Point{int(bar.x), int(bar.y)}, OnScreen(140, 120)}) {
        const StepPath before = path;
        const platform::Point to{from.x + 50, from.y + 30};
        desktop.Script({Event::Pointer(EventKind::PointerMove, from),
                        Event::Pointer(EventKind::PointerDown, from, PointerButton::Left),
                        Event::Pointer(EventKind::PointerMove, to)});
        Pass();
        const Rect dragged = ActorRect(*first);
        EXPECT_FALSE(dragged == Rect(100, 100, 80, 40));
        for (const PointerButton button : {PointerButton::Right, PointerButton::Middle}) {
            desktop.Script({Event::Pointer(EventKind::PointerDown, to, button),
                            Event::Pointer(EventKind::PointerUp, to, button)});
            Pass();
        }
        EXPECT_EQ(ActorRect(*first), dragged);
        EXPECT_EQ(MenuObject::OpenMenu(), nullptr);
        TypeCharacter(platform::key::Escape);
        TypeCharacter(platform::key::Escape); // simulates a held key, which repeats
        desktop.Script(Event::Pointer(EventKind::PointerMove, {to.x + 5, to.y}));
        Pass();
        EXPECT_EQ(ActorRect(*first), Rect(100, 100, 80, 40));
        desktop.Script(Event::Pointer(EventKind::PointerUp, to, PointerButton::Left));
        Pass();
        EXPECT_EQ(ActorRect(*first), Rect(100, 100, 80, 40));
        for (int point = 0; point < path.PointCount(); ++point)
            EXPECT_EQ(path.GetPosition(point), before.GetPosition(point));
        EXPECT_FALSE(editor().undo->CanUndo() || editor().IsModified());
        EXPECT_EQ(editor().viewMode, ViewMode::Actors);
    }
}

TEST_F(ActorMouseTest, ASelectionRectangleCanBeginOnALockedActor) {
    Actor& ground = AddButton({50, 50, 600, 300});
    ground.FirstPath()->SetPathZ(-100);
    ground.ShowAtPathPoint(1);
    ground.positionLocked = true;
    Drag(OnScreen(80, 80), OnScreen(400, 200));
    EXPECT_EQ(ActorRect(ground), Rect(50, 50, 600, 300));
    EXPECT_EQ(editor().selection->editActors.size(), 2u);
    EXPECT_EQ(editor().selection->IndexOf(&ground), -1);
    Click(OnScreen(80, 80));
    EXPECT_EQ(editor().selection->CurrentActor(), &ground);
}

TEST_F(ActorMouseTest, AnActorThatDoesNotMoveCanBeDraggedAtItsCentre) {
    StepPath& path = *first->FirstPath();
    // The author has set both positions, but they are equal.
    for (const int point : {1, 2}) path.Key(point, PathTriple::Position);
    Drag(OnScreen(140, 120), OnScreen(160, 140));
    EXPECT_EQ(ActorRect(*first), Rect(120, 120, 80, 40));
    EXPECT_EQ(path.GetPosition(1), path.GetPosition(2));
    editor().bars->OpenPage(Page::Path);
    Pass();
    Drag(OnScreen(160, 140), OnScreen(300, 300));
    EXPECT_FALSE(path.GetPosition(1) == path.GetPosition(2))
        << "while the page Path is open, one control point is moved";
    first->positionLocked = true;
    const StepPath before = path;
    Drag(OnScreen(path.GetPosition(1).x, path.GetPosition(1).y), OnScreen(400, 300));
    EXPECT_EQ(path.GetPosition(1), before.GetPosition(1));
}

TEST_F(ActorMouseTest, ActorsSmallerThanAControlPointCanBeDragged) {
    Actor& line = AddButton({300, 300, 100, 2});
    editor().selection->EditActor(&line);
    Pass();
    Drag(OnScreen(356, 304), OnScreen(376, 334)); // on the frame, but not in its middle
    EXPECT_EQ(ActorRect(line), Rect(320, 330, 100, 2));
    const StepPath& path = *line.FirstPath();
    for (int point = 0; point < path.PointCount(); ++point)
        EXPECT_EQ(path.GetPosition(point), path.GetPosition(1))
            << "otherwise, the actor would move while the scene plays";

    // Place a control point of the selected actor on a very small actor.
    first->FirstPath()->SetPosition(2, {504, 304, COORD_UNSET});
    Actor& dot = AddButton({500, 300, 8, 8});
    editor().selection->EditActor(first);
    Pass();
    Drag(OnScreen(504, 304), OnScreen(524, 314));
    EXPECT_EQ(ActorRect(dot), Rect(520, 310, 8, 8));
    EXPECT_EQ(first->FirstPath()->GetPosition(2).x, 504);
}

TEST_F(ActorMouseTest, ShiftAddsToTheSelection) {
    desktop.SetKeyDown(platform::key::Shift, true);
    for (int i = 0; i < 2; ++i) {
        Click(OnScreen(320, 120));
        EXPECT_EQ(editor().selection->editActors.size(), 2u);
        EXPECT_EQ(editor().selection->CurrentActor(), second);
    }
    desktop.SetKeyDown(platform::key::Shift, false);
}

TEST_F(ActorMouseTest, ARightClickSelectsAControlPointEvenBehindAnActor) {
    using platform::Event;
    using platform::EventKind;
    first->FirstPath()->SetPosition(2, {320, 120, COORD_UNSET});
    editor().selection->EditActorPathClicked(1, 0);
    const platform::Point at = OnScreen(320, 120);
    desktop.Script({Event::Pointer(EventKind::PointerMove, at),
                    Event::Pointer(EventKind::PointerDown, at, PointerButton::Right)});
    Pass();
    Answer(platform::key::Escape); // closes the context menu
    desktop.Script({Event::Pointer(EventKind::PointerUp, at, PointerButton::Right)});
    Pass();
    EXPECT_EQ(editor().selection->CurrentActor(), first);
    EXPECT_EQ(editor().selection->Current().GetEditPointIndex(), 2);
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
    const auto turn = [&] {
        desktop.Script(wheel);
        Pass();
        return editor().selection->Current().GetEditPointIndex();
    };
    EXPECT_EQ(turn(), 2);

    editor().selection->EditActor(second);
    editor().selection->EditActorPathClicked(1, 0);
    EXPECT_EQ(turn(), 1) << "control points that lie on top of each other are not selected by the wheel";
    TypeCharacter(u'.');
    EXPECT_EQ(editor().selection->Current().GetEditPointIndex(), 2);
    TypeCharacter(u',');
    editor().bars->OpenPage(Page::Path);
    EXPECT_EQ(turn(), 2);
}

/// Drags every part of the frame and the actor itself, for all kinds of actors, at several zooms and with
/// different keys held. The same rules apply to all of them.
class EveryDragTest : public ActorMouseTest {
protected:
    using Edge = ResizeObject::Edge;
    struct Grip {
        int edges;
        double across, down; ///< where the mouse drags the frame, from 0 to 1
        bool onActor;
    };
    static constexpr Grip Grips[] = {
        {Edge::Left | Edge::Top, 0, 0, false},
        {Edge::Top, 0.5, 0, false},
        {Edge::Right | Edge::Top, 1, 0, false},
        {Edge::Right, 1, 0.5, false},
        {Edge::Right | Edge::Bottom, 1, 1, false},
        {Edge::Bottom, 0.5, 1, false},
        {Edge::Left | Edge::Bottom, 0, 1, false},
        {Edge::Left, 0, 0.5, false},
        {0, 0.3, 1, false}, // between two handles of the frame
        {0, 0.5, 0.5, true},
    };

    EveryDragTest() {
        editor().prefs.scrollOnBounds = false;
        Write("sheet.dxf", fixture::Sheet{3}.AsDxf());
        const auto add = [this](ActorTypeCode kind, const WString& content) {
            Actor& actor = *editor().currentChapter->AddActor(kind, content);
            editor().selection->SetupEditHooks(actor);
            actor.sizeLocked = false;
            actors.push_back(&actor);
            return &actor;
        };
        add(ActorTypeCode::Button, "Go");
        add(ActorTypeCode::Check, "Check");
        add(ActorTypeCode::Window, "Window");
        add(ActorTypeCode::LastScene, {});
        guiSettings.attended = false; // no questions about missing files
        add(ActorTypeCode::Media, "no.avi");
        add(ActorTypeCode::Sound, "no.wav");
        add(ActorTypeCode::Image, "@Template");
        add(ActorTypeCode::Threed, folder + "sheet.dxf");
        add(ActorTypeCode::Text, "A text that is scaled");
        wrapped = add(ActorTypeCode::Text, "A text that has a line more when it is narrow");
        for (Actor* actor : actors) {
            actor->Hide();
            editor().selection->EditActor(actor);
            if (actor == wrapped) {
                static_cast<TextActor*>(actor)->GetTextObject()->SetTextFitMode(TextObject::Fit::WordWrap);
                editor().values->EditActorSetW(141);
            } else {
                editor().values->SetActorRect(0, {0, 0, 120, 80});
            }
        }
    }

    /// Shows only this actor, at a place where the mouse can reach its whole frame.
    void Show(Actor& shown, double zoom) {
        for (Actor* actor : editor().currentChapter->Actors()) actor->ShowStepObjects(actor == &shown);
        editor().selection->EditActor(&shown);
        editor().values->SetActorRect(0, {100, 100, COORD_UNSET, COORD_UNSET});
        editor().view->SetScale({zoom, zoom, 1});
        Pass();
        editor().view->SetOffset({100 * zoom - 250, 100 * zoom - 300, 0});
        editor().selection->SetSelectBox();
        editor().undo->FreeUndoList();
        editor().SetPresentationModified(false);
    }
    platform::Point PointOf(const Grip& grip) {
        const ResizeObject& frame = *editor().selection->DragFrame(0);
        const auto place = [](double extent, double part) { return 2 + part * (extent - 6); };
        const Vector3 at =
            frame.LocalToGlobal(place(frame.GetWidth(), grip.across), place(frame.GetHeight(), grip.down));
        return {static_cast<int>(at.x), static_cast<int>(at.y)};
    }
    /// Moves the mouse in several steps. Pass() would combine these into one.
    static void MoveMouse(platform::Point from, platform::Point to, int steps) {
        for (int i = 1; i <= steps; ++i) {
            HandleMouseInput(MSG_MOUSEMOVE, from.x + (to.x - from.x) * i / steps - mouse.x,
                             from.y + (to.y - from.y) * i / steps - mouse.y);
        }
    }
    /// Returns the values as text for the messages of failed tests.
    static std::string Text(const Rect& rect) {
        return Format("%.3f %.3f %.3f %.3f", rect.x, rect.y, rect.width, rect.height).ToUtf8();
    }
    Rect Place() { return editor().values->ActorRect(0); }

    std::vector<Actor*> actors;
    const Actor* wrapped = nullptr;
};

TEST_F(EveryDragTest, ADragDependsOnlyOnTheMousePosition) {
    namespace key = platform::key;
    using platform::Event;
    using platform::EventKind;
    constexpr platform::Point way{24, -17};
    for (Actor* actor : actors) {
        const StepPath& path = *actor->FirstPath();
        for (const double zoom : {0.5, 0.68, 1.0, 3.0}) {
            Show(*actor, zoom);
            const Rect start = Place();
            const double x = RoundCoordinate(way.x / zoom), y = RoundCoordinate(way.y / zoom);
            for (const Grip& grip : Grips) {
                for (const int held : {0, key::Control, key::Shift, key::Alt}) {
                    SCOPED_TRACE(testing::Message()
                                 << "kind " << static_cast<int>(actor->TypeCode()) << (actor == wrapped)
                                 << " zoom " << zoom << " edges " << grip.edges << " actor " << grip.onActor
                                 << " key " << held);
                    Rect place;
                    Vector3 turn;
                    for (const int steps : {1, 40}) {
                        const platform::Point from = PointOf(grip), to{from.x + way.x, from.y + way.y};
                        if (held) desktop.SetKeyDown(held, true);
                        desktop.Script({Event::Pointer(EventKind::PointerMove, from),
                                        Event::Pointer(EventKind::PointerDown, from, PointerButton::Left)});
                        Pass(1);
                        MoveMouse(from, to, steps);
                        if (steps > 1) {
                            EXPECT_EQ(Text(Place()), Text(place))
                                << "the number of mouse movements must not matter";
                            EXPECT_EQ(path.GetRotation(1), turn);
                        }
                        place = Place();
                        turn = path.GetRotation(1);
                        MoveMouse(to, from, steps);
                        desktop.Script(Event::Pointer(EventKind::PointerUp, from, PointerButton::Left));
                        Pass(1);
                        if (held) desktop.SetKeyDown(held, false);
                        ASSERT_EQ(Text(Place()), Text(start)) << "the mouse is back at its start";
                        EXPECT_EQ(path.GetRotation(1), Vector3());
                        EXPECT_FALSE(editor().undo->CanUndo() || editor().IsModified());
                    }
                    const bool sizes = grip.edges != 0;
                    if (held == key::Alt && sizes) {
                        EXPECT_EQ(Text(place), Text(start));
                        EXPECT_NEAR(turn.z, path.Has(PathTriple::Rotation) ? way.x * RadiansPerDegree : 0,
                                    1e-9);
                        continue;
                    }
                    EXPECT_EQ(turn, Vector3());
                    if (!sizes) {
                        const bool still = grip.onActor && (held == key::Shift || held == key::Alt);
                        const bool upright = !grip.onActor && held == key::Shift;
                        EXPECT_EQ(Text(place),
                                  Text(Rect(start.x + (still || upright ? 0 : x), start.y + (still ? 0 : y),
                                            start.width, start.height)));
                        continue;
                    }
                    const auto check = [&](double near, double far, double startNear, double startFar,
                                           double way, bool takesNear, bool takesFar, bool free) {
                        if (held == key::Control)
                            EXPECT_NEAR(near + far, startNear + startFar, 1e-6)
                                << "the centre stays in place";
                        else
                            EXPECT_NEAR(takesNear ? far : near, takesNear ? startFar : startNear, 1e-6)
                                << "the opposite edge stays in place";
                        if (!free || held == key::Shift) return;
                        EXPECT_NEAR(takesNear ? near : far,
                                    (takesNear ? startNear : startFar) + (takesNear || takesFar ? way : 0),
                                    1e-6);
                    };
                    check(place.x, place.Right(), start.x, start.Right(), x, grip.edges & Edge::Left,
                          grip.edges & Edge::Right, actor != wrapped);
                    if (actor == wrapped)
                        EXPECT_NEAR(place.y, start.y, 1e-6) << "a text with word wrap grows downwards";
                    else
                        check(place.y, place.Bottom(), start.y, start.Bottom(), y, grip.edges & Edge::Top,
                              grip.edges & Edge::Bottom, true);
                    if (held != key::Shift || actor == wrapped) continue;
                    EXPECT_NEAR(place.width / start.width * start.height, place.height, 1);
                }
            }
        }
    }
}

} // namespace
} // namespace ambrel
