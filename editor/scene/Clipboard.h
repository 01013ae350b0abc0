#pragma once

#include <map>
#include <memory>

namespace ambrel {

class Editor;
class Vision;
class VisionChapter;

/// Cut, copy and paste: actors while a scene is edited, scenes in the storyboard.
class Clipboard {
public:
    explicit Clipboard(Editor& editor);
    ~Clipboard();

    void Copy();
    void Cut();
    /// In the scene of the original, pasted actors move a little aside, unless `inPlace` is set. In another
    /// scene, only further pastes do. There, all of them come to lie in front.
    void Paste(bool inPlace = false);
    void Delete(bool isCut = false);
    void ClearCopyList();
    bool HasActors() const { return kind_ == Kind::Actors; }
    bool HasScenes() const { return kind_ == Kind::Scene; }
    /// Another presentation comes into the editor, for which copies have to bring all that they need.
    void PresentationCloses() {
        isFromHere_ = false;
        pastes_.clear();
    }

private:
    void PasteActors(bool inPlace);
    void PasteScene();
    std::unique_ptr<Vision> MakeCopy() const;

    enum class Kind { Nothing, Actors, Scene };

    Editor& editor_;
    Kind kind_ = Kind::Nothing;
    std::unique_ptr<Vision> copied_; ///< one scene, with what it needs: the original may be gone
    bool isFromHere_ = true;
    /// What has been pasted into a scene since the last copy.
    struct Pastes {
        int count = 0;
        double aside = 0; ///< in pixels, of the last paste
    };
    std::map<const VisionChapter*, Pastes> pastes_;
    size_t formerFolders_ = 0; ///< FolderCount() of the FileNameTranslator at that time
};

} // namespace ambrel
