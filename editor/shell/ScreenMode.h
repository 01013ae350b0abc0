#pragma once

namespace ambrel {

class Editor;

/// Opens the main screen anew, as a window or over a whole monitor, as the preferences say.
void ChangeScreen(Editor& editor);

} // namespace ambrel
