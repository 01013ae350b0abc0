#pragma once

namespace ambrel {

class Editor;
class VisionChapter;

/// If files of the presentation cannot be found, asks the author where they are. If `only` is given, asks
/// only for the files of this scene. Returns false if the author cancels.
///
/// Must be called before pictures of the scenes are made. Otherwise, the pictures would contain placeholders.
bool AskForMissingFiles(Editor& editor, const VisionChapter* only = nullptr);

} // namespace ambrel
