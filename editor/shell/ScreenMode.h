#pragma once

#include "platform/Geometry.h"

namespace ambrel {

class Editor;

/// Until the author has sized the window, it has room for a scene with the bars around it.
platform::Size FirstWindowSize();
/// Prefers a window or the full screen, from the next pass on.
void SetWindowed(Editor& editor, bool windowed);
/// Opens the main screen anew, as a window or over a whole monitor, as the preferences say.
void ChangeScreen(Editor& editor);

} // namespace ambrel
