#pragma once

#include "platform/media/SoundOut.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <utility>

namespace ambrel::platform {

using Loudness = std::array<float, 2>; ///< a left and a right sample that may exceed the range of 16 bits

/// Keeps mixed sound within the range of 16 bits. If the sum is too loud, the volume is reduced a few
/// milliseconds before the peak and restored within a second. Quiet sound is unchanged.
class SoundLimiter {
public:
    static constexpr int SampleRate = 44100;
    /// Delay of the output in samples.
    static constexpr size_t Ahead = SampleRate / 200;

    SoundLimiter() { gains_.fill(Unchanged); }

    SoundSample LimitLoudness(const Loudness& newest) {
        const Loudness due = std::exchange(waiting_[place_], newest);
        sum_ -= std::exchange(gains_[place_], GainAfterSample(newest));
        sum_ += gains_[place_];
        place_ = (place_ + 1) % Ahead;
        // Reduce the volume by the mean of all values in `gains_`. Each value is low enough for this sample,
        // and the mean changes smoothly.
        const float gain = static_cast<float>(sum_) / Sum;
        return {Round(due[0] * gain), Round(due[1] * gain)};
    }

private:
    static constexpr int Unchanged = 1 << 20; ///< gain of unchanged sound; an integer, so that sums are exact
    static constexpr int Sum = Unchanged * static_cast<int>(Ahead);
    /// Increase of the gain for each sample after a loud passage.
    static constexpr int Recovery = Unchanged / SampleRate;

    static int16_t Round(float value) { return static_cast<int16_t>(std::lrint(value)); }

    /// Returns the gain for the newest sample. After a loud sample, the gain stays low until that sample has
    /// been returned.
    int GainAfterSample(const Loudness& sample) {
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
