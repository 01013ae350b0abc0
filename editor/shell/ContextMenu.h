#pragma once

namespace ambrel {

class Editor;

/// The menu of the right mouse button; `point` is a point of the current path, or -1. Returns after it has
/// done what was chosen.
void ShowContextMenu(Editor& editor, int point);

} // namespace ambrel
