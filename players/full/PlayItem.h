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

/// Properties that the player's window must have for a presentation, film or piece of music.
struct Stage {
    platform::Size size{}; ///< size of the picture in pixels; 0 for music
    bool scales = false;   ///< true if the picture is scaled to the size of the window
    bool centred = false;
    bool framed = true;
    bool hidesBar = false; ///< true if the control bar is hidden while the item plays
    /// True for full screen, false for a window. Not set if the user decides.
    std::optional<bool> fullScreen{};
};

/// A presentation, a film or a piece of music. The player controls all of them in the same way. Times are in
/// seconds.
class PlayItem {
public:
    virtual ~PlayItem() = default;

    virtual WString Title() const = 0;
    virtual Stage GetStage() const = 0;
    /// Shows the item on the screen. Called after the previous item has been removed.
    virtual void Enter() = 0;
    /// Called when the available part of the screen has a new size.
    virtual void FitIntoScreenArea(platform::Size) {}

    /// Starts playing, or continues. For presentations, this function only returns when they have ended.
    virtual void Play() = 0;
    /// Stops playing and returns to the start. A presentation only stops in the next pass of the main loop.
    virtual void Stop() = 0;
    virtual void Pause() = 0;
    virtual void Resume() = 0;
    /// True while the item plays or is paused.
    virtual bool IsPlaying() const = 0;
    virtual bool IsPaused() const = 0;
    virtual void Seek(double time) = 0;
    virtual double Time() const = 0;
    /// Length in seconds. 0 for presentations, because their length depends on the viewer. The player can
    /// only move presentations back to the start.
    virtual double Length() const = 0;

    /// Shows the next or the previous scene. Returns false if the item has no scenes or if this is not
    /// allowed.
    virtual bool Step(bool /*forward*/) { return false; }
    /// True if the viewer may neither skip a part nor start again.
    virtual bool IsSkippingForbidden() const { return false; }
    /// If `resting` is true, pauses picture and sound because the user has to answer a question. Otherwise,
    /// continues playing.
    virtual void PauseForQuestion(bool resting) = 0;
    virtual void SetLoop(bool) {}
    /// Sets volume, balance and speed. Only called for the item that is on the screen.
    virtual void SetSoundAndSpeed(const PlayLevels&) = 0;
};

} // namespace ambrel
