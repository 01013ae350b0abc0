#pragma once

namespace ambrel {

class Editor;

/// The screen as it is, without the editor's bars: to a picture file, or to paper.
void CopyScreenToFile(Editor& editor);
void CopyScreenToPrinter(Editor& editor);

} // namespace ambrel
