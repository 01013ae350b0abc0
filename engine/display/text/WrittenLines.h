#pragma once

#include "engine/display/text/TextLayout.h"

#include <optional>

namespace ambrel {

// How wrapped texts are saved: the file format has lines, but no width at which text is wrapped. Therefore,
// each line on the screen is saved as a separate line. If the text box is wider than the text, tiny spaces
// are added to the widest line. So programs that do not know text boxes still show the text correctly. A
// separate list says which lines belong to the same paragraph.

/// Returns the text as it is saved for a text box of this width, with a separate line for each line on the
/// screen.
TextDocument SplitLinesForSaving(const TextDocument& document, const TextLayout& layout, int width);
/// Returns the indices of lines that end at an automatic line break, not at the end of a paragraph.
std::vector<int> FindWrappedLines(const TextLayout& layout);

/// Removes the tiny spaces that were added to the widest line when the text was saved. Returns false if there
/// were none.
bool RemoveLinePaddingSpaces(TextDocument& document);
/// Joins lines that were separated by automatic line breaks. `wrapped` contains the indices of these lines.
/// Returns the positions of the line breaks.
std::vector<TextPosition> JoinWrappedLines(TextDocument& document, const std::vector<int>& wrapped);

/// Size of a text box, found in a text from an older file, where only tiny spaces mark the size.
struct MarkedBox {
    int width = 0; ///< width in pixels; 0 if there is no text box
    /// If the text is wrapped: positions of its automatic line breaks.
    std::optional<std::vector<TextPosition>> breaks;
};
/// Removes the tiny spaces that mark the size of a text box in older files. Joins lines that were separated
/// by automatic line breaks.
MarkedBox ExtractTextBox(TextDocument& document);

} // namespace ambrel
