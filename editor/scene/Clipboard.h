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
    /// Pastes the copied actors or the copied scene. Actors are moved a little aside, so that they do not
    /// cover the original. If `inPlace` is set, they get the position of the original. If actors are pasted
    /// into another scene, they are in front of all others.
    void Paste(bool inPlace = false);
    void Delete(bool isCut = false);
    void ClearCopyList();
    bool HasActors() const { return kind_ == Kind::Actors; }
    bool HasScenes() const { return kind_ == Kind::Scene; }
    /// Must be called when another presentation replaces the open one. The copied actors or scenes may need
    /// scripts of the old presentation. From then on, these scripts are pasted, too.
    void DetachCopiesFromPresentation() {
        isFromHere_ = false;
        pastes_.clear();
    }

private:
    void PasteActors(bool inPlace);
    void PasteScene();
    std::unique_ptr<Vision> CopyClipboardContents() const;

    enum class Kind { Nothing, Actors, Scene };

    Editor& editor_;
    Kind kind_ = Kind::Nothing;
    /// The copied actors or the copied scene, as a presentation with a single scene. It also contains
    /// everything that they need, e.g. scripts, because the original may be deleted.
    std::unique_ptr<Vision> copied_;
    bool isFromHere_ = true;
    /// How often actors were pasted into a scene since the last Copy.
    struct Pastes {
        int count = 0;
        double aside = 0; ///< distance of the last pasted copy from the original, in pixels
    };
    std::map<const VisionChapter*, Pastes> pastes_;
    size_t formerFolders_ = 0; ///< value of FileNameTranslator::FolderCount() at the last Copy
};

} // namespace ambrel
