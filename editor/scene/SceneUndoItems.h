#pragma once

#include "editor/scene/UndoHistory.h"

#include <memory>
#include <vector>

namespace ambrel {

class Vision;
class VisionChapter;

/// Undo step for adding, deleting and moving scenes.
class ScenesUndoItem : public SwapUndoItem {
public:
    /// Serial numbers of the scenes, in the order of the presentation.
    using Order = std::vector<uint64_t>;
    static Order SceneOrderOf(const Vision& presentation);

    /// If the scenes were already changed, `order` must be their order before the change. Otherwise, `order`
    /// is their new order, and `undo->PerformAndRecord(...)` applies it.
    ScenesUndoItem(WString description, Editor& editor, Order order);
    ~ScenesUndoItem() override;
    size_t MemoryUsage() const override;

private:
    bool SwapWithCurrentState() override;

    Editor& editor_;
    Order order_;
    /// Scenes that currently do not belong to the presentation, because they were deleted, or because adding
    /// them was undone.
    std::vector<std::unique_ptr<VisionChapter>> scenes_;
};

} // namespace ambrel
