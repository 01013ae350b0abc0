#pragma once

#include "engine/host/Geometry.h"
#include "engine/host/WString.h"
#include "platform/Geometry.h"

#include <optional>

namespace ambrel {

/// Volume, balance and speed of films and music.
struct PlayLevels {
    double volume = 1;    ///< from 0 to 1
    double balance = 0.5; ///< from 0 (left) to 1 (right)
    double rate = 1;
};

/// What a presentation or film requires from the player's window.
struct Stage {
    platform::Size size{}; ///< size of the picture in pixels; 0 for music
    bool isMedia = false;  ///< true for films and music, false for presentations
    bool centred = false;
    bool framed = true;
    bool hidesBar = false; ///< true if the control bar is hidden during this presentation
    /// True if the full screen is required, false if a window is required. Has no value if the user can
    /// choose.
    std::optional<bool> fullScreen{};
};

/// A presentation, a film or a piece of music that the player has loaded. Times are in seconds.
class PlayItem {
public:
    virtual ~PlayItem() = default;

    virtual WString Title() const = 0;
    virtual Stage GetStage() const = 0;
    /// Makes the presentation or film visible. The previous one has already been removed.
    virtual void Enter() = 0;
    /// Called when the size of the area for the picture has changed.
    virtual void FitIntoScreenArea(platform::Size) {}

    /// Starts or continues playing. For a presentation, this function returns when the presentation has
    /// ended.
    virtual void Play() = 0;
    /// Ends playing and returns to the start. A presentation does not end at once, but in the next pass of
    /// the main loop.
    virtual void Stop() = 0;
    virtual void Pause() = 0;
    virtual void Resume() = 0;
    /// True while it is playing, and also while it is paused.
    virtual bool IsPlaying() const = 0;
    virtual bool IsPaused() const = 0;
    virtual void Seek(double time) = 0;
    virtual double Time() const = 0;
    /// Duration in seconds. 0 for presentations, because their duration depends on the viewer.
    virtual double Length() const = 0;

    /// Plays the next scene if `forward` is true, otherwise the previous one. Returns false if there are no
    /// scenes, or if the presentation does not allow this.
    virtual bool Step(bool /*forward*/) { return false; }
    /// True if the presentation does not allow the viewer to skip parts or to start again.
    virtual bool IsSkippingForbidden() const { return false; }
    /// Pauses playing if `resting` is true, because the user must answer a question. Otherwise, continues
    /// playing.
    virtual void PauseForQuestion(bool resting) = 0;
    virtual void SetLoop(bool) {}
    /// Sets volume, balance and speed.
    virtual void SetSoundAndSpeed(const PlayLevels&) = 0;
};

} // namespace ambrel
