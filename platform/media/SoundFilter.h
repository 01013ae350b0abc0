#pragma once

#include "platform/media/SoundLimiter.h"

#include <cstddef>
#include <memory>
#include <vector>

namespace ambrel::platform {

/// Changes the sample rate of a sound by calculating values between its samples. Removes frequencies that are
/// too high for the new rate, because they would be heard as wrong tones.
class SoundFilter {
public:
    /// Largest possible value of FilterSamplesPerSide().
    static constexpr ptrdiff_t FarthestReach = 1600;

    /// Returns the filter for a change of the sample rate. `step` is the number of original samples for each
    /// new sample. Filters are cached, because creating one takes some milliseconds.
    static std::shared_ptr<const SoundFilter> For(double step);
    explicit SoundFilter(double width);

    /// Returns how many samples At() needs before a position. It needs the same number after it.
    ptrdiff_t FilterSamplesPerSide() const { return reach_; }
    /// Calculates the sound between two samples. `offset` is the distance from the left sample, from 0 to 1.
    /// `samples` points to the first of the FilterSamplesPerSide() samples on the left side. The same number
    /// must follow on the right side.
    Loudness At(const Loudness* samples, float offset) const;

private:
    ptrdiff_t reach_;
    size_t phases_; ///< number of positions between two samples for which weights are stored
    std::vector<float> weights_;
};

} // namespace ambrel::platform
