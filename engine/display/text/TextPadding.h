#pragma once

#include "engine/display/text/TextDocument.h"

namespace ambrel {

// Whoever reads a text finds it as wide as its widest line. Where its box is wider, tiny blanks at the end of
// that line make up for it.

/// Adds such blanks where the lines are narrower than that.
void PadToWidth(TextDocument& document, int width);
/// Takes them out again. Returns the width that the text had with them; 0 if there are none.
int TakePadding(TextDocument& document);

} // namespace ambrel
