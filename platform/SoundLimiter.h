#pragma once

#include "platform/SoundOut.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <utility>

namespace ambrel::platform {

using Loudness = std::array<float, 2>; ///< a sample before it is known to fit

/// Brings a mixture into the range of samples. Where it is too loud, all becomes softer a few milliseconds
/// ahead, and half a second later it is as before. What fits passes unchanged.
class SoundLimiter {
public:
    static constexpr int SampleRate = 44100;
    /// What goes in comes out as many samples later.
    static constexpr size_t Ahead = SampleRate / 200;

    SoundLimiter() { gains_.fill(Unchanged); }

    SoundSample Limit(const Loudness& newest) {
        const Loudness due = std::exchange(waiting_[place_], newest);
        sum_ -= std::exchange(gains_[place_], NextGain(newest));
        sum_ += gains_[place_];
        place_ = (place_ + 1) % Ahead;
        // None of these gains is too much for the sample that is due, and their mean changes smoothly.
        const float gain = static_cast<float>(sum_) / Sum;
        return {Round(due[0] * gain), Round(due[1] * gain)};
    }

private:
    static constexpr int Unchanged = 1 << 20; ///< whole numbers, whose sum stays exact
    static constexpr int Sum = Unchanged * static_cast<int>(Ahead);
    static constexpr int Recovery = Unchanged / SampleRate; ///< from half the loudness in half a second

    static int16_t Round(float value) { return static_cast<int16_t>(std::lrint(value)); }

    /// Stays at what the loudest sample needs until that one is out.
    int NextGain(const Loudness& sample) {
        constexpr float Loudest = 32767;
        const auto [low, high] = std::minmax(sample[0], sample[1]);
        const float peak = std::max(high, -1 - low);
        const int fitting = peak > Loudest ? static_cast<int>(Unchanged * (Loudest / peak)) : Unchanged;
        if (fitting < Unchanged && fitting <= gain_ + Recovery * static_cast<int>(Ahead)) {
            gain_ = std::min(gain_, fitting);
            hold_ = Ahead;
        } else if (hold_ > 0) {
            --hold_;
        } else {
            gain_ = std::min(gain_ + Recovery, Unchanged);
        }
        return gain_;
    }

    std::array<Loudness, Ahead> waiting_{};
    std::array<int, Ahead> gains_;
    size_t place_ = 0;
    int sum_ = Sum;
    int gain_ = Unchanged;
    size_t hold_ = 0;
};

} // namespace ambrel::platform
