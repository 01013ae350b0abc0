#pragma once

#include <memory>

namespace ambrel {

class Editor;
class Vision;

/// Cut, copy and paste: actors while a scene is edited, scenes in the storyboard.
class Clipboard {
public:
    explicit Clipboard(Editor& editor);
    ~Clipboard();

    void Copy();
    void Cut();
    /// Pasted actors move a little aside, unless `inPlace` is set.
    void Paste(bool inPlace = false);
    void Delete(bool isCut = false);
    void ClearCopyList();
    bool HasActors() const { return kind_ == Kind::Actors; }
    bool HasScenes() const { return kind_ == Kind::Scene; }
    /// Another presentation comes into the editor, for which copies have to bring all that they need.
    void PresentationCloses() { isFromHere_ = false; }

private:
    void PasteActors(bool inPlace);
    void PasteScene();
    std::unique_ptr<Vision> MakeCopy() const;

    enum class Kind { Nothing, Actors, Scene };

    Editor& editor_;
    Kind kind_ = Kind::Nothing;
    std::unique_ptr<Vision> copied_; ///< one scene, with what it needs: the original may be gone
    bool isFromHere_ = true;
    size_t formerFolders_ = 0; ///< FolderCount() of the FileNameTranslator at that time
};

} // namespace ambrel
