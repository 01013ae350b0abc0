#pragma once

#include "engine/actors/Actor.h"

namespace ambrel {

/// An actor that plays a film, a sound or an animated picture. Pausing the actor also pauses the film, sound
/// or animation. If it was playing before, it continues together with the actor.
class AnimatedActor : public Actor {
public:
    /// Plays the film, sound or animation from the beginning. If it is already playing, nothing changes. If a
    /// film is paused, it continues.
    void AnimPlay() override;
    /// Pauses the film, sound or animation. If it is already paused, continues it.
    void AnimPause() override;
    void AnimStop() override;
    /// True if the film, sound or animation has started and has not ended yet. False after AnimPause(), but
    /// true while the whole actor is paused.
    bool IsPlaying() const override;
    bool HasFinished() override;

protected:
    using Actor::Actor;
    void OnPauseChanged() override { ApplyRequestedPlaybackState(); }

    /// True if the film, sound or animation is playing and not paused.
    bool IsPlayingUnpaused() const { return present_ == Run::Playing; }
    /// True if there is a film, sound or animation to play.
    virtual bool HasContentToPlay() const { return FirstObject(); }
    virtual bool PlayResumesPausedMedia() const { return false; }
    virtual void Begin() = 0;
    virtual void PauseOrContinue(bool held) = 0;
    virtual void Stop() = 0;
    /// True if the film, sound or animation has reached its end.
    virtual bool HasEnded() const = 0;

private:
    enum class Run { Stopped, Held, Playing };
    void RequestPlaybackState(Run wish);
    void ApplyRequestedPlaybackState();

    Run wanted_ = Run::Stopped;
    Run present_ = Run::Stopped;
};

} // namespace ambrel
