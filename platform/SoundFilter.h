#pragma once

#include "platform/SoundLimiter.h"

#include <cstddef>
#include <memory>
#include <vector>

namespace ambrel::platform {

/// Interpolates between samples to change the sample rate. Frequencies that are too high for the new rate,
/// which would be heard as wrong tones, are reduced to less than a ten thousandth.
class SoundFilter {
public:
    /// Largest possible value of FilterSamplesPerSide().
    static constexpr ptrdiff_t FarthestReach = 1600;

    /// Returns the filter for a change of the sample rate. `step` is the number of original samples for each
    /// new sample. Filters are cached, because creating one takes some milliseconds.
    static std::shared_ptr<const SoundFilter> For(double step);
    explicit SoundFilter(double width);

    /// Returns the number of samples needed on either side of a position.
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
