#pragma once

#include "engine/actors/SceneHost.h"
#include "engine/presentation/PresentationPassword.h"

namespace ambrel {

class Vision;
class VisionChapter;

/// Rules for playing a presentation.
struct PlayRules {
    // Keys that control playing, e.g. Escape. If a member is false, the key does not control playing, but is
    // only sent to the presentation's own actions.
    bool escapeStops = true;
    bool cursorKeysNavigate = true;
    bool spaceBarPauses = false;
    /// True if an error in a command or script ends the scene and is shown to the user.
    bool endsAtErrors = false;
};

/// Functions for loading and playing presentations that each program implements in its own way. The players
/// and the editor override them. The default implementations are for programs without a window.
class PlaybackHost {
public:
    virtual ~PlaybackHost() = default;

    /// Returns the PlaybackHost object that is currently used.
    static PlaybackHost& Installed();
    /// Sets the PlaybackHost object that is used from now on. Null restores the default.
    static void Install(PlaybackHost* host);

    // --- Loading presentations ---

    /// Called after the presentation's properties were read, but before its scenes, so that the window can be
    /// resized. Not called for presentations played within another one.
    virtual void OnPropertiesRead(Vision&) {}
    /// Called after a scene was read, but before its pictures are loaded.
    virtual void OnSceneRead(VisionChapter&) {}
    /// Shows the progress of loading. Called before each scene and at the end, even if loading fails. At the
    /// end, `done` equals `total`.
    virtual void ShowLoadProgress(int done, int total);
    /// True if scenes get new names while a presentation is loaded, so that no two scenes have the same name.
    virtual bool MakesSceneNamesUnique() const { return false; }
    /// Returns true if pictures, films and sounds are needed. If false, only the presentation file is
    /// unpacked from a packed presentation.
    virtual bool NeedsMediaFiles() const { return true; }
    virtual bool AsksPassword(PasswordMode mode) const {
        return mode == PasswordMode::ToEdit || mode == PasswordMode::ToPlay;
    }
    /// Asks the user for a password. Returns an empty text if the user cancels.
    virtual WString AskPassword();
    /// If true, the user must enter the password before the scenes are read. Without it, nothing is loaded.
    virtual bool AsksPasswordFirst() const { return false; }
    /// Called if the user did not know the password. The presentation is loaded anyway.
    virtual void OnPasswordRefused(Vision&) {}

    // --- Playing presentations ---

    /// Returns the object on which the scene is drawn. It is the parent of the objects of all actors. Returns
    /// null if there is no window.
    virtual GObject* View() { return nullptr; }
    /// Shows the canvas of the presentation in the middle of the window. The players scale it to the size of
    /// the window.
    virtual void ShowCentredCanvas() {}
    /// Called before a presentation plays, e.g. to hide the controls for editing. OnPlaybackEnd() is called
    /// afterwards.
    virtual void OnPlaybackBegin(Vision&) {}
    virtual void OnPlaybackEnd(Vision&) {}
    /// Returns the scene that is open in the editor. While nothing plays, scripts that belong to no scene
    /// change the actors of this scene.
    virtual const VisionChapter* EditedScene() const { return nullptr; }
    virtual PlayMode Mode() const { return {}; }
    /// Called in each pass of the main loop with the time since the start of the presentation, in hundredths
    /// of a second.
    virtual void ShowPlayTime(double) {}
};

} // namespace ambrel
