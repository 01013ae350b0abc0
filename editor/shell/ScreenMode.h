#pragma once

#include "platform/Geometry.h"

namespace ambrel {

class Editor;

/// Returns the initial size of the window, which has room for a scene and the bars.
platform::Size EditorInitialWindowSize();
/// Switches between window and full screen in the next pass of the main loop, and saves the preference.
void SetWindowed(Editor& editor, bool windowed);
/// Reopens the main screen according to the preferences.
void ChangeScreen(Editor& editor);

} // namespace ambrel
