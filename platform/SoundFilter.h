#pragma once

#include "platform/SoundLimiter.h"

#include <cstddef>
#include <memory>
#include <vector>

namespace ambrel::platform {

/// Tells how a sound goes between its samples. Of what is too high for the samples that are made of it, which
/// would come back as other tones, less than a ten thousandth is left.
class SoundFilter {
public:
    /// The most samples before a place, and behind it, that are needed for it.
    static constexpr ptrdiff_t FarthestReach = 1600;

    /// For places that lie so many samples apart. Shared, as making one takes some milliseconds.
    static std::shared_ptr<const SoundFilter> For(double step);
    explicit SoundFilter(double width);

    /// Samples before a place, and as many behind it.
    ptrdiff_t Reach() const { return reach_; }
    /// `offset`, from 0 to 1, counts from the last of the samples before the place. The first of them and
    /// as many as there are on both sides begin at `samples`.
    Loudness At(const Loudness* samples, float offset) const;

private:
    ptrdiff_t reach_;
    size_t phases_; ///< places between two samples for which there are weights; others lie between them
    std::vector<float> weights_;
};

} // namespace ambrel::platform
