#pragma once

#include "editor/scene/UndoHistory.h"

#include <memory>
#include <vector>

namespace ambrel {

class Vision;
class VisionChapter;

/// Which scenes there are, and in which order: scenes come, go and move.
class ScenesUndoItem : public SwapUndoItem {
public:
    /// The serial numbers of the scenes.
    using Order = std::vector<uint64_t>;
    static Order OrderIn(const Vision& presentation);

    /// For a change that has been made: the order before it. For one that `undo->Perform(...)` makes: the
    /// order after it.
    ScenesUndoItem(WString description, Editor& editor, Order order);
    ~ScenesUndoItem() override;
    size_t MemoryUsage() const override;

private:
    bool Swap() override;

    Editor& editor_;
    Order order_;
    std::vector<std::unique_ptr<VisionChapter>> scenes_; ///< while they are out of the presentation
};

} // namespace ambrel
