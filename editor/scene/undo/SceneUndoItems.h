#pragma once

#include "editor/scene/undo/UndoHistory.h"

#include <memory>
#include <vector>

namespace ambrel {

class Vision;
class VisionChapter;

/// Undo step for added, deleted and moved scenes.
class ScenesUndoItem : public SwapUndoItem {
public:
    /// Serial numbers of the scenes, in the order of the presentation.
    using Order = std::vector<uint64_t>;
    static Order SceneOrderOf(const Vision& presentation);

    /// If the scenes were already changed, `order` is their order before the change. If they will be changed
    /// by UndoHistory::PerformAndRecord(), `order` is their new order.
    ScenesUndoItem(WString description, Editor& editor, Order order);
    ~ScenesUndoItem() override;
    size_t MemoryUsage() const override;

private:
    bool SwapWithCurrentState() override;

    Editor& editor_;
    Order order_;
    /// Scenes that are not in the presentation now, e.g. because the author has deleted them. An undo or redo
    /// can add them again.
    std::vector<std::unique_ptr<VisionChapter>> scenes_;
};

} // namespace ambrel
