#include "editor/scene/undo/SceneUndoItems.h"

#include "editor/Editor.h"
#include "editor/scene/storyboard/Scenes.h"
#include "editor/scene/storyboard/Storyboard.h"
#include "editor/scene/undo/SerialLookup.h"
#include "engine/presentation/Vision.h"

#include <algorithm>
#include <utility>

namespace ambrel {

ScenesUndoItem::Order ScenesUndoItem::SceneOrderOf(const Vision& presentation) {
    Order order;
    for (const auto& scene : presentation.Scenes()) order.push_back(scene->serial);
    return order;
}

ScenesUndoItem::ScenesUndoItem(WString description, Editor& editor, Order order)
    : SwapUndoItem(std::move(description)), editor_(editor), order_(std::move(order)) {}

ScenesUndoItem::~ScenesUndoItem() = default;

size_t ScenesUndoItem::MemoryUsage() const {
    size_t bytes = order_.size() * sizeof(order_.front());
    for (const auto& scene : scenes_) bytes += scene->CalcMemUsage(false);
    return bytes;
}

bool ScenesUndoItem::SwapWithCurrentState() {
    Vision& presentation = *editor_.presentation;
    const Order wanted = std::exchange(order_, SceneOrderOf(presentation));
    if (order_ == wanted) return false;
    VisionChapter* shown = editor_.currentChapter;
    size_t shownIndex = 0;
    for (size_t i = 0; i < order_.size(); ++i) {
        if (std::ranges::find(wanted, order_[i]) != wanted.end()) continue;
        VisionChapter* scene = FindSceneBySerial(presentation, order_[i]);
        if (scene == shown) {
            if (editor_.viewMode == ViewMode::Actors) editor_.scenes->EnterEditChapterView();
            editor_.currentChapter = shown = nullptr;
            shownIndex = i;
        }
        editor_.storyboard->FindOrCreateThumbnail(scene)->Hide();
        scenes_.push_back(presentation.DetachChapter(scene));
        scenes_.back()->SetPurgeState(true);
    }
    VisionChapter* returned = nullptr;
    for (size_t i = 0; i < wanted.size(); ++i) {
        const int place = static_cast<int>(i);
        const auto kept = std::ranges::find(scenes_, wanted[i],
                                            [](const auto& scene) -> uint64_t { return scene->serial; });
        if (kept != scenes_.end()) {
            VisionChapter& scene = presentation.AttachChapter(std::move(*kept), place);
            scenes_.erase(kept);
            if (!returned) returned = &scene;
        } else if (const Order present = SceneOrderOf(presentation); present[i] != wanted[i]) {
            presentation.MoveChapter(
                static_cast<int>(std::ranges::find(present, wanted[i]) - present.begin()), place);
        }
    }
    if (editor_.viewMode == ViewMode::Actors) {
        editor_.scenes->EditChapter(returned);
    } else {
        const auto& scenes = presentation.Scenes();
        if (returned) shown = returned;
        if (!shown && !scenes.empty()) shown = scenes[std::min(shownIndex, scenes.size() - 1)].get();
        editor_.storyboard->PositionSmallChapterViews();
        editor_.storyboard->ShowScene(shown);
    }
    return true;
}

} // namespace ambrel
