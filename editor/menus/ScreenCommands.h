#pragma once

namespace ambrel {

class Editor;

/// The canvas as it is, or the thumbnails of the storyboard: to a picture file, or to paper.
void CopyScreenToFile(Editor& editor);
void CopyScreenToPrinter(Editor& editor);

} // namespace ambrel
