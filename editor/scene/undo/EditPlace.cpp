#include "editor/scene/undo/EditPlace.h"

#include "editor/Editor.h"
#include "editor/scene/Selection.h"
#include "editor/scene/storyboard/Scenes.h"
#include "editor/scene/storyboard/Storyboard.h"
#include "editor/scene/undo/SerialLookup.h"
#include "engine/presentation/Vision.h"

namespace ambrel {

EditPlace::EditPlace(Editor& editor)
    : view_(editor.viewMode), scene_(editor.currentChapter ? editor.currentChapter->serial : 0),
      current_(editor.selection->currentIndex) {
    for (const EditActorInfo& record : editor.selection->editActors)
        if (record.actor) selected_.push_back({record.actor->serial, record.controlPoint});
}

void EditPlace::Open(Editor& editor) const {
    VisionChapter* scene = FindSceneBySerial(*editor.presentation, scene_);
    if (view_ == ViewMode::Actors && scene)
        editor.scenes->EditChapter(scene);
    else if (editor.viewMode != ViewMode::Storyboard)
        editor.scenes->EnterEditChapterView();
}

bool EditPlace::OpenAndSelect(Editor& editor) const {
    if (EditPlace(editor) == *this) return false;
    Open(editor);
    VisionChapter* scene = FindSceneBySerial(*editor.presentation, scene_);
    if (editor.viewMode == ViewMode::Storyboard) {
        if (scene) editor.storyboard->ShowScene(scene);
        return true;
    }
    if (EditPlace(editor) == *this) return true;
    std::vector<EditActorInfo> records;
    for (const Selected& selected : selected_) {
        Actor* actor = FindActorBySerial(*editor.presentation, selected.actor);
        if (scene->IndexOfActor(actor) < 0) continue;
        records.emplace_back().actor = actor;
        records.back().controlPoint = selected.point;
    }
    editor.selection->Restore(std::move(records), current_);
    return true;
}

} // namespace ambrel
