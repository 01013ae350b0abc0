#pragma once

#include "engine/host/Geometry.h"
#include "engine/host/WString.h"
#include "platform/Geometry.h"

#include <optional>

namespace ambrel {

/// How films and music run and sound.
struct PlayLevels {
    double volume = 1;    ///< from 0.0 to 1.0
    double balance = 0.5; ///< from 0.0, left, to 1.0, right
    double rate = 1;
};

/// What an item asks of the player's window.
struct Stage {
    platform::Size size{}; ///< none for music, which any window suits
    bool scales = false;   ///< the picture grows and shrinks with the window
    bool centred = false;
    bool framed = true;
    bool hidesBar = false;            ///< while it plays
    std::optional<bool> fullScreen{}; ///< the user decides where it is not set
};

/// One thing that the player plays. Who steers it need not know what it is. Times are seconds.
class PlayItem {
public:
    virtual ~PlayItem() = default;

    virtual WString Title() const = 0;
    virtual Stage GetStage() const = 0;
    /// Comes onto the screen, where it is alone now.
    virtual void Enter() = 0;
    /// The part of the screen that it may fill has this size now.
    virtual void FitInto(platform::Size) {}

    /// Goes on from where it stands. A presentation comes back from here when it has ended.
    virtual void Play() = 0;
    /// Ends it and goes back to its start. A presentation needs another pass for that.
    virtual void Stop() = 0;
    virtual void Pause() = 0;
    virtual void Resume() = 0;
    /// Also while it is paused.
    virtual bool IsPlaying() const = 0;
    virtual bool IsPaused() const = 0;
    virtual void Seek(double time) = 0;
    virtual double Time() const = 0;
    /// 0 for what takes as long as its viewer likes; that can only be led back to its start.
    virtual double Length() const = 0;

    /// Goes to the next or previous scene. False if it has no scenes or is locked.
    virtual bool Step(bool /*forward*/) { return false; }
    /// True if the viewer may not skip any part of it, or begin it anew.
    virtual bool IsLocked() const { return false; }
    /// While the user is asked something, picture and sound stand still.
    virtual void PauseForQuestion(bool resting) = 0;
    virtual void SetLoop(bool) {}
    /// Of the one on the screen.
    virtual void SetLevels(const PlayLevels&) = 0;
};

} // namespace ambrel
