#include "engine/actors/AnimatedActor.h"

#include <algorithm>
#include <utility>

namespace ambrel {

void AnimatedActor::AnimPlay() {
    if (!HasContentToPlay() || IsPlaying()) return;
    if (wanted_ != Run::Held || !PlayResumesPausedMedia()) RequestPlaybackState(Run::Stopped);
    RequestPlaybackState(Run::Playing);
}

void AnimatedActor::AnimPause() {
    if (IsPlaying()) {
        RequestPlaybackState(Run::Held);
    } else if (wanted_ == Run::Held) {
        RequestPlaybackState(Run::Playing);
    }
}

void AnimatedActor::AnimStop() {
    RequestPlaybackState(Run::Stopped);
}

bool AnimatedActor::IsPlaying() const {
    return wanted_ == Run::Playing && (present_ == Run::Stopped || !HasEnded());
}

bool AnimatedActor::HasFinished() {
    if (wanted_ != Run::Playing || IsPlaying()) return false;
    wanted_ = present_ = Run::Stopped;
    return true;
}

void AnimatedActor::RequestPlaybackState(Run wish) {
    wanted_ = wish;
    ApplyRequestedPlaybackState();
}

void AnimatedActor::ApplyRequestedPlaybackState() {
    Run next = wanted_;
    // While the actor is paused, a film that is playing is paused, too. A film that has not started yet stays
    // stopped.
    if (next == Run::Held || pauseBits != 0) next = std::min(next, std::min(present_, Run::Held));
    if (next == present_) return;
    const Run before = std::exchange(present_, next);
    if (next == Run::Stopped) {
        Stop();
    } else if (before == Run::Stopped) {
        Begin();
    } else {
        PauseOrContinue(next == Run::Held);
    }
}

} // namespace ambrel
