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

    /// If the scenes have already changed, `order` is their order before the change. If this object is passed
    /// to `undo->PerformAndRecord(...)`, it makes the change itself, and `order` is the new order.
    ScenesUndoItem(WString description, Editor& editor, Order order);
    ~ScenesUndoItem() override;
    size_t MemoryUsage() const override;

private:
    bool SwapWithCurrentState() override;

    Editor& editor_;
    Order order_;
    /// Deleted scenes, or added scenes after an undo. They are currently not part of the presentation.
    std::vector<std::unique_ptr<VisionChapter>> scenes_;
};

} // namespace ambrel
