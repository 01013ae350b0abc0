/*
 * Holds the editor and scene of a thumbnail, ignores titles and image requests, and returns a null
 * copy and no pixels.
 */
#include "editor/scene/SmallChapterView.h"

#include "engine/gui/graphic/ImageObject.h"
#include "engine/gui/graphic/TextObject.h"

#include <cstdlib>

namespace ambrel {

SmallChapterView::SmallChapterView(Editor& editor, VisionChapter& scene) : editor_(editor), scene_(scene) {}
// Defined here because the header only declares TextObject, which is complete in this place.
SmallChapterView::~SmallChapterView() = default;
std::unique_ptr<SceneThumbnail> SmallChapterView::CopyFor(VisionChapter&) const {
    return {};
}
void SmallChapterView::SetTitle(const WString&) {}
std::vector<uint8_t> SmallChapterView::GetPixels() {
    return {};
}
void SmallChapterView::MakeLowImage() {}
void SmallChapterView::MakeHighImage() {}

} // namespace ambrel
