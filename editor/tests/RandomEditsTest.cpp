#include "editor/bars/CommandsBar.h"
#include "editor/bars/MiniBar.h"
#include "editor/bars/MovementBar.h"
#include "editor/bars/Pages.h"
#include "editor/bars/PropertyBar.h"
#include "editor/bars/PropertyBars.h"
#include "editor/bars/commands/CommandMenus.h"
#include "editor/menus/CommandTable.h"
#include "editor/menus/FileCommands.h"
#include "editor/scene/ActorLayout.h"
#include "editor/scene/ActorValues.h"
#include "editor/scene/Clipboard.h"
#include "editor/scene/SceneActors.h"
#include "editor/scene/paths/ControlPoints.h"
#include "editor/scene/storyboard/Storyboard.h"
#include "editor/scene/undo/RecordsUndoItem.h"
#include "editor/scene/undo/SceneUndoItems.h"
#include "editor/scene/undo/UndoHistory.h"
#include "editor/shell/Desk.h"
#include "editor/tests/EditorTest.h"
#include "engine/actors/TextActor.h"
#include "engine/gui/base/MessageQueue.h"
#include "engine/gui/controls/ComboObject.h"
#include "engine/gui/controls/ResizeObject.h"
#include "engine/gui/controls/requesters/Notifications.h"
#include "engine/host/files/FileTypes.h"

#include <algorithm>
#include <cstdlib>
#include <fstream>
#include <random>

namespace ambrel {
namespace {

/// Performs random edits. The environment variables AMBREL_EDITS and AMBREL_SEED set their number and the
/// random seed.
class RandomEditsTest : public EditorTest {
protected:
    RandomEditsTest() {
        Start();
        // Questions are answered with Escape.
        guiSettings.attended = false;
        editor().prefs.undoLimit = 1 << 20;
        EditNewScene("First");
        AddButton({100, 100, 80, 40});
        other_ = folder + "other.vzn";
        editor().presentation->Save(other_);
        beginning_ = Contents();
        SaveNow();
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

    static TextObject& TextOf(const Actor& actor) {
        return *static_cast<const TextActor&>(actor).GetTextObject();
    }

    /// Returns everything that undo must restore: the saved file without the scroll positions.
    std::string Contents() {
        struct Look {
            double x, y, scaleX, scaleY;
            Actor* actor;
        };
        std::vector<Look> looks;
        const auto exchange = [](VisionChapter& scene, Look& look) {
            std::swap(scene.viewOffsetX, look.x);
            std::swap(scene.viewOffsetY, look.y);
            std::swap(scene.viewScaleX, look.scaleX);
            std::swap(scene.viewScaleY, look.scaleY);
            std::swap(scene.currentActor, look.actor);
        };
        for (const auto& scene : Scenes()) exchange(*scene, looks.emplace_back());
        const WString name = folder + "contents.vzn";
        editor().presentation->Save(name);
        for (size_t i = 0; i < looks.size(); ++i) exchange(*Scenes()[i], looks[i]);
        std::ifstream file(native + "/contents.vzn", std::ios::binary);
        return {std::istreambuf_iterator<char>(file), {}};
    }
    /// Compares the contents and shows the difference.
    void ExpectContents(const std::string& wanted, const char* when) {
        const std::string present = Contents();
        if (present == wanted) return;
        // Search for the difference from the end of the file. At the beginning, the sizes in the headers
        // differ, too.
        size_t same = 0;
        while (same < std::min(present.size(), wanted.size()) &&
               present[present.size() - same - 1] == wanted[wanted.size() - same - 1])
            ++same;
        const auto around = [same](const std::string& text) {
            std::string readable;
            const size_t at = text.size() - same, start = at > 200 ? at - 200 : 0;
            for (const char letter : text.substr(start, at - start + 50))
                if (letter) readable += letter >= ' ' && letter < 127 ? letter : '.';
            return readable;
        };
        ADD_FAILURE() << when << ", " << same << " bytes before the end of " << wanted.size() << " / "
                      << present.size() << ":\n  " << around(wanted) << "\nhas become\n  " << around(present);
    }

    /// Undoes and redoes all steps, and compares the results. A single call may skip steps that change
    /// nothing.
    void Check() {
        GoToEnd();
        const std::string newest = Contents();
        while (undo().CanUndo()) undo().Undo();
        ExpectContents(beginning_, "all taken back");
        GoToEnd();
        ExpectContents(newest, "all made again");
    }
    void GoToEnd() {
        while (undo().CanRedo()) undo().Redo();
    }

    /// Marks the current state as saved.
    void SaveNow() {
        saved_ = Contents();
        editor().SetPresentationModified(false);
    }

    /// Checks that recalculating the paths does not change them.
    void ExpectPathsAtRest() {
        for (const auto& scene : Scenes()) {
            for (const Actor* actor : scene->Actors()) {
                const StepPath& path = *actor->FirstPath();
                StepPath again = path;
                again.EvaluateAll();
                for (int point = 0; point < path.PointCount(); ++point) {
                    const auto difference = [&](PathTriple triple) {
                        return (again.Get(triple, point) - path.Get(triple, point)).Length();
                    };
                    for (const PathTriple triple : {PathTriple::Position, PathTriple::Size,
                                                    PathTriple::Rotation, PathTriple::LocalPosition})
                        EXPECT_LT(difference(triple), 0.01) << actor->Name() << ", point " << point;
                    EXPECT_EQ(again.GetPointEvent(point)->states, path.GetPointEvent(point)->states)
                        << actor->Name() << ", point " << point;
                }
            }
        }
    }

    void EditActors() {
        Actor* actor = RandomActor();
        const int action = Random(actor ? 40 : 2);
        switch (action) {
        case 0:
        case 1:
            if (Random(4))
                editor().actors->AddActor(ActorTypeCode::Button, {});
            else if (Random(2))
                editor().actors->AddActor(ActorTypeCode::Text, "Something");
            else
                editor().actors->AddActor(ActorTypeCode::Image, TemplateName);
            break;
        case 2: selection().EditActor(actor); break;
        case 3:
        case 4:
        case 5: selection().ActorObjectClicked(actor->FirstObject(), Random(2)); break;
        case 6: selection().SelectAllActors(); break;
        case 7: selection().SelectNoActors(); break;
        case 8: selection().SelectActorsFromCord(Rect(Random(400), Random(300), 300, 300)); break;
        case 9:
        case 10: {
            const int record = Random(static_cast<int>(selection().editActors.size()));
            GObject* object = selection().editActors[record].Object();
            if (object) editor().values->MoveAndResize(record, Rect(Random(800), Random(600), 50, 50));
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
        case 20: editor().actors->Rename(*actor, Names[Random(4)]); break;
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
        case 31: editor().bars->mini->ExecuteMenuEntry(Random(20)); break;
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
        case 36: EditActions(); break;
        case 37:
        case 38: {
            editor().bars->OpenPage(Pages[Random(static_cast<int>(Pages.size()))].page);
            std::vector<GObject*> open;
            for (GObject* object : GObject::All())
                if (object->IsVisible() && dynamic_cast<PropertyBar*>(object)) open.push_back(object);
            if (!open.empty()) TurnGadget(*open[Random(static_cast<int>(open.size()))]);
            break;
        }
        case 39: {
            Actor* current = selection().CurrentActor();
            if (current && current->TypeCode() == ActorTypeCode::Image) editor().actors->TemplateActor();
            break;
        }
        }
    }

    /// Drags to a random position, sometimes with Ctrl or Shift pressed.
    void DragHolding(platform::Point from) {
        using platform::Event;
        using platform::EventKind;
        // Do not click on the bars, because their buttons may do anything.
        if (from.y < editor().desk->SnapToVisibleObjects(0, 800, 600, 1)) return;
        std::vector<int> held;
        for (const int key : {platform::key::Control, platform::key::Shift})
            if (Random(4) == 0) held.push_back(key);
        for (const int key : held) desktop.Script(Event::Key(EventKind::KeyDown, key));
        Drag(from, {Random(800), Random(600)});
        for (const int key : held) desktop.Script(Event::Key(EventKind::KeyUp, key));
        Pass();
    }

    /// Adds random commands to random events.
    void EditActions() {
        CommandsBar& bar = *editor().bars->commands;
        editor().bars->OpenPage(Page::Actions);
        if (Random(3) == 0) bar.SetEvent(static_cast<EditedEvent>(Random(20)));
        const auto press = [&bar](const char16_t* toolTip) {
            for (GObject* button : bar.GetChildren())
                if (button->GetToolTip() && button->GetToolTip()->StartsWith(toolTip))
                    return SendGUIMessage(&bar, button, MSG_PRESSED);
        };
        constexpr const char16_t* buttons[] = {u"Add a new action", u"Insert a new action",
                                               u"Delete the curr", u"Move the current Action up",
                                               u"Move the current Action down"};
        press(buttons[Random(2) ? 0 : Random(5)]);
        const auto kinds = CommandKinds();
        for (GObject* gadget : bar.GetChildren())
            if (dynamic_cast<ChoiceButtonObject*>(gadget) && Random(4) == 0)
                SendGUIMessage(&bar, gadget, MSG_SELECTED, 1,
                               CommandMenuId(kinds[Random(int(kinds.size()))].code));
        TurnGadget(bar);
    }

    void TurnGadget(GObject& bar) {
        std::vector<GObject*> gadgets;
        for (GObject* gadget : bar.GetChildren())
            if (gadget->IsVisible() && gadget->GetState() != STATE_DISABLED) gadgets.push_back(gadget);
        if (gadgets.empty()) return;
        GObject* gadget = gadgets[Random(static_cast<int>(gadgets.size()))];
        if (auto* spin = dynamic_cast<SpinObject*>(gadget)) {
            spin->SetValue(spin->GetMinimum() + Random(20) / 10.0, 1);
        } else if (auto* list = dynamic_cast<ComboObject*>(gadget)) {
            // The list is filled when it opens.
            SendGUIMessage(&bar, list, MSG_LOCAL);
            const int count = list->GetList().GetRowCount();
            if (count && list->SelectIndex(Random(count)))
                SendGUIMessage(&bar, list, MSG_SELECTED, list->GetSelectedIndex());
        } else if (dynamic_cast<CheckBoxObject*>(gadget)) {
            Click(*gadget);
        }
    }

    /// Changes variables, scripts, names and properties.
    void EditRecords() {
        const Variables& variables = editor().presentation->variables;
        const int own = variables.Count() - BuiltInVariableCount();
        const WString variable =
            own && Random(3) ? variables[BuiltInVariableCount() + Random(own)].Name() : WString();
        VisionChapter* scene = RandomScene();
        Actor* actor = RandomActor();
        switch (Random(7)) {
        case 0:
        case 1: {
            const WString name = variable.IsEmpty() || Random(2) ? WString(Names[Random(4)]) : WString();
            if (!variables.FindVariableByName(name)) ChangeVariable(editor(), variable, name);
            break;
        }
        case 2:
            if (scene) editor().scenes->Rename(*scene, Names[Random(4)]);
            break;
        case 3:
            if (actor) editor().actors->Rename(*actor, Names[Random(4)]);
            break;
        case 4:
            if (actor)
                undo().Change("", [&] { actor->noMessaging = Random(2), actor->comment << Random(9); });
            break;
        case 5:
            if (scene) undo().Change("", [&] { scene->backgroundColour = Colour(Random(256), 0, 0); });
            break;
        case 6:
            undo().Change("", [&] { editor().presentation->properties.canvasWidth = 700 + Random(3) * 100; });
            break;
        }
    }

    void EditScenes() {
        switch (Random(8)) {
        case 0: editor().clipboard->Copy(); break;
        case 1:
            if (Scenes().size() < 9) editor().clipboard->Paste();
            break;
        case 2:
            if (Random(3)) editor().storyboard->DeleteSelectedChapter();
            break;
        case 3:
            if (VisionChapter* scene = RandomScene())
                editor().storyboard->SelectThumb(editor().storyboard->FindOrCreateThumbnail(scene));
            break;
        case 4:
        case 5: {
            ScenesUndoItem::Order order = ScenesUndoItem::SceneOrderOf(*editor().presentation);
            std::ranges::shuffle(order, random_);
            undo().PerformAndRecord(std::make_unique<ScenesUndoItem>("", editor(), std::move(order)));
            break;
        }
        case 6:
            if (Scenes().size() < 9) editor().files->Merge(other_);
            break;
        case 7: EditRecords(); break;
        }
    }

    /// Executes a random menu command that changes actors or scenes.
    void ChooseFromMenu() {
        constexpr Menu menus[] = {Menu::Edit,   Menu::Insert,      Menu::Scene, Menu::Align,
                                  Menu::Centre, Menu::SpaceEvenly, Menu::Flip,  Menu::MakeSameSize};
        const auto rows = MenuRowsOf(menus[Random(static_cast<int>(std::size(menus)))]);
        const MenuRow& row = rows[Random(static_cast<int>(rows.size()))];
        const bool isInsertion = row.command >= MenuCommand::AddBlankScene;
        if (row.action && !(isInsertion && Scenes().size() > 8)) QueueMenuCommand(editor(), row.command);
    }

    void ChangeView() {
        if (Scenes().empty() || Random(4) == 0)
            editor().scenes->EnterEditChapterView();
        else
            editor().scenes->EditChapter(RandomScene());
    }

    /// Only few names, so that conflicts are frequent.
    static constexpr const char* Names[] = {"First", "Second", "Third", "Score"};
    std::mt19937 random_{Setting("AMBREL_SEED", 1)};
    /// A presentation from which scenes are loaded.
    WString other_;
    /// Contents before the oldest undo step.
    std::string beginning_;
    std::string saved_;
};

TEST_F(RandomEditsTest, TheHistoryBringsEverythingBack) {
    const unsigned edits = Setting("AMBREL_EDITS", 1000);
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
        else if (choice < 27)
            Pass(1);
        else if (choice < 28)
            SaveNow();
        else if (choice < 36)
            EditRecords();
        else if (choice < 42)
            ChooseFromMenu();
        else if (editor().viewMode == ViewMode::Actors)
            EditActors();
        else
            EditScenes();
        if (!editor().IsModified()) ExpectContents(saved_, "nothing to save");
        ExpectPathsAtRest();
    }
    while (HasNotifications()) Pass(1); // they would otherwise appear in the next test
}

} // namespace
} // namespace ambrel
