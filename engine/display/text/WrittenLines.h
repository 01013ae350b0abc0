#pragma once

#include "engine/display/text/TextLayout.h"

#include <optional>

namespace ambrel {

// Markup knows lines and no boxes. So a text in a box is written with a line for each that is seen, and as
// wide as its box: tiny blanks at the end of its widest line make up for what that lacks. Who reads nothing
// else shows it like that. Which of the lines its author has ended stands elsewhere.

/// The text as it is written for a box of that width. No letter is missing.
TextDocument WrittenLines(const TextDocument& document, const TextLayout& layout, int width);
/// Those of the lines that only go on in the next one.
std::vector<int> WrappedLines(const TextLayout& layout);

/// Takes the tiny blanks out again. False when there were none.
bool TakePadding(TextDocument& document);
/// Makes paragraphs of wrapped lines again. Returns where they were broken.
std::vector<TextPosition> JoinLines(TextDocument& document, const std::vector<int>& wrapped);

/// What older texts say of their box by blanks alone.
struct MarkedBox {
    int width = 0; ///< 0: none
    /// Of a text that is wrapped: where its paragraphs were broken.
    std::optional<std::vector<TextPosition>> breaks;
};
/// Takes all such blanks out, and makes paragraphs of wrapped lines.
MarkedBox TakeMarkedBox(TextDocument& document);

} // namespace ambrel
