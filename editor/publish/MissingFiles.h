#pragma once

namespace ambrel {

class Editor;
class VisionChapter;

/// Asks the author where missing files of the presentation are, or only those of the scene `only`. Must be
/// called before pictures of the scenes are made. Otherwise, the pictures would contain placeholders. Returns
/// false if the author cancels.
bool AskForMissingFiles(Editor& editor, const VisionChapter* only = nullptr);

} // namespace ambrel
