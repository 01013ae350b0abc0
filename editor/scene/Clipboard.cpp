#include "editor/scene/Clipboard.h"

#include "editor/Editor.h"
#include "editor/menus/ToolButtonsBar.h"
#include "editor/scene/SceneActors.h"
#include "editor/scene/SceneUndoItems.h"
#include "editor/scene/Selection.h"
#include "editor/scene/Storyboard.h"
#include "editor/scene/UndoItems.h"
#include "editor/shell/Desk.h"
#include "engine/host/CallTrace.h"
#include "engine/host/UniqueName.h"
#include "engine/path/VisionStep.h"
#include "engine/presentation/Vision.h"

#include <algorithm>

namespace ambrel {

Clipboard::Clipboard(Editor& editor) : editor_(editor) {}
Clipboard::~Clipboard() = default;

void Clipboard::ClearCopyList() {
    copyActors_.clear();
    copyChapters_.clear();
}

void Clipboard::Copy() {
    const CallTrace trace("Clipboard::Copy()", this);
    if (editor_.viewMode == ViewMode::Actors && editor_.selection->CurrentActor()) {
        ClearCopyList();
        for (const EditActorInfo& record : editor_.selection->editActors) {
            if (auto copy = record.actor->Clone()) copyActors_.push_back(std::move(copy));
        }
    } else if (editor_.viewMode == ViewMode::Storyboard && editor_.currentChapter) {
        ClearCopyList();
        copyChapters_.push_back(std::make_unique<VisionChapter>(*editor_.currentChapter));
    }
}

void Clipboard::Cut() {
    Copy();
    Delete();
}

void Clipboard::Delete() {
    if (editor_.viewMode == ViewMode::Actors) {
        editor_.requests.deleteActors = true;
    } else if (editor_.viewMode == ViewMode::Storyboard) {
        editor_.storyboard->DeleteSelectedChapter(true);
    }
}

void Clipboard::Paste(bool inPlace) {
    const CallTrace trace("Clipboard::Paste()", this);
    if (editor_.viewMode == ViewMode::Actors && editor_.currentChapter && HasActors()) {
        PasteActors(inPlace);
    } else if (editor_.viewMode == ViewMode::Storyboard && HasScenes()) {
        PasteScenes();
    }
}

void Clipboard::PasteActors(bool inPlace) {
    VisionChapter& scene = *editor_.currentChapter;
    const int current = editor_.selection->currentIndex;
    std::vector<EditActorInfo> records;
    std::vector<Actor*> pasted;
    for (const auto& original : copyActors_) {
        // The original moves, so that each paste lies a little further on.
        const double aside = inPlace ? 0 : 10;
        if (StepPath* path = original->FirstPath()) {
            path->MovePointRange(0, path->GetLastPointIndex(), {aside, aside, 0.01});
        }
        auto copy = original->Clone();
        if (!copy) continue;
        Actor& actor = editor_.actors->AttachActorToScene(std::move(copy), scene);
        actor.SetPurgeState(false);
        actor.ShowStepObjects(true);
        pasted.push_back(&actor);
        records.emplace_back().actor = &actor;
        records.back().controlPoint = actor.GetPathEndPoint();
    }
    if (pasted.empty()) return;
    editor_.selection->Restore(std::move(records), current);
    scene.UpdateActorTextures();
    editor_.desk->MakeActorListview();
    editor_.toolButtonsBar->ActorList().Show();
    editor_.undo->AddUndoItem(std::make_unique<AddActorUndoItem>(editor_, scene, pasted, "Undo Paste Actor"));
    editor_.SetSceneModified(true);
}

void Clipboard::PasteScenes() {
    for (const auto& original : copyChapters_) {
        auto scene = std::make_unique<VisionChapter>(*original);
        WString name = scene->GetName();
        while (editor_.presentation->FindChapterByName(name)) MakeUniqueName(name);
        scene->SetName(name);
        const VisionChapter& pasted = *scene;
        editor_.storyboard->PutSceneBack(std::move(scene), editor_.presentation->GetChapterCount());
        editor_.undo->AddUndoItem(std::make_unique<PasteChapterUndoItem>(editor_, pasted));
    }
    editor_.SetSceneModified(true);
}

} // namespace ambrel
