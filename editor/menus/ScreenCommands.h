#pragma once

namespace ambrel {

class Editor;

/// Functions that save or print the canvas. If the storyboard is shown, they save or print its thumbnails.
void CopyScreenToFile(Editor& editor);
void CopyScreenToPrinter(Editor& editor);

} // namespace ambrel
