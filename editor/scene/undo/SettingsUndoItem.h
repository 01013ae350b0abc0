#pragma once

#include "editor/scene/undo/UndoHistory.h"

#include <functional>

namespace ambrel {

class Actor;

/// Undo step for settings that apply to an actor's whole path. Must be created before the change.
class SettingsUndoItem : public SwapUndoItem {
public:
    SettingsUndoItem(Editor& editor, const Actor& actor);

private:
    bool SwapWithCurrentState() override;

    Editor& editor_;
    uint64_t actor_;
    /// Restores the stored settings of the actor, and stores the present ones instead.
    std::function<void(Actor&)> exchange_;
};

} // namespace ambrel
