#pragma once

namespace ambrel {

class Editor;

/// Opens the context menu. `point` is the index of the control point on which the author has clicked, or -1.
void ShowContextMenu(Editor& editor, int point);

} // namespace ambrel
