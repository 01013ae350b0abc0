#pragma once

#include "platform/Clock.h"

#include <algorithm>
#include <limits>

namespace ambrel::platform {

/// How far a sound would have been heard, where nobody plays it. In seconds.
class SoundClock {
public:
    explicit SoundClock(double length = 0, bool loop = false)
        : length_(loop ? std::numeric_limits<double>::infinity() : length) {}

    double Heard() const {
        if (!playing_) return heard_;
        return std::min(length_, heard_ + (Clock::Current().Seconds() - since_) * rate_);
    }
    /// What is known but not yet heard.
    double Waiting() const { return length_ - Heard(); }
    bool IsRunning() const { return playing_; }

    void Play() { Go(true, rate_); }
    void Pause() { Go(false, rate_); }
    void SetRate(double rate) { Go(playing_, rate); }
    void Append(double length) {
        Go(playing_, rate_);
        length_ += length;
    }

    /// Playing goes on with what is appended next.
    void Clear() {
        heard_ = length_ = 0;
        since_ = Clock::Current().Seconds();
    }

private:
    void Go(bool playing, double rate) {
        heard_ = Heard();
        since_ = Clock::Current().Seconds();
        playing_ = playing;
        rate_ = rate;
    }

    double length_;
    double heard_ = 0;
    double since_ = 0;
    double rate_ = 1;
    bool playing_ = false;
};

/// The same for a whole sound.
struct SilentVoice {
    double length = 0;
    SoundClock clock{};

    void Play(bool loop) {
        clock = SoundClock(length, loop);
        clock.Play();
    }
    void Stop() { clock = SoundClock(); }
    /// A paused sound has not ended.
    bool IsPlaying() const { return clock.Waiting() > 0; }
};

} // namespace ambrel::platform
