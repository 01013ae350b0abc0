#pragma once

#include "editor/scene/UndoHistory.h"

#include <functional>

namespace ambrel {

class Actor;

/// What the author sets for an actor's whole path: of pictures, films, sounds and buttons. Made before the
/// change.
class SettingsUndoItem : public SwapUndoItem {
public:
    SettingsUndoItem(Editor& editor, const Actor& actor);

private:
    bool Swap() override;

    Editor& editor_;
    uint64_t actor_;
    /// Gives the actor the kept settings, and keeps those that it had.
    std::function<void(Actor&)> exchange_;
};

} // namespace ambrel
