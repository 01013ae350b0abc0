#include "engine/actors/AnimatedActor.h"

#include <algorithm>
#include <utility>

namespace ambrel {

void AnimatedActor::AnimPlay() {
    if (!CanRun() || IsPlaying()) return;
    if (wanted_ != Run::Held || !PlayEndsHold()) Want(Run::Stopped);
    Want(Run::Playing);
}

void AnimatedActor::AnimPause() {
    if (IsPlaying()) {
        Want(Run::Held);
    } else if (wanted_ == Run::Held) {
        Want(Run::Playing);
    }
}

void AnimatedActor::AnimStop() {
    Want(Run::Stopped);
}

bool AnimatedActor::IsPlaying() const {
    return wanted_ == Run::Playing && (present_ == Run::Stopped || !HasEnded());
}

bool AnimatedActor::HasFinished() {
    if (wanted_ != Run::Playing || IsPlaying()) return false;
    wanted_ = present_ = Run::Stopped;
    return true;
}

void AnimatedActor::Want(Run wish) {
    wanted_ = wish;
    FollowWish();
}

void AnimatedActor::FollowWish() {
    Run next = wanted_;
    // While the actor is paused, a film or animation that has not started yet must not start.
    if (next == Run::Held || pauseBits != 0) next = std::min(next, std::min(present_, Run::Held));
    if (next == present_) return;
    const Run before = std::exchange(present_, next);
    if (next == Run::Stopped) {
        Stop();
    } else if (before == Run::Stopped) {
        Begin();
    } else {
        Hold(next == Run::Held);
    }
}

} // namespace ambrel
