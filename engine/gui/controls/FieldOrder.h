#pragma once

namespace ambrel {

class GObject;

/// Moves the text cursor to the input field that follows `after` in a bar, window or control. Fields are
/// ordered row by row, and the first one follows the last one. If `after` is null, the first field gets the
/// cursor.
void MoveCaretToNextField(GObject& panel, const GObject* after, bool backward);

} // namespace ambrel
