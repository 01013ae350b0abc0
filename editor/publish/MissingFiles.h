#pragma once

namespace ambrel {

class Editor;
class VisionChapter;

/// For pictures of all scenes, or of one, which would show a placeholder: asks for the files that are
/// missing. False when the author rather gives up than go on without them.
bool FindMissingFiles(Editor& editor, const VisionChapter* only = nullptr);

} // namespace ambrel
