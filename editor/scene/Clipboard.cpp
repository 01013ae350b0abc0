#include "editor/scene/Clipboard.h"

#include "editor/Editor.h"
#include "editor/scene/SceneActors.h"
#include "editor/scene/SceneUndoItems.h"
#include "editor/scene/Selection.h"
#include "editor/scene/Storyboard.h"
#include "editor/scene/UndoItems.h"
#include "engine/host/CallTrace.h"
#include "engine/path/VisionStep.h"
#include "engine/presentation/PlaySession.h"
#include "engine/presentation/Vision.h"

#include <algorithm>

namespace ambrel {

Clipboard::Clipboard(Editor& editor) : editor_(editor) {}
Clipboard::~Clipboard() = default;

void Clipboard::ClearCopyList() {
    copyActors_.clear();
    copyChapters_.clear();
    copyScripts_.clear();
}

void Clipboard::Copy() {
    const CallTrace trace("Clipboard::Copy()", this);
    const ScriptCache& scripts = editor_.presentation->scripts;
    if (editor_.viewMode == ViewMode::Actors && editor_.selection->CurrentActor()) {
        ClearCopyList();
        copyScene_ = editor_.currentChapter->GetName();
        for (const EditActorInfo& record : editor_.selection->editActors) {
            if (auto copy = record.actor->Clone()) {
                copy->SetPurgeState(true); // nobody sees it
                copyActors_.push_back(std::move(copy));
            }
            copyScripts_.merge(ScriptsOf(scripts, ScriptName({copyScene_, record.actor->Name()})));
        }
    } else if (editor_.viewMode == ViewMode::Storyboard && editor_.currentChapter) {
        ClearCopyList();
        copyChapters_.push_back(std::make_unique<VisionChapter>(*editor_.currentChapter));
        copyScripts_ = ScriptsOf(scripts, ScriptName({editor_.currentChapter->GetName()}));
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
        editor_.storyboard->DeleteSelectedChapter();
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
    const UndoHistory::OneStep whole(*editor_.undo);
    VisionChapter& scene = *editor_.currentChapter;
    const int current = editor_.selection->currentIndex;
    CopyNames names(copyScripts_);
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
        copy->SetName(scene.FreeActorName(original->Name()));
        names.AddActor(copyScene_, original->Name(), scene.GetName(), copy->Name());
        pasted.push_back(&editor_.actors->AttachActorToScene(std::move(copy), scene));
    }
    for (Actor* actor : pasted) {
        names.ChangeIn(*actor);
        actor->SetPurgeState(false);
        actor->ShowStepObjects(true);
        records.emplace_back().actor = actor;
        records.back().controlPoint = actor->GetPathEndPoint();
    }
    if (pasted.empty()) return;
    editor_.selection->Restore(std::move(records), current);
    scene.UpdateActorTextures();
    editor_.undo->AddUndoItem(std::make_unique<AddActorUndoItem>(editor_, scene, pasted, "Undo Paste Actor"));
    names.AddScripts(editor_);
    editor_.SetSceneModified(true);
}

void Clipboard::PasteScenes() {
    const UndoHistory::OneStep whole(*editor_.undo);
    for (const auto& original : copyChapters_) {
        auto scene = std::make_unique<VisionChapter>(*original);
        const WString name = editor_.presentation->FreeSceneName(scene->GetName());
        CopyNames names(copyScripts_);
        names.AddScene(scene->GetName(), name);
        names.ChangeIn(*scene);
        scene->SetName(name);
        ScenesUndoItem::Order before = ScenesUndoItem::OrderIn(*editor_.presentation);
        VisionChapter& pasted = editor_.presentation->AttachChapter(std::move(scene), int(before.size()));
        editor_.storyboard->PositionSmallChapterViews();
        editor_.storyboard->ShowScene(&pasted);
        editor_.undo->AddUndoItem(
            std::make_unique<ScenesUndoItem>("Undo Paste Chapter", editor_, std::move(before)));
        names.AddScripts(editor_);
    }
    editor_.SetSceneModified(true);
}

} // namespace ambrel
