#include "engine/display/text/TextHistory.h"

#include <utility>

namespace ambrel {

void TextHistory::Changed(std::optional<State> before, TextPosition caret, bool typing) {
    constexpr size_t most = 100;
    // An input method types a word several times until it is complete. This is one undo step.
    if (before && (undo_.empty() || undo_.back().document != before->document)) {
        if (undo_.size() == most) undo_.erase(undo_.begin());
        undo_.push_back(std::move(*before));
    }
    redo_.clear();
    typedTo_.reset();
    if (typing) typedTo_ = caret;
}

void TextHistory::Clear() {
    undo_.clear();
    redo_.clear();
    typedTo_.reset();
}

std::optional<TextHistory::State> TextHistory::Step(std::vector<State>& from, std::vector<State>& to,
                                                    State present) {
    if (from.empty()) return std::nullopt;
    typedTo_.reset();
    to.push_back(std::move(present));
    State state = std::move(from.back());
    from.pop_back();
    return state;
}

} // namespace ambrel
