#pragma once

#include "engine/display/text/TextDocument.h"

#include <optional>

namespace ambrel {

/// Earlier states of a text that is being edited. Letters typed one after the other are one change.
class TextHistory {
public:
    struct State {
        TextDocument document;
        TextPosition caret;
    };

    /// Whether the next change begins a new step, which wants the state before it.
    bool BeginsStep(TextPosition caret, bool typing) const { return !typing || caret != typedTo_; }
    /// After a change; `before` only where it began a step.
    void Changed(std::optional<State> before, TextPosition caret, bool typing);
    /// The state to go back to, or on to again; nothing when there is none.
    std::optional<State> Undo(State present) { return Step(undo_, redo_, std::move(present)); }
    std::optional<State> Redo(State present) { return Step(redo_, undo_, std::move(present)); }
    void Clear();

private:
    std::optional<State> Step(std::vector<State>& from, std::vector<State>& to, State present);

    std::vector<State> undo_;
    std::vector<State> redo_;
    std::optional<TextPosition> typedTo_; ///< where the last typed letter left the caret
};

} // namespace ambrel
