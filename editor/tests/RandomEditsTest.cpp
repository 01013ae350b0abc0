#include "editor/bars/MiniBar.h"
#include "editor/bars/MovementBar.h"
#include "editor/bars/Pages.h"
#include "editor/bars/PropertyBars.h"
#include "editor/scene/ActorLayout.h"
#include "editor/scene/ActorValues.h"
#include "editor/scene/Clipboard.h"
#include "editor/scene/ControlPoints.h"
#include "editor/scene/SceneActors.h"
#include "editor/scene/SceneUndoItems.h"
#include "editor/scene/Storyboard.h"
#include "editor/scene/UndoHistory.h"
#include "editor/shell/Desk.h"
#include "editor/tests/EditorTest.h"
#include "engine/actors/TextActor.h"
#include "engine/gui/controls/ResizeObject.h"

#include <cstdlib>
#include <random>
#include <sstream>

namespace ambrel {
namespace {

/// Does whatever an author can do, in any order. AMBREL_EDITS and AMBREL_SEED ask for longer and other runs.
class RandomEditsTest : public EditorTest {
protected:
    RandomEditsTest() {
        Start();
        editor().prefs.undoLimit = 1 << 20;
        NewScene();
    }

    static unsigned Setting(const char* name, unsigned otherwise) {
        const char* text = std::getenv(name);
        return text ? static_cast<unsigned>(std::atoi(text)) : otherwise;
    }
    int Random(int count) { return static_cast<int>(random_() % static_cast<unsigned>(count)); }

    Selection& selection() { return *editor().selection; }
    UndoHistory& undo() { return *editor().undo; }
    const auto& Scenes() { return editor().presentation->Scenes(); }
    VisionChapter* RandomScene() {
        return Scenes().empty() ? nullptr : Scenes()[Random(editor().presentation->GetChapterCount())].get();
    }
    Actor* RandomActor() {
        const VisionChapter* scene =
            editor().viewMode == ViewMode::Actors ? editor().currentChapter : nullptr;
        return scene && scene->GetActorCount() ? scene->GetActor(Random(scene->GetActorCount())) : nullptr;
    }

    void NewScene() {
        WString name = "Scene ";
        name << ++sceneCount_;
        EditNewScene(name);
    }

    static TextObject& TextOf(const Actor& actor) {
        return *static_cast<const TextActor&>(actor).GetTextObject();
    }

    /// Everything that undo must bring back.
    std::string Contents() {
        std::ostringstream out;
        for (const auto& scene : Scenes()) {
            out << "scene " << scene->GetName().ToUtf8() << '\n';
            for (const Actor* actor : scene->Actors()) {
                // Texts take their names from what is typed.
                const bool isText = actor->TypeCode() == ActorTypeCode::Text;
                out << "  " << (isText ? TextOf(*actor).GetFormattedString() : actor->Name()).ToUtf8()
                    << " locked " << actor->positionLocked << actor->sizeLocked << " at";
                const StepPath& path = *actor->FirstPath();
                for (int point = 0; point < path.PointCount(); ++point) {
                    const Vector3 place = path.GetPosition(point);
                    out << ' ' << place.x << ',' << place.y << ',' << place.z;
                }
                BufferFile record;
                path.WriteChunk(record);
                out << " record "
                    << std::hash<std::string_view>()(std::string_view(
                           reinterpret_cast<const char*>(record.Bytes().data()), record.Bytes().size()))
                    << '\n';
            }
        }
        return out.str();
    }

    /// Goes back to where the history begins, and forth to its end. One press may pass over steps that change
    /// nothing, and not the same ones on both ways.
    void Check() {
        GoToEnd();
        const std::string newest = Contents();
        while (undo().CanUndo()) undo().Undo();
        if (!unrecorded_) {
            EXPECT_EQ(Contents(), beginning_);
        }
        GoToEnd();
        if (!unrecorded_) {
            EXPECT_EQ(Contents(), newest);
        }
    }
    void GoToEnd() {
        while (undo().CanRedo()) undo().Redo();
    }

    void EditActors() {
        Actor* actor = RandomActor();
        const int action = Random(actor ? 36 : 2);
        switch (action) {
        case 0:
        case 1:
            editor().actors->AddActor(Random(4) ? ActorTypeCode::Button : ActorTypeCode::Text, u"Something");
            break;
        case 2: selection().EditActor(actor); break;
        case 3:
        case 4:
        case 5:
            selection().ActorObjectClicked(actor->FirstObject(), 0, 0, Random(2));
            if (Random(5)) selection().ActorObjectReleased(actor->FirstObject());
            break;
        case 6: selection().SelectAllActors(); break;
        case 7: selection().SelectNoActors(); break;
        case 8: selection().SelectActorsFromCord(Rect(Random(400), Random(300), 300, 300)); break;
        case 9:
        case 10: {
            const int record = Random(static_cast<int>(selection().editActors.size()));
            GObject* object = selection().editActors[record].Object();
            if (object) editor().values->Arrange(record, Rect(Random(800), Random(600), 50, 50));
            break;
        }
        case 11: editor().values->EditActorSetX(Random(800)); break;
        case 12: editor().values->EditActorSetAlpha(Random(256), false); break;
        case 13: editor().values->EditActorMoveZToFront(); break;
        case 14: editor().layout->SpaceEvenlyDown(); break;
        case 15: editor().layout->FlipBoth(); break;
        case 16: selection().EditActorPathClicked(Random(4), selection().currentIndex); break;
        case 17: editor().actors->EditActorDelete(); break;
        case 18: editor().clipboard->Copy(); break;
        case 19: editor().clipboard->Paste(Random(2)); break;
        case 20: editor().actors->ChangeActorName(WString("Actor ") << Random(1000), actor); break;
        case 22: editor().points->AddControlPoint(Random(2), Random(2)); break;
        case 23: editor().points->InsertControlPointAt(Random(800), Random(600)); break;
        case 24: editor().points->DeleteControlPoint(); break;
        case 25:
        case 26:
            if (actor->TypeCode() != ActorTypeCode::Text) break;
            selection().EditActor(actor);
            TextOf(*actor).EnterEditFocus();
            TypeCharacter(static_cast<char16_t>('a' + Random(26)));
            TypeCharacter(platform::key::Enter);
            break;
        case 27:
        case 28:
            if (const StepPath* path = selection().Current().GetStepPath()) {
                const Vector3 from = path->GetPosition(Random(path->PointCount()));
                DragHolding(OnScreen(from.x, from.y));
            }
            break;
        case 29:
        case 30:
            if (const GObject* frame =
                    selection().DragFrame(Random(static_cast<int>(selection().editActors.size())))) {
                const auto at = [&](double start, double extent) {
                    return static_cast<int>(start + std::max(0.0, extent / 2 * Random(3) - 3));
                };
                DragHolding(
                    {at(frame->ScreenX(), frame->GetWidth()), at(frame->ScreenY(), frame->GetHeight())});
            }
            break;
        case 31: editor().bars->mini->OnMess(nullptr, MSG_SELECTED, 0, Random(20), 0); break;
        case 32: {
            constexpr int spins[] = {5013, 5018, 5022}, boxes[] = {5016, 5017, 5023};
            editor().bars->OpenPage(Page::Path);
            for (GObject* gadget : editor().bars->movement->GetChildren()) {
                if (gadget->GetId() == spins[Random(3)])
                    static_cast<SpinObject*>(gadget)->SetValue(Random(30) / 10.0, 1);
                if (gadget->GetId() == boxes[Random(3)] && gadget->IsVisible()) Click(*gadget);
            }
            break;
        }
        case 33:
        case 34: TypeCharacter(u"sSiIdDrRaAxXyY.,<>eE+-=h"[Random(24)]); break;
        case 35: Type(platform::key::Left + Random(4)); break;
        case 21:
            if (Random(10)) break;
            // Behind the history's back.
            editor().actors->DetachActorFromScene(*actor, *editor().currentChapter);
            selection().EditActor(selection().CurrentActor());
            unrecorded_ = true;
            break;
        }
    }

    /// To anywhere, perhaps with keys that change what the mouse does.
    void DragHolding(platform::Point from) {
        using platform::Event;
        using platform::EventKind;
        // Not on the buttons above, which do anything at all.
        if (from.y < editor().desk->SnapToVisibleObjects(0, 800, 600, 1)) return;
        std::vector<int> held;
        for (const int key : {platform::key::Control, platform::key::Shift})
            if (Random(4) == 0) held.push_back(key);
        for (const int key : held) desktop.Script(Event::Key(EventKind::KeyDown, key));
        Drag(from, {Random(800), Random(600)});
        for (const int key : held) desktop.Script(Event::Key(EventKind::KeyUp, key));
        Pass();
    }

    void EditScenes() {
        switch (Random(6)) {
        case 0: editor().clipboard->Copy(); break;
        case 1: editor().clipboard->Paste(); break;
        case 2:
            if (Random(3)) editor().storyboard->DeleteSelectedChapter(true);
            break;
        case 3:
            if (VisionChapter* scene = RandomScene())
                editor().storyboard->SelectThumb(editor().storyboard->ThumbOf(scene));
            break;
        case 4:
        case 5:
            if (VisionChapter* scene = RandomScene()) {
                undo().Perform(std::make_unique<MoveChapterUndoItem>(
                    editor(), *scene, Random(editor().presentation->GetChapterCount())));
            }
            break;
        }
    }

    void ChangeView() {
        const int choice = Random(4);
        if (std::exchange(unrecorded_, false)) undo().FreeUndoList();
        if (Scenes().empty() || (choice == 0 && Scenes().size() < 6))
            NewScene();
        else if (choice == 1)
            editor().scenes->EnterEditChapterView();
        else
            editor().scenes->EditChapter(RandomScene());
        // The steps of the last visit are still there, whatever has happened elsewhere meanwhile.
        GoToEnd();
        const std::string newest = Contents();
        while (undo().CanUndo()) undo().Undo();
        beginning_ = Contents();
        GoToEnd();
        EXPECT_EQ(Contents(), newest);
    }

    std::mt19937 random_{Setting("AMBREL_SEED", 1)};
    int sceneCount_ = 0;
    std::string beginning_;
    bool unrecorded_ = false; ///< something has changed that the history cannot know
};

TEST_F(RandomEditsTest, TheHistoryBringsEverythingBack) {
    beginning_ = Contents();
    const unsigned edits = Setting("AMBREL_EDITS", 2000);
    for (unsigned i = 0; i < edits && !HasFailure(); ++i) {
        SCOPED_TRACE(i);
        const int choice = Random(100);
        if (choice < 3)
            ChangeView();
        else if (choice < 15)
            undo().Undo();
        else if (choice < 22)
            undo().Redo();
        else if (choice < 24)
            Check();
        else if (choice < 28)
            Pass(1);
        else if (editor().viewMode == ViewMode::Actors)
            EditActors();
        else
            EditScenes();
    }
}

} // namespace
} // namespace ambrel
