#pragma once

#include <map>
#include <memory>

namespace ambrel {

class Editor;
class Vision;
class VisionChapter;

/// Cut, copy and paste for actors, and in the storyboard for scenes.
class Clipboard {
public:
    explicit Clipboard(Editor& editor);
    ~Clipboard();

    void Copy();
    void Cut();
    /// Pastes the copied actors or the copied scene. If `inPlace` is false, actors are moved a little, so
    /// that they do not cover the originals.
    void Paste(bool inPlace = false);
    void Delete(bool isCut = false);
    void ClearCopyList();
    bool HasActors() const { return kind_ == Kind::Actors; }
    bool HasScenes() const { return kind_ == Kind::Scene; }
    /// Must be called when the author opens another presentation. The scripts of the copied actors do not
    /// exist there, so Paste() will add them, too.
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
    /// The copied actors or the copied scene. They are stored in a presentation with one scene, which also
    /// contains the scripts that they need.
    std::unique_ptr<Vision> copied_;
    bool isFromHere_ = true;
    /// How often the copied actors were pasted into a scene.
    struct Pastes {
        int count = 0;
        double aside = 0; ///< distance of the last pasted copy from the original, in pixels
    };
    std::map<const VisionChapter*, Pastes> pastes_;
    /// How often the presentation had been saved in another folder when the actors were copied. Files may
    /// have got new names since, so this number is needed to correct the file names when pasting.
    size_t formerFolders_ = 0;
};

} // namespace ambrel
