#pragma once

namespace ambrel {

class GObject;

/// Moves the text cursor to the next input field in a bar, window or control, e.g. after Tab was pressed.
/// `after` is the present field; if it is null, the cursor moves to the first field. Fields are ordered row
/// by row. If vertical lines divide the panel into groups, one group comes after the other. After the last
/// field comes the first one.
void MoveCaretToNextField(GObject& panel, const GObject* after, bool backward);

} // namespace ambrel
