#pragma once

#include "engine/actors/Actor.h"

namespace ambrel {

/// An actor with something that runs: a film, a sound, an animated picture. Commands only say what is wanted
/// of it. Whether it runs follows from that and from what pauses the actor.
class AnimatedActor : public Actor {
public:
    /// From the beginning, unless it plays already. Films that are held go on.
    void AnimPlay() override;
    /// Holds what plays, and lets it go on.
    void AnimPause() override;
    void AnimStop() override;
    /// Also while the actor is paused.
    bool IsPlaying() const override;
    bool HasFinished() override;

protected:
    using Actor::Actor;
    void PausesChanged() override { FollowWish(); }

    /// It goes on at this moment.
    bool Runs() const { return present_ == Run::Playing; }
    /// There is something that can run.
    virtual bool CanRun() const { return FirstObject(); }
    virtual bool PlayEndsHold() const { return false; }
    virtual void Begin() = 0;
    virtual void Hold(bool held) = 0;
    virtual void Stop() = 0;
    /// It has come to its end by itself.
    virtual bool HasEnded() const = 0;

private:
    enum class Run { Stopped, Held, Playing };
    void Want(Run wish);
    void FollowWish();

    Run wanted_ = Run::Stopped;
    Run present_ = Run::Stopped;
};

} // namespace ambrel
