#pragma once

#include "engine/display/text/TextLayout.h"

#include <optional>

namespace ambrel {

// Functions for saving wrapped texts. Older programs do not know text boxes. So that they show the same
// lines, each line on the screen is saved as a separate line. A list tells which lines belong to the same
// paragraph.
//
// If the text box is wider than the text, tiny spaces are added to the widest line. Older programs then still
// show the text correctly.

/// Returns the text as it is saved for a text box of this width, with a separate line for each line on the
/// screen.
TextDocument SplitLinesForSaving(const TextDocument& document, const TextLayout& layout, int width);
/// Returns the indices of lines that end because the text was wrapped, not because a paragraph ends.
std::vector<int> FindWrappedLines(const TextLayout& layout);

/// Removes the tiny spaces that were added to the widest line when the text was saved. Returns false if the
/// text contains no such spaces.
bool RemoveLinePaddingSpaces(TextDocument& document);
/// Joins lines that were separated by automatic line breaks. `wrapped` contains the indices of these lines.
/// Returns the positions of the line breaks.
std::vector<TextPosition> JoinWrappedLines(TextDocument& document, const std::vector<int>& wrapped);

/// Text box of an older text. Older files do not store its size, but mark it by tiny spaces in the text.
struct MarkedBox {
    int width = 0; ///< width in pixels; 0 if there is no text box
    /// If the text is wrapped: positions of its automatic line breaks.
    std::optional<std::vector<TextPosition>> breaks;
};
/// Removes the tiny spaces that mark the size of a text box in older files. Joins lines that were separated
/// by automatic line breaks.
MarkedBox ExtractTextBox(TextDocument& document);

} // namespace ambrel
