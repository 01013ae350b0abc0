#pragma once

namespace ambrel {

class Editor;
class VisionChapter;

/// Asks the author where the missing files of all scenes are, or those of one scene. Must be called before
/// pictures of the scenes are made. Otherwise, they would show placeholders. Returns false if the author
/// cancels.
bool AskForMissingFiles(Editor& editor, const VisionChapter* only = nullptr);

} // namespace ambrel
