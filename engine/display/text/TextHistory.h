#pragma once

#include "engine/display/text/TextDocument.h"

#include <optional>

namespace ambrel {

/// The undo history of a text field. Letters typed one after the other are undone in one step.
class TextHistory {
public:
    struct State {
        TextDocument document;
        TextPosition caret;
    };

    /// True if the next change begins a new undo step. The caller must then pass the text before the change
    /// to the function Changed. False if the change belongs to the previous step, e.g. because the user goes
    /// on typing.
    bool StartsNewUndoStep(TextPosition caret, bool typing) const { return !typing || caret != typedTo_; }
    /// Must be called after each change of the text. `before` is the text before the change. It is only
    /// needed if StartsNewUndoStep has returned true.
    void Changed(std::optional<State> before, TextPosition caret, bool typing);
    /// Undo or redo one step. Return the text of that step, or nothing if there is none.
    std::optional<State> Undo(State present) { return Step(undo_, redo_, std::move(present)); }
    std::optional<State> Redo(State present) { return Step(redo_, undo_, std::move(present)); }
    void Clear();

private:
    std::optional<State> Step(std::vector<State>& from, std::vector<State>& to, State present);

    std::vector<State> undo_;
    std::vector<State> redo_;
    std::optional<TextPosition> typedTo_; ///< position of the caret after the last typed letter
};

} // namespace ambrel
