#pragma once

#include "engine/display/text/TextLayout.h"

namespace ambrel {

// Markup knows lines and no boxes: whoever reads a text finds it as wide as its widest line. Where its box is
// wider, tiny blanks at the end of that line make up for it.

/// Adds such blanks where the lines are narrower than that.
void PadToWidth(TextDocument& document, int width);
/// Takes them out again. Returns the width that the text had with them; 0 if there are none.
int TakePadding(TextDocument& document);

// A wrapped text is written as it is seen, and ends in a mark. As in mail whose paragraphs flow, the blanks
// at which a line was broken stay at its end, and a line that its author has ended has none there.

/// The lines of a text that is wrapped in a box of that width.
TextDocument FlowingLines(const TextDocument& document, const TextLayout& layout, int width);
/// Makes paragraphs of them again. Returns the width of the box; 0 if the text was not wrapped.
int JoinFlowingLines(TextDocument& document);

} // namespace ambrel
