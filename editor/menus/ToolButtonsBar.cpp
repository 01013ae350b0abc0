#include "editor/menus/ToolButtonsBar.h"

#include "assets/Pictures.h"
#include "editor/Editor.h"
#include "editor/bars/BarLook.h"
#include "editor/menus/CommandActions.h"
#include "editor/menus/TitleBar.h"
#include "editor/scene/SceneActors.h"
#include "editor/scene/Selection.h"
#include "editor/scene/storyboard/Scenes.h"
#include "editor/shell/Desk.h"
#include "engine/display/text/TextMarkup.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/gui/base/input/KeyFocus.h"
#include "engine/gui/base/input/LastInput.h"
#include "engine/gui/base/looks/SkinFiles.h"
#include "engine/gui/controls/CheckBoxObject.h"
#include "engine/gui/controls/SpinObject.h"
#include "engine/gui/controls/view/ViewObject.h"
#include "engine/gui/controls/view/ZoomRange.h"
#include "engine/host/NameChanges.h"
#include "engine/host/UniqueName.h"
#include "engine/presentation/Vision.h"

#include <algorithm>

namespace ambrel {

namespace {

namespace pic = picture::ToolbarIconsBank;

constexpr double ButtonSize = 19, FieldHeight = 20;

struct ToolRow {
    ToolButtonsBar::Tool tool;
    const char* toolTip;
    int gap; ///< distance from the previous button
    PictureCell picture{};
    MenuCommand command = MenuCommand::None;
};
constexpr ToolRow ToolRows[] = {
    {ToolButtonsBar::Open, "Open", 2, pic::Open, MenuCommand::Open},
    {ToolButtonsBar::Save, "Save", 1, pic::Save, MenuCommand::Save},
    {ToolButtonsBar::SaveAs, "SaveAs", 1, pic::SaveAs, MenuCommand::SaveAs},
    {ToolButtonsBar::Cut, "Cut Selection", 5, pic::Cut, MenuCommand::Cut},
    {ToolButtonsBar::Copy, "Copy Selection", 1, pic::Copy, MenuCommand::Copy},
    {ToolButtonsBar::Paste, "Paste Selection", 1, pic::Paste, MenuCommand::Paste},
    {ToolButtonsBar::Delete, "Delete Selection", 1, pic::Delete, MenuCommand::Delete},
    {ToolButtonsBar::Undo, "Undo Last Action", 5, pic::Undo, MenuCommand::Undo},
    {ToolButtonsBar::Redo, "Redo Last Action", 2, pic::Redo, MenuCommand::Redo},
    {ToolButtonsBar::SceneView, "Scene View", 5, pic::SceneView, MenuCommand::SceneView},
    {ToolButtonsBar::ActorView, "Actor View", 1, pic::ActorView, MenuCommand::ActorView},
    {ToolButtonsBar::AddScene, "Add Scene", 5, pic::AddScene, MenuCommand::AddScene},
    {ToolButtonsBar::Preview, "Preview Current Scene", 5, pic::Preview, MenuCommand::Preview},
    {ToolButtonsBar::Play, "Play Entire Presentation", 1, pic::Play, MenuCommand::Play},
    {ToolButtonsBar::Magnify, "Magnify Selection", 5, pic::Magnify},
    {ToolButtonsBar::CenterView, "Center View", 1, pic::CentreView},
    {ToolButtonsBar::Zoom, "Zoom Numeric", 5},
    {ToolButtonsBar::GotoScene, "Goto Scene", 5},
    {ToolButtonsBar::GotoActor, "Goto Actor", 5},
};

GuiPtr<> MakeTool(GObject& bar, const ToolRow& row, double x) {
    constexpr double zoomWidth = 50, listWidth = 110, namesWidth = 300;
    Bank* bank = LoadSkinBank("ToolbarIconsBank.png");
    TagList tags{tag::Id(row.tool), tag::ToolTip(row.toolTip), tag::X(x), tag::Y(2)};
    const auto size = [&](double width, double height) {
        tags.Add(tag::Width(width)).Add(tag::Height(height));
    };
    switch (row.tool) {
    case ToolButtonsBar::Magnify:
        size(ButtonSize, ButtonSize);
        return NewObject<CheckBoxObject>(
            &bar, tags.Add(tag::PictureOptionsForStates(bank, row.picture))
                      .Add(CheckBoxObject::TickImages(CheckBoxObject::Ticks(bank, pic::MagnifyOn))));
    case ToolButtonsBar::Zoom:
        size(zoomWidth, FieldHeight);
        return NewObject<SpinObject>(&bar, tags.Add(SpinObject::Minimum(10))
                                               .Add(SpinObject::Maximum(GreatestZoom * 100))
                                               .Add(SpinObject::Value(100))
                                               .Add(SpinObject::Step(1)));
    case ToolButtonsBar::GotoScene:
    case ToolButtonsBar::GotoActor:
        size(listWidth, FieldHeight);
        return NewObject<ComboObject>(
            &bar, tags.Add(ComboObject::RenamesRows(true)).Add(ComboObject::DropWidth(namesWidth)));
    default:
        size(ButtonSize, ButtonSize);
        return NewObject<ButtonObject>(&bar, tags.Add(tag::PictureOptionsForStates(bank, row.picture)));
    }
}

/// If another scene or actor already has the typed name, returns its index. Upper and lower case are ignored.
/// Returns -1 if there is none.
int FindOther(const auto& items, const Named& current, const WString& typed) {
    if (typed.Lowered() == current.Name().Lowered()) return -1;
    const auto nameOf = [](const auto& item) -> const WString& { return item->Named::Name(); };
    auto found = std::ranges::find(items, typed, nameOf);
    if (found == items.end())
        found = std::ranges::find(items, typed.Lowered(),
                                  [&](const auto& item) { return nameOf(item).Lowered(); });
    return found == items.end() ? -1 : static_cast<int>(found - items.begin());
}

} // namespace

bool ToolButtonsBar::Init() {
    const FX look = ToolBarStyle(picture::ToolbarBank::ToolButtons);
    constexpr double height = 24;
    if (!Create(nullptr, ToolBarOptions(look, height, editor_.titleBar.get()))) return false;
    double x = 0;
    for (const ToolRow& row : ToolRows) {
        tools_[row.tool] = MakeTool(*this, row, x + row.gap);
        if (!tools_[row.tool]) return false;
        controls_.On(
            tools_[row.tool],
            row.command == MenuCommand::None ? ActionsOf(row.tool) : ControlActions{.released = [this, &row] {
                const bool deletes = row.command == MenuCommand::Delete || row.command == MenuCommand::Cut;
                if (!deletes || !IsHastyPress()) QueueMenuCommand(editor_, row.command);
            }});
        if (AppliesToText(row.command)) AllowClickWhileEditing(tools_[row.tool].get());
        x = tools_[row.tool]->GetX() + tools_[row.tool]->GetWidth();
    }
    for (const Tool tool : {Magnify, CenterView, Zoom, GotoScene}) tools_[tool]->Hide();
    editor_.desk->barList.push_back(this);
    return true;
}

ControlActions ToolButtonsBar::ActionsOf(Tool tool) {
    switch (tool) {
    case Magnify:
        return {.released = [this] {
            editor_.view->SetZoomMode(static_cast<CheckBoxObject&>(*tools_[Magnify]).GetCheckState() != 0);
        }};
    case CenterView: return {.released = [this] { editor_.desk->ShowWholeScene(); }};
    case Zoom:
        return {.changed = [this] {
            editor_.desk->ZoomTo(static_cast<SpinObject&>(*tools_[Zoom]).GetValue() / 100);
        }};
    case GotoScene:
        return {.changed = [this] { RenameScene(); },
                .chosen = [this] { GoToScene(SceneList().GetSelectedIndex()); }};
    case GotoActor: return {.changed = [this] { RenameActor(); }, .chosen = [this] { GoToActor(); }};
    default: return {};
    }
}

void ToolButtonsBar::UpdateAvailableCommands() {
    for (const ToolRow& row : ToolRows) {
        if (row.command == MenuCommand::None) continue;
        GObject& button = *tools_[row.tool];
        button.SetEnabled(editor_.titleBar->IsEntryAvailable(row.command));
    }
}

void ToolButtonsBar::UpdateSceneAndActorLists() {
    const VisionChapter* scene = editor_.currentChapter;
    static const std::vector<Actor*> none;
    const auto& actors = scene ? scene->Actors() : none;
    ActorList().SetVisible(editor_.viewMode == ViewMode::Actors && !actors.empty());
    const bool otherScene = std::exchange(listedScene_, scene) != scene;
    const uint64_t changes = NameChangeCount();
    if (std::exchange(listedChanges_, changes) == changes && !otherScene) return;
    const auto& scenes = editor_.presentation->Scenes();
    const auto nameOf = [](const auto& each) -> const WString& { return each->GetName(); };
    if (otherScene || !std::ranges::equal(listedScenes_, scenes, {}, {}, nameOf)) {
        listedScenes_.clear();
        for (const auto& each : scenes) listedScenes_.push_back(each->GetName());
        editor_.scenes->MakeChapterList();
    } else {
        // After another presentation was opened, its scene may have the same address in memory as the last
        // one.
        editor_.scenes->SelectEditedSceneInList();
    }
    const auto isListed = [](const auto& listed, const Actor* actor) {
        return listed.first == actor && listed.second == actor->Name();
    };
    if (otherScene || !std::ranges::equal(listedActors_, actors, isListed)) {
        listedActors_.clear();
        for (const Actor* each : actors) listedActors_.emplace_back(each, each->Name());
        editor_.desk->MakeActorListview();
    }
}

void ToolButtonsBar::OpenSceneList() {
    if (!SceneList().IsOpen()) SceneList().OpenDropDownList();
}

void ToolButtonsBar::OpenActorList() {
    if (ActorList().IsVisible() && !ActorList().IsOpen()) ActorList().OpenDropDownList();
}

void ToolButtonsBar::ShowZoom(double zoom) {
    static_cast<SpinObject&>(*tools_[Zoom]).SetValue(zoom, 0, false);
}

void ToolButtonsBar::ShowMagnifierState(bool on) {
    static_cast<CheckBoxObject&>(*tools_[Magnify]).SetCheckState(on);
}

// --- Lists of scenes and actors ---

void ToolButtonsBar::GoToScene(int index) {
    if (editor_.presentationLocked) return;
    DelayInputToNextPass();
    QueueDeferredCall([&editor = editor_, index] {
        const auto& scenes = editor.presentation->Scenes();
        editor.scenes->EditChapter(index < static_cast<int>(scenes.size()) ? scenes[index].get() : nullptr);
    });
}

void ToolButtonsBar::GoToActor() {
    const ListViewRow* row = ActorList().GetList().GetRowPointer(ActorList().GetSelectedIndex());
    if (!row || !editor_.currentChapter) return;
    const auto& actors = editor_.currentChapter->Actors();
    const auto found = std::ranges::find(actors, row->id, PointerToMessageParam<Actor>);
    if (found != actors.end()) SelectActor(**found);
}

void ToolButtonsBar::SelectActor(Actor& actor) {
    editor_.selection->SelectOnly(actor);
    editor_.selection->UpdateSelectionDisplay();
}

void ToolButtonsBar::RenameActor() {
    Actor* actor = editor_.selection->CurrentActor();
    if (!editor_.currentChapter || !actor) return;
    ComboObject& list = ActorList();
    const ListViewRow* row = list.GetList().GetRowPointer(list.GetSelectedIndex());
    // If the author has selected another actor in the list, do not rename the current one.
    if (!row || PointerFromMessageParam<Actor>(row->id) != actor) return;
    const WString name = list.GetList().GetItemText(list.GetSelectedIndex(), 0);
    const auto& actors = editor_.currentChapter->Actors();
    const int other = FindOther(actors, *actor, MakeNameForScripts(name));
    if (other < 0) editor_.actors->Rename(*actor, name);
    if (actor->Name() != name) list.SetSelectedItemText(PlainTextToMarkup(actor->Name()));
    if (other >= 0) SelectActor(*actors[other]);
}

void ToolButtonsBar::RenameScene() {
    ComboObject& list = SceneList();
    const auto& scenes = editor_.presentation->Scenes();
    const int index = list.GetSelectedIndex();
    if (!editor_.currentChapter || editor_.presentationLocked || index < 0 ||
        index >= static_cast<int>(scenes.size()))
        return;
    VisionChapter& scene = *scenes[index];
    const WString name = list.GetList().GetItemText(index, 0);
    const int other = FindOther(scenes, scene, name);
    other < 0 ? editor_.scenes->Rename(scene, name) : GoToScene(other);
    const WString& present = scene.GetName();
    if (present != name || name.IsEmpty())
        list.SetSelectedItemText(PlainTextToMarkup(present.IsEmpty() ? WString("Unnamed") : present));
}

} // namespace ambrel
