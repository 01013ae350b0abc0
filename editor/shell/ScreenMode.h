#pragma once

#include "platform/Geometry.h"

namespace ambrel {

class Editor;

/// Returns the size of the editor's window at its first start. There is room for a scene and the tool bars.
platform::Size EditorInitialWindowSize();
/// Switches to a window if `windowed` is true, otherwise to full screen. This happens in the next pass of the
/// main loop. Also saves the choice in the preferences.
void SetWindowed(Editor& editor, bool windowed);
/// Sets up the display again with the present preferences.
void ChangeScreen(Editor& editor);

} // namespace ambrel
