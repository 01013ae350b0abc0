#pragma once

namespace ambrel {

class Editor;

/// Shows the context menu of the editor and executes the chosen command. `point` is the clicked control point
/// of the current path, or -1.
void ShowContextMenu(Editor& editor, int point);

} // namespace ambrel
