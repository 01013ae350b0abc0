#pragma once

namespace ambrel {

class Editor;

/// The screen as it is, without the editor's bars: to a picture file, or to paper.
void CopyScreenToFile(Editor& editor);
void CopyScreenToPrinter(Editor& editor);
/// Makes one animated picture of several pictures that the author chooses.
void ConvertImagesToAnim();

} // namespace ambrel
