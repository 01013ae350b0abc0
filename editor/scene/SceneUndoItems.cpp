#include "editor/scene/SceneUndoItems.h"

#include "editor/Editor.h"
#include "editor/scene/Storyboard.h"
#include "engine/host/UniqueName.h"
#include "engine/presentation/Vision.h"

#include <algorithm>
#include <utility>

namespace ambrel {

namespace {

/// -1 when the scene is not in the presentation.
int FindScene(const Editor& editor, uint64_t serial) {
    const auto& scenes = editor.presentation->Scenes();
    const auto found =
        std::ranges::find_if(scenes, [serial](const auto& scene) { return scene->serial == serial; });
    return found == scenes.end() ? -1 : static_cast<int>(found - scenes.begin());
}

} // namespace

SceneUndoItem::SceneUndoItem(WString description, Editor& editor, const VisionChapter& scene)
    : UndoItem(std::move(description)), editor_(editor), serial_(scene.serial) {}

SceneUndoItem::~SceneUndoItem() = default;

void SceneUndoItem::RenameReferences(const Renaming& renaming) {
    if (scene_) scene_->RenameReferences(renaming);
}

size_t SceneUndoItem::MemoryUsage() const {
    return scene_ ? scene_->CalcMemUsage(false) : 0;
}

bool SceneUndoItem::TakeOut() {
    const int index = FindScene(editor_, serial_);
    if (index < 0) return false;
    index_ = index;
    scene_ = editor_.storyboard->TakeSceneOut(*editor_.presentation->Scenes()[index]);
    return true;
}

bool SceneUndoItem::PutBack() {
    if (!scene_) return false;
    const int index = std::min(index_, editor_.presentation->GetChapterCount());
    // Another scene may have got its name meanwhile.
    WString name = scene_->GetName();
    while (editor_.presentation->FindChapterByName(name)) MakeUniqueName(name);
    scene_->SetName(name);
    editor_.storyboard->PutSceneBack(std::exchange(scene_, nullptr), index);
    return true;
}

MoveChapterUndoItem::MoveChapterUndoItem(Editor& editor, const VisionChapter& scene, int to)
    : UndoItem("Undo Move Chapter"), editor_(editor), scene_(scene.serial),
      from_(FindScene(editor, scene.serial)), to_(to) {}

bool MoveChapterUndoItem::MoveTo(int index) {
    const int present = FindScene(editor_, scene_);
    if (present < 0 || index < 0 || index >= editor_.presentation->GetChapterCount()) return false;
    editor_.presentation->MoveChapter(present, index);
    editor_.storyboard->PositionSmallChapterViews();
    editor_.SetPresentationModified(true);
    return true;
}

} // namespace ambrel
