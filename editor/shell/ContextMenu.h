#pragma once

namespace ambrel {

class Editor;

/// Opens the context menu. `point` is the index of the selected control point, or -1 if no actor is selected.
void ShowContextMenu(Editor& editor, int point);

} // namespace ambrel
