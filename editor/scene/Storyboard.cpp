/*
 * Takes scenes out of the presentation and puts them back, keeping the editor's pointer to the
 * current scene in step. The caller owns a scene between the two calls.
 */
#include "editor/scene/Storyboard.h"

#include "editor/Editor.h"
#include "engine/gui/controls/ScrollBarObject.h"
#include "engine/presentation/Vision.h"

#include <cstdlib>

namespace ambrel {

Storyboard::Storyboard(Editor& editor) : editor_(editor) {}
Storyboard::~Storyboard() = default;
bool Storyboard::Init() {
    return true;
}
void Storyboard::PositionSmallChapterViews() {}
void Storyboard::HideSmallChapterViews() {}
void Storyboard::MakeSmallChapterViewsFor(VisionChapter&, bool) {}
void Storyboard::MakeThumbFromView(SmallChapterView&) {}
SmallChapterView* Storyboard::ThumbOf(VisionChapter*) {
    return {};
}
void Storyboard::SelectThumb(SmallChapterView*) {}
void Storyboard::DeleteSelectedChapter(bool) {}
std::unique_ptr<VisionChapter> Storyboard::TakeSceneOut(VisionChapter& scene) {
    // Cleared first, because the caller may destroy the detached scene and leave this pointer
    // dangling.
    if (editor_.currentChapter == &scene) editor_.currentChapter = nullptr;
    return editor_.presentation->DetachChapter(&scene);
}
void Storyboard::PutSceneBack(std::unique_ptr<VisionChapter> scene, int index) {
    // The scene put back becomes the current one, whichever was current before.
    editor_.currentChapter = &editor_.presentation->AttachChapter(std::move(scene), index);
}
void Storyboard::MoveThumb(int) {}

} // namespace ambrel
