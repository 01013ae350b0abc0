#include "editor/scene/Storyboard.h"

#include "engine/gui/controls/ScrollBarObject.h"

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
void Storyboard::MoveThumb(int) {}

} // namespace ambrel
