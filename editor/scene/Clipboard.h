#pragma once

#include <cstdint>
#include <memory>
#include <vector>

namespace ambrel {

class Editor;
class Vision;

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
        pastedActors_.clear();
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
    struct PastedActor {
        uint64_t serial = 0;
        int number = 0;   ///< 1 for the first copy in a scene, 2 for the next one
        double aside = 0; ///< distance from the original in pixels
    };
    /// The actors that were pasted since Copy() was called. Some of them may have been removed again, e.g. by
    /// undoing.
    std::vector<PastedActor> pastedActors_;
    /// How often the presentation had been saved in another folder when the actors were copied. Files may
    /// have got new names since, so this number is needed to correct the file names when pasting.
    size_t formerFolders_ = 0;
};

} // namespace ambrel
