#include "editor/bars/MiniBar.h"
#include "editor/bars/PropertyBars.h"
#include "editor/menus/ToolButtonsBar.h"
#include "editor/scene/SceneActors.h"
#include "editor/scene/storyboard/Storyboard.h"
#include "editor/scene/undo/UndoHistory.h"
#include "editor/shell/Playing.h"
#include "editor/tests/PathFixture.h"
#include "engine/gui/controls/ResizeObject.h"
#include "engine/gui/controls/requesters/RequesterClass.h"

namespace ambrel {
namespace {

using namespace std::chrono_literals;
using platform::Event;
using platform::EventKind;
using platform::Point;
using platform::PointerButton;

/// Drags everything that an author can drag, and interrupts the dragging in different ways.
class EditorPressTest : public PathFixture {
protected:
    EditorPressTest() {
        other = &AddButton({500, 250, 80, 40});
        // Wait until the canvas has moved below the bars.
        Pass(10);
    }

    struct Grip {
        const char* name;
        std::function<Point()> place;
        /// True if dragging at this place moves or resizes something.
        bool drags = true;
        PointerButton button = PointerButton::Left;
    };
    std::vector<Grip> Grips() {
        const auto frame = [this] {
            const GObject& handles = *editor().selection->DragFrame(editor().selection->currentIndex);
            return Point{static_cast<int>(handles.GetX() + handles.GetWidth()) - 3,
                         static_cast<int>(handles.GetY() + handles.GetHeight()) - 3};
        };
        const auto bar = [this] {
            const Vector3 at = editor().bars->mini->LocalToGlobal(180, 9);
            return Point{static_cast<int>(at.x), static_cast<int>(at.y)};
        };
        const auto beside = [this] { return OnScreen({600, 400, 0}); };
        const auto magnifier = [this, beside] {
            editor().view->SetZoomMode(true);
            return beside();
        };
        return {{"an actor", [this] { return MiddleOf(*other->FirstObject()); }},
                {"a frame", frame},
                {"a point", [this] { return At(3); }},
                {"the mini bar", bar},
                {"a name", [this] { return MiddleOf(editor().toolButtonsBar->ActorList()); }, false},
                {"a rectangle", beside, false},
                {"the magnifier", magnifier, false},
                {"the canvas", magnifier, false, PointerButton::Right}};
    }

    void Send(std::vector<Event> events) {
        desktop.Script(std::move(events));
        Pass();
    }
    static Event Move(Point to) { return Event::Pointer(EventKind::PointerMove, to); }
    /// Returns positions and sizes of all paths, which undo restores.
    std::vector<Vector3> Work() {
        std::vector<Vector3> work;
        for (const Actor* actor : editor().currentChapter->Actors()) {
            const StepPath& own = *actor->FirstPath();
            for (int i = 0; i < own.PointCount(); ++i)
                work.insert(work.end(), {own.GetPosition(i), own.GetSize(i)});
        }
        return work;
    }
    /// Returns everything that mouse movements without a pressed button must not change.
    auto State() {
        std::vector<Rect> places;
        for (const Actor* actor : editor().currentChapter->Actors())
            places.push_back(actor->FirstObject()->GetPlacement());
        return std::tuple(Work(), places, editor().view->GetOffset(), editor().selection->editActors.size());
    }
    void Ask() {
        QueueDeferredCall(
            [] { RequesterClass().Requester("Shall this come in between?", 0, "&Yes||&No", ""); });
        Answer(u'y');
    }

    Actor* other = nullptr;
};

TEST_F(EditorPressTest, EndsCorrectlyAfterAnyInterruption) {
    const auto activate = [this](bool active) {
        Event event;
        event.kind = EventKind::Activate;
        event.active = active;
        Send({event});
    };
    const struct {
        const char* name;
        /// Interrupts the dragging. The parameter is the position at which the mouse button is released.
        std::function<void(Point)> happens;
    } interruptions[] = {
        {"a question",
         [&](Point up) {
             Ask();
             Send({Event::Pointer(EventKind::PointerUp, up, PointerButton::Left),
                   Event::Pointer(EventKind::PointerUp, up, PointerButton::Right)});
         }},
        {"another program",
         [&](Point) {
             activate(false);
             activate(true);
         }},
        {"the storyboard",
         [&](Point up) {
             VisionChapter* scene = editor().currentChapter;
             editor().scenes->EnterEditChapterView();
             Send({Event::Pointer(EventKind::PointerUp, up, PointerButton::Left),
                   Event::Pointer(EventKind::PointerUp, up, PointerButton::Right)});
             editor().scenes->EditChapter(scene);
             Pass(10);
         }},
        {"a play",
         [&](Point up) {
             desktop.ScriptAt(clock.Now() + 1s,
                              Event::Pointer(EventKind::PointerUp, up, PointerButton::Left));
             desktop.ScriptAt(clock.Now() + 1s,
                              Event::Pointer(EventKind::PointerUp, up, PointerButton::Right));
             desktop.ScriptAt(clock.Now() + 2s, Event::Key(EventKind::KeyUp, platform::key::Escape));
             editor().playing->Preview();
         }},
    };
    for (const Grip& grip : Grips()) {
        for (const auto& interruption : interruptions) {
            SCOPED_TRACE(testing::Message() << grip.name << ", " << interruption.name);
            editor().view->SetZoomMode(false);
            editor().selection->EditActor(editor().currentChapter->Actors().front());
            Pass();
            editor().undo->FreeUndoList();
            const auto before = Work();
            const Point at = grip.place(), way{at.x + 12, at.y + 9}, far{at.x + 30, at.y + 20};
            Send({Move(at), Event::Pointer(EventKind::PointerDown, at, grip.button)});
            Send({Move(way)});
            Send({Move(far)});
            EXPECT_TRUE(!grip.drags || Work() != before);
            interruption.happens({50, 500});
            Pass();
            EXPECT_TRUE(ExclusiveObjects.empty());

            const auto after = State();
            Send({Move({300, 450})});
            Send({Move({320, 400})});
            EXPECT_TRUE(State() == after) << "nothing is held any more";
            Send({Event::Pointer(EventKind::PointerUp, {320, 400}, grip.button)});
            EXPECT_TRUE(State() == after);
            editor().view->SetZoomMode(false);
            if (grip.drags) {
                EXPECT_TRUE(editor().undo->CanUndo());
                editor().undo->Undo();
                EXPECT_FALSE(editor().undo->CanUndo()) << "dragging is a single undo step";
                EXPECT_TRUE(Work() == before);
            }
            Click(*other->FirstObject());
            EXPECT_EQ(editor().selection->CurrentActor(), other);
        }
    }
}

TEST_F(EditorPressTest, AMessageCausedByThePressReleasesTheActor) {
    const GObject& names = editor().toolButtonsBar->ActorList();
    Click({static_cast<int>(names.ScreenX() + 20), static_cast<int>(names.ScreenY() + 10)});
    for (const char16_t letter : other->Name().Utf16Text()) desktop.Script(Event::Text(letter));
    Pass();
    const auto before = State();
    Answer(platform::key::Enter);
    const Point at = MiddleOf(*other->FirstObject());
    Send({Move(at), Event::Pointer(EventKind::PointerDown, at, PointerButton::Left)});
    Pass();
    Send({Event::Pointer(EventKind::PointerUp, at, PointerButton::Left)});
    Send({Move({at.x + 50, at.y + 50})});
    EXPECT_TRUE(State() == before);
}

} // namespace
} // namespace ambrel
