#pragma once

#include "editor/scene/CopyNames.h"

#include <memory>
#include <vector>

namespace ambrel {

class Actor;
class Editor;
class VisionChapter;

/// Cut, copy and paste: actors while a scene is edited, scenes in the storyboard.
class Clipboard {
public:
    explicit Clipboard(Editor& editor);
    ~Clipboard();

    void Copy();
    void Cut();
    /// Pasted actors move a little aside, unless `inPlace` is set.
    void Paste(bool inPlace = false);
    void Delete();
    void ClearCopyList();
    bool HasActors() const { return !copyActors_.empty(); }
    bool HasScenes() const { return !copyChapters_.empty(); }

private:
    void PasteActors(bool inPlace);
    void PasteScenes();

    Editor& editor_;
    std::vector<std::unique_ptr<Actor>> copyActors_;
    WString copyScene_; ///< from which they come
    std::vector<std::unique_ptr<VisionChapter>> copyChapters_;
    ScriptTexts copyScripts_; ///< of either: the originals may be gone when they are pasted
};

} // namespace ambrel
