#include "editor/scene/storyboard/Scenes.h"

#include "editor/Editor.h"
#include "editor/bars/PropertiesBar.h"
#include "editor/bars/PropertyBars.h"
#include "editor/menus/ObjectBar.h"
#include "editor/menus/ToolButtonsBar.h"
#include "editor/menus/ViewSwitches.h"
#include "editor/scene/Selection.h"
#include "editor/scene/paths/PathViewObject.h"
#include "editor/scene/storyboard/Storyboard.h"
#include "editor/scene/undo/UndoItems.h"
#include "editor/shell/Desk.h"
#include "editor/windows/Windows.h"
#include "engine/actors/LastSceneActor.h"
#include "engine/display/text/TextMarkup.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/base/input/KeyFocus.h"
#include "engine/gui/base/input/PointerNumbers.h"
#include "engine/gui/base/input/Pointers.h"
#include "engine/gui/base/screen/Screen.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/gui/controls/requesters/Notifications.h"
#include "engine/gui/controls/view/ViewObject.h"
#include "engine/gui/controls/view/ZoomRange.h"
#include "engine/host/UniqueName.h"
#include "engine/host/log/CallTrace.h"
#include "engine/path/StepPath.h"
#include "engine/presentation/Vision.h"

namespace ambrel {

// --- Switching between the storyboard and a scene ---

void Scenes::EnterEditChapterView() {
    const CallTrace trace("Scenes::EnterEditChapterView()", this);
    // The pointer may still belong to the frame of the selected actor, which disappears now.
    if (WaitCursorCount() == 0) VeltroGUI::SetCursor(pointer::Arrow);
    const WaitCursorGuard wait;
    ExitCurrentView();
    editor_.selection->ResetEditActors();
    editor_.viewMode = ViewMode::Storyboard;
    vscreen.sceneEditing = false;

    ViewObject& view = *editor_.view;
    view.Hide();
    view.SetScale({1, 1, 1});
    view.SetOffset({0, 0, 0});
    view.SetInteractive(false);
    view.SetDrawCanvasBackground(false);

    // Only in a scene, the author can show hidden tool bars again.
    if (!editor_.desk->guiShown) editor_.desk->ReshowGUI();
    editor_.bars->HideActorBars();
    editor_.objectBar->Hide();
    ShowZoomTools(false);
    editor_.storyboard->PositionSmallChapterViews();
    editor_.storyboard->ShowScene(editor_.currentChapter);
    vscreen.GetScreen()->SetBackgroundColour(ScreenBackground);
}

void Scenes::EnterEditActorView() {
    EditChapter(editor_.currentChapter);
}

void Scenes::EditChapter(VisionChapter* scene) {
    if (!scene || editor_.presentationLocked) return;
    if (scene == editor_.currentChapter && editor_.viewMode == ViewMode::Actors) return;
    const CallTrace trace("Scenes::EditChapter()", scene);
    const WaitCursorGuard wait;
    const auto page = std::ranges::find_if(
        Pages, [this](const PageInfo& each) { return editor_.bars->IsPageOpen(each.page); });
    ExitCurrentView();
    editor_.currentChapter = scene;
    // Pictures are loaded only as large as they are shown. The thumbnail needs them at least in their
    // original size, so do not use a smaller zoom until they are loaded.
    editor_.view->SetScale({std::clamp(scene->viewScaleX, 1.0, GreatestZoom),
                            std::clamp(scene->viewScaleY, 1.0, GreatestZoom), COORD_UNSET});
    scene->SetPurgeState(false);
    editor_.selection->ResetEditActors();
    editor_.viewMode = ViewMode::Actors;
    vscreen.sceneEditing = true;

    // Show the bars first, because the scene gets the space that is left.
    Actor* actor = scene->currentActor ? scene->currentActor : scene->GetFirstActor();
    editor_.objectBar->SetVisible(editor_.desk->guiShown);
    if (actor && editor_.desk->guiShown) editor_.bars->selector->Show();
    editor_.desk->SetViewToolBarHeight();
    ShowSceneOnCanvas(*scene);
    editor_.desk->RestoreSceneView(*scene);
    ShowZoomTools(true);
    // Open the same page as in the previous scene. MakeCurrent() closes it if the actor does not have it.
    if (actor && page != Pages.end()) editor_.bars->OpenPage(page->page);
    if (actor) editor_.selection->MakeCurrent(*actor);
    editor_.requests.updateView = true;
}

void Scenes::ShowSceneOnCanvas(VisionChapter& scene) {
    vscreen.GetScreen()->SetBackgroundColour(scene.backgroundColour);
    scene.ResetActorLooks();
    editor_.selection->SetupEditHooks(scene);
    for (Actor* actor : scene.Actors()) {
        if (actor->TypeCode() == ActorTypeCode::LastScene) {
            LastSceneActor::ClearChapterDeath(*editor_.presentation);
            static_cast<LastSceneActor*>(actor)->UpdateFromLastScene();
        }
    }
    ShowAllActors();
    scene.UpdateActorTextures();

    ViewObject& view = *editor_.view;
    view.SetDrawCanvasBackground(true);
    view.SetInteractive(true);
    ApplyViewSettings(editor_);
    view.Show();
}

void Scenes::ExitCurrentView() {
    const CallTrace trace("Scenes::ExitCurrentView()", this);
    if (editor_.viewMode == ViewMode::Storyboard) {
        if (SmallChapterView* selected = editor_.storyboard->selectedThumb) selected->MakeLowImage();
        editor_.storyboard->HideSmallChapterViews();
    } else if (editor_.viewMode == ViewMode::Actors) {
        editor_.selection->ShowUnselectedActors();
        if (VisionChapter* scene = editor_.currentChapter) {
            scene->currentActor = editor_.selection->CurrentActor();
            editor_.selection->RemoveEditHooks(*scene);
            // Draw the thumbnail now, because the pictures of the scene are still loaded.
            editor_.storyboard->MakeThumbFromView(*editor_.storyboard->FindOrCreateThumbnail(scene));
            scene->SetPurgeState(true);
        }
        editor_.selection->SizeBoxShow(false);
        editor_.bars->HideActorBars();
        editor_.pathView->Hide();
    }
    editor_.viewMode = ViewMode::None;
    SetActivePanel(nullptr); // Key presses no longer apply to a bar that was just closed.
}

void Scenes::EditPreviousChapter() {
    EditNeighbourScene(-1);
}

void Scenes::EditNextChapter() {
    EditNeighbourScene(1);
}

void Scenes::EditNeighbourScene(int step) {
    const int count = editor_.presentation->GetChapterCount();
    for (int index = 0; index < count; ++index) {
        if (editor_.presentation->Scenes()[index].get() != editor_.currentChapter) continue;
        const int next = index + step;
        if (next >= 0 && next < count) EditChapter(editor_.presentation->Scenes()[next].get());
        return;
    }
    if (count > 0) EditChapter(editor_.presentation->Scenes()[step > 0 ? 0 : count - 1].get());
}

void Scenes::ShowAllActors() {
    VisionChapter* scene = editor_.currentChapter;
    if (!scene) return;
    if (!editor_.selection->showOnlySelected) {
        scene->ShowOrHideActorObjects(true);
        return;
    }
    const auto& selected = editor_.selection->editActors;
    for (Actor* actor : scene->Actors()) {
        if (actor->ContinuesAcrossScenes()) continue;
        const bool isSelected =
            std::ranges::any_of(selected, [actor](const auto& record) { return record.actor == actor; });
        actor->ShowStepObjects(isSelected);
    }
}

void Scenes::RestoreActors() {
    editor_.currentChapter->ResetActorLooks();
    ShowAllActors();
    for (size_t record = 0; record < editor_.selection->editActors.size(); ++record)
        editor_.selection->EditActorUpdateLook(static_cast<int>(record));
}

void Scenes::ShowZoomTools(bool show) {
    using Tool = ToolButtonsBar::Tool;
    for (const Tool tool : {Tool::Magnify, Tool::CenterView, Tool::Zoom}) {
        GObject* button = editor_.toolButtonsBar->Button(tool);
        if (button) button->SetVisible(show);
    }
}

// --- Names of scenes ---

void Scenes::MakeChapterList(ComboObject* list) {
    GObject* own = editor_.toolButtonsBar->Button(ToolButtonsBar::GotoScene);
    const bool isOwn = !list;
    if (isOwn && !own) return;
    if (isOwn) list = &editor_.toolButtonsBar->SceneList();
    list->DeleteAllRows();
    list->SetEditText({});
    for (const auto& scene : editor_.presentation->Scenes())
        list->AddItem(PlainTextToMarkup(scene->GetName()));
    if (!isOwn) return;
    if (editor_.presentation->GetChapterCount() > 0)
        list->Show();
    else
        list->Hide();
    SelectEditedSceneInList();
}

void Scenes::SelectEditedSceneInList() {
    if (editor_.currentChapter && editor_.toolButtonsBar->Button(ToolButtonsBar::GotoScene))
        editor_.toolButtonsBar->SceneList().SelectText(editor_.currentChapter->GetName());
}

void Scenes::Rename(VisionChapter& scene, const WString& typed) {
    const WString name = MakeNameForScripts(typed);
    if (name.IsEmpty() || name == scene.GetName()) return;
    if (editor_.presentation->FindChapterByName(name))
        PostNotification({"A scene already exists with this name", "Ok", "Duplicate Scene Name"});
    else
        ChangeChapterName(name, &scene);
}

void Scenes::ChangeChapterName(const WString& name, VisionChapter* scene) {
    if (!scene) scene = editor_.currentChapter;
    if (!scene) return;
    const WString before = scene->GetName();
    const Renaming renaming{Names::Scene, before, name};
    const auto rename = [&] {
        editor_.presentation->RenameScene(before, name);
        scene->SetName(name);
    };
    editor_.undo->Change("Undo Change Chapter Name", rename, UndoHistory::Step::OfItsOwn, &renaming);
}

void Scenes::AddSlideShow() {
    OpenSlideShowWindow(editor_);
}

} // namespace ambrel
