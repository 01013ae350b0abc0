#include "editor/scene/Clipboard.h"

#include "editor/Editor.h"
#include "editor/bars/commands/ActionQuestions.h"
#include "editor/menus/FileCommands.h"
#include "editor/scene/CopyNames.h"
#include "editor/scene/SceneActors.h"
#include "editor/scene/Selection.h"
#include "editor/scene/storyboard/JoinQuestions.h"
#include "editor/scene/storyboard/Storyboard.h"
#include "editor/scene/undo/SceneUndoItems.h"
#include "editor/scene/undo/UndoItems.h"
#include "engine/gui/base/input/KeyFocus.h"
#include "engine/gui/base/input/LastInput.h"
#include "engine/gui/controls/view/ViewObject.h"
#include "engine/host/log/CallTrace.h"
#include "engine/path/DrawnDepth.h"
#include "engine/path/VisionStep.h"
#include "engine/presentation/CanvasFit.h"
#include "engine/presentation/SharedScripts.h"
#include "engine/presentation/Vision.h"
#include "engine/presentation/playing/PlaySession.h"

#include <algorithm>
#include <set>

namespace ambrel {

namespace {

/// Called before actors are pasted without the scene from which they were copied. Removes the event scripts
/// that these actors do not need.
void DropWhatOnlyTheSceneNeeds(Vision& copy) {
    const VisionChapter& scene = *copy.Scenes().front();
    std::set<WString> users;
    for (const auto& [name, text] : copy.scripts)
        if (!name.StartsWith(u"\"")) users.insert(name);
    for (const Actor* actor : scene.Actors())
        for (const auto& [name, text] : ScriptsOf(copy.scripts, ScriptName({scene.GetName(), actor->Name()})))
            users.insert(name);
    RemoveUnneededEventScripts(copy.scripts, users);
}

/// Moves pasted actors in front of the other actors of the scene. Among the pasted actors, the order stays
/// the same. Actors with a locked position are backgrounds, and are not moved.
void BringToFront(const VisionChapter& pasted, const VisionChapter& scene) {
    std::vector<StepPath*> paths;
    for (const Actor* actor : pasted.Actors())
        if (actor->FirstPath() && !actor->positionLocked) paths.push_back(actor->FirstPath());
    if (paths.empty()) return;
    const auto depth = [](const StepPath* path) { return DrawnDepth(*path, 1); };
    const double way = scene.FindHighestZ() + 1 - depth(*std::ranges::min_element(paths, {}, depth));
    if (way <= 0) return;
    for (StepPath* path : paths) path->MovePointRange(0, path->GetLastPointIndex(), {0, 0, way});
}

} // namespace

Clipboard::Clipboard(Editor& editor) : editor_(editor) {}
Clipboard::~Clipboard() = default;

void Clipboard::ClearCopyList() {
    kind_ = Kind::Nothing;
    copied_.reset();
}

void Clipboard::Copy() {
    const CallTrace trace("Clipboard::Copy()", this);
    std::unique_ptr<VisionChapter> scene;
    Kind kind = Kind::Nothing;
    if (editor_.viewMode == ViewMode::Actors && editor_.selection->CurrentActor()) {
        kind = Kind::Actors;
        scene = std::make_unique<VisionChapter>(*editor_.presentation);
        scene->SetName(editor_.currentChapter->GetName());
        for (const EditActorInfo& record : editor_.selection->editActors)
            if (auto copy = record.actor->Clone()) {
                // The copy is not displayed, so free the memory of its pictures and sounds.
                copy->SetPurgeState(true);
                scene->AttachActor(std::move(copy));
            }
    } else if (editor_.viewMode == ViewMode::Storyboard && editor_.currentChapter) {
        kind = Kind::Scene;
        scene = std::make_unique<VisionChapter>(*editor_.currentChapter);
    } else {
        return;
    }
    kind_ = kind;
    pastedActors_.clear();
    copied_ = editor_.presentation->MakePresentationFromScene(std::move(scene), kind == Kind::Scene);
    isFromHere_ = true;
    formerFolders_ = editor_.files->fileNames.FolderCount();
}

void Clipboard::Cut() {
    Copy();
    Delete(true);
}

void Clipboard::Delete(bool isCut) {
    if (editor_.viewMode == ViewMode::Actors) {
        editor_.requests.deleteActors = true;
        DelayInputToNextPass();
    } else if (editor_.viewMode == ViewMode::Storyboard &&
               (isCut || editor_.storyboard->ConfirmSceneDeletion())) {
        editor_.storyboard->DeleteSelectedChapter();
    }
}

void Clipboard::Paste(bool inPlace) {
    const CallTrace trace("Clipboard::Paste()", this);
    const std::set<WString> his = isFromHere_ ? std::set<WString>() : FilesUsedByActions(editor_);
    if (editor_.viewMode == ViewMode::Actors && editor_.currentChapter && HasActors()) {
        PasteActors(inPlace);
    } else if (editor_.viewMode == ViewMode::Storyboard && HasScenes()) {
        PasteScene();
    }
    if (!isFromHere_) CopyInsertedSceneDocuments(editor_, his);
    editor_.files->documentCopier.ShowCopyProblems();
}

std::unique_ptr<Vision> Clipboard::CopyClipboardContents() const {
    const VisionChapter& original = *copied_->Scenes().front();
    auto copy = copied_->MakePresentationFromScene(std::make_unique<VisionChapter>(original));
    if (isFromHere_)
        editor_.files->fileNames.TranslateFileNames(*copy, formerFolders_, *editor_.presentation,
                                                    editor_.files->documentCopier);
    copy->files.SetPresentationFolder(editor_.presentation->files.Folder());
    copy->MakeFileNamesRelative();
    if (!isFromHere_) return copy;
    // Only keep the scripts of the copied scene. All others are still in the open presentation, and the
    // author may have changed them there since.
    copy->programs.Clear();
    const ScriptTexts own = ScriptsOf(copy->scripts, ScriptName({original.GetName()}));
    copy->scripts.Clear();
    for (const auto& [name, text] : own) copy->scripts.Set(name, text);
    return copy;
}

void Clipboard::PasteActors(bool inPlace) {
    const UndoHistory::OneStep whole(*editor_.undo);
    VisionChapter& scene = *editor_.currentChapter;
    const int current = editor_.selection->currentIndex;
    const std::unique_ptr<Vision> copy = CopyClipboardContents();
    VisionChapter& from = *copy->Scenes().front();
    const bool isSameScene = isFromHere_ && from.GetName() == scene.GetName();
    // Place the new copy next to the last one that is still in the scene.
    PastedActor place;
    for (const PastedActor& earlier : pastedActors_) {
        const auto isEarlier = [&earlier](const Actor* actor) { return actor->serial == earlier.serial; };
        if (std::ranges::any_of(scene.Actors(), isEarlier)) place = earlier;
    }
    if (!inPlace && (isSameScene || place.number > 0)) place.aside += 10;
    ++place.number;
    const Vector3 way{place.aside, place.aside, isSameScene ? 0.01 * place.number : 0};
    for (const Actor* actor : from.Actors())
        if (StepPath* path = actor->FirstPath()) path->MovePointRange(0, path->GetLastPointIndex(), way);
    if (!isSameScene) BringToFront(from, scene);
    const ScriptTexts scripts = ScriptsOf(copy->scripts, ScriptName({from.GetName()}));
    CopyNames names(from.GetName(), scene.GetName(), scripts);
    if (!isFromHere_) {
        DropWhatOnlyTheSceneNeeds(*copy);
        // The event scripts of a scene are found by the scene's name. Remove the name, so that the scripts of
        // the scene itself are not pasted together with its actors.
        from.SetName({});
        ShowRedirectedLinks(editor_, *copy);
        editor_.undo->Change("Undo Paste Actor",
                             [&] { editor_.presentation->AddScriptsAndVariables(*copy); });
    }
    std::vector<EditActorInfo> records;
    std::vector<Actor*> pasted;
    while (Actor* actor = from.GetFirstActor()) {
        const WString name = actor->Name();
        auto own = from.DetachActor(actor);
        MoveOntoCanvas(*own, copy->properties, editor_.presentation->properties);
        // If the scene comes after the actor's "Until" scene, the actor would never end.
        const int until = editor_.presentation->FindChapterIndexByName(own->untilSceneName);
        if (until >= 0 && until < editor_.presentation->FindChapterIndexByName(scene.GetName()))
            own->untilSceneName = scene.GetName();
        own->SetName(scene.UnusedActorName(name));
        names.AddActor(name, own->Name());
        pasted.push_back(&editor_.actors->AttachActorToScene(std::move(own), scene));
        place.serial = pasted.back()->serial;
        pastedActors_.push_back(place);
    }
    for (Actor* actor : pasted) {
        names.RenameCopiedActor(*actor);
        actor->SetPurgeState(false);
        actor->ShowStepObjects(true);
        records.emplace_back().actor = actor;
        records.back().controlPoint = actor->GetEditedPathPoint();
    }
    if (pasted.empty()) return;
    editor_.selection->Restore(std::move(records), current);
    // Send key presses to the scene, so that they apply to the pasted actors.
    SetActivePanel(editor_.view.get());
    scene.UpdateActorTextures();
    editor_.undo->AddUndoItem(std::make_unique<AddActorUndoItem>(editor_, scene, pasted, "Undo Paste Actor"));
    names.CopyRenamedScripts(editor_);
    editor_.SetSceneModified();
    if (!isSameScene) CheckActionsOfActors(editor_, pasted, !isFromHere_);
}

void Clipboard::PasteScene() {
    const UndoHistory::OneStep whole(*editor_.undo);
    Vision& presentation = *editor_.presentation;
    ScenesUndoItem::Order before = ScenesUndoItem::SceneOrderOf(presentation);
    const std::unique_ptr<Vision> copy = CopyClipboardContents();
    copy->RenameDuplicateScenes(&presentation);
    // The scene is pasted behind all others, so also behind the "Until" scenes of its actors.
    const VisionChapter& scene = *copy->Scenes().front();
    for (Actor* actor : scene.Actors()) actor->untilSceneName = scene.GetName();
    if (!isFromHere_) ShowRedirectedLinks(editor_, *copy);
    int pasted = 0;
    const Vision::Origin origin = isFromHere_ ? Vision::Origin::ThisWork : Vision::Origin::AnotherWork;
    editor_.undo->Change("Undo Paste Chapter",
                         [&] { pasted = presentation.JoinPresentation(*copy, nullptr, origin); });
    editor_.storyboard->PositionSmallChapterViews();
    editor_.storyboard->ShowScene(presentation.Scenes()[pasted].get());
    editor_.undo->AddUndoItem(
        std::make_unique<ScenesUndoItem>("Undo Paste Chapter", editor_, std::move(before)));
    editor_.SetSceneModified();
    if (isFromHere_) return;
    AskAboutPersistentActors(editor_, pasted, 1);
    CheckActionsOfScenes(editor_, pasted, 1);
}

} // namespace ambrel
