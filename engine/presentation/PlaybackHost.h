#pragma once

#include "engine/actors/SceneHost.h"
#include "engine/presentation/PresentationPassword.h"

namespace ambrel {

class Vision;
class VisionChapter;

/// How a presentation is played. One that plays inside another keeps to the rules of the outer one, and
/// ignores its own keys besides.
struct PlayRules {
    // Otherwise the keys are events for its programs.
    bool escapeStops = true;
    bool cursorKeysNavigate = true;
    bool spaceBarPauses = false;
    /// A failing command or script ends its scene, and the user is told.
    bool endsAtErrors = false;
};

/// How a program differs from others in loading and playing presentations. The players and the editor derive
/// theirs; this one suits a program without any window of its own.
class PlaybackHost {
public:
    virtual ~PlaybackHost() = default;

    /// The host that presentations ask.
    static PlaybackHost& Installed();
    /// Null puts the plain one back.
    static void Install(PlaybackHost* host);

    // Loading

    /// The presentation's properties are known, its scenes not yet: the time to give the window its form.
    /// Not called for a presentation that plays inside another.
    virtual void PropertiesRead(Vision&) {}
    /// The scene's pictures are not loaded yet.
    virtual void SceneRead(VisionChapter&) {}
    /// Called before each scene while a file loads, and at the end, also of a load that fails, with `done`
    /// equal to `total`. Shows a bar.
    virtual void ShowLoadProgress(int done, int total);
    /// Gives scenes that share a name different ones.
    virtual bool MakesSceneNamesUnique() const { return false; }
    /// Otherwise, of a packed presentation only its own file is unpacked.
    virtual bool NeedsMedia() const { return true; }
    virtual bool AsksPassword(PasswordMode mode) const {
        return mode == PasswordMode::ToEdit || mode == PasswordMode::ToPlay;
    }
    /// Lets the user type a password; empty when he gives up.
    virtual WString AskPassword();
    /// Such a program asks for the password before the scenes are read, and loads nothing without it.
    virtual bool AsksPasswordFirst() const { return false; }
    /// The user did not know the password of the presentation, which is loaded all the same.
    virtual void PasswordRefused(Vision&) {}

    // Playing

    /// The parent of every actor's object; null without a window.
    virtual GObject* View() { return nullptr; }
    /// Shows the canvas at its own size in the middle of the view.
    virtual void CentreView() {}
    /// Around a whole presentation: the time to put away what belongs to editing, and to bring it back.
    virtual void PlayBegins(Vision&) {}
    virtual void PlayEnded(Vision&) {}
    /// Scripts that belong to no scene act on this one while nothing plays.
    virtual const VisionChapter* EditedScene() const { return nullptr; }
    virtual PlayMode Mode() const { return {}; }
    /// Once in each pass, in hundredths of a second since the presentation began.
    virtual void ShowPlayTime(double) {}
};

} // namespace ambrel
