/*
 * Calculates sound between stored samples with a low-pass filter, a sine wave that fades out under
 * a Kaiser window. The constructor tabulates the weights for evenly spaced positions between two
 * samples, and At blends the two nearest tables. For shares finished filters between callers,
 * because building the tables is slow compared with using them.
 */
#include "platform/media/SoundFilter.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <map>
#include <mutex>
#include <numbers>

namespace ambrel::platform {

namespace {

// Parameters of the filter. Frequencies up to 88 % of the highest possible one stay unchanged, and higher
// ones are removed.
constexpr double Crossings = 48, Cutoff = 0.94, Steepness = 9;
// Leaves room for rounding in the constructor, so that reach_ stays below FarthestReach.
constexpr double Widest = SoundFilter::FarthestReach / Crossings - 1;

// The missing scale factor does not matter, because the constructor divides the weights by their
// sum.
double Window(double place) {
    return std::abs(place) < 1 ? std::cyl_bessel_i(0, Steepness * std::sqrt(1 - place * place)) : 0;
}

double Wave(double place) {
    const double angle = std::numbers::pi * Cutoff * place;
    return angle == 0 ? 1 : std::sin(angle) / angle;
}

using Lanes = float __attribute__((vector_size(16)));

Lanes Load(const float* from) {
    Lanes lanes;
    std::memcpy(&lanes, from, sizeof lanes);
    return lanes;
}

} // namespace

// Steps below 1 share the filter of width 1. Clearing the full cache does not harm filters in use,
// because their callers share ownership.
std::shared_ptr<const SoundFilter> SoundFilter::For(double step) {
    static std::mutex mutex;
    static std::map<double, std::shared_ptr<const SoundFilter>> filters;
    constexpr size_t Most = 16; // limits the cache, because a speed slider creates many different filters
    const double width = std::clamp(step, 1.0, Widest);
    const std::lock_guard lock(mutex);
    if (const auto found = filters.find(width); found != filters.end()) return found->second;
    if (filters.size() >= Most) filters.clear();
    return filters[width] = std::make_shared<SoundFilter>(width);
}

// The reach is even, so the number of weights is a multiple of four, as the loop in At() needs.
// Width 1 gives 96 weights and 256 phases, width 1.5 gives 144 and 171.
SoundFilter::SoundFilter(double width)
    : reach_(static_cast<ptrdiff_t>(std::ceil(Crossings * width / 2)) * 2),
      phases_(static_cast<size_t>(std::ceil(256 / width))) {
    const auto count = static_cast<size_t>(2 * reach_);
    // Calculate weights for one position more than needed, because `offset` in At() may be rounded up to 1.
    weights_.resize((phases_ + 2) * count);
    for (size_t phase = 0; phase < phases_ + 2; ++phase) {
        float* const weights = &weights_[phase * count];
        double sum = 0;
        for (size_t i = 0; i < count; ++i) {
            // Sample reach_ - 1 lies at offset 0. With width 1 and offset 0.5, it is at -0.5 and
            // the next one at 0.5.
            const double place = (static_cast<double>(i) - static_cast<double>(reach_ - 1) -
                                  static_cast<double>(phase) / static_cast<double>(phases_)) /
                                 width;
            const double weight = Wave(place) * Window(place / Crossings);
            weights[i] = static_cast<float>(weight);
            sum += weight;
        }
        for (size_t i = 0; i < count; ++i) weights[i] /= static_cast<float>(sum);
    }
}

// `samples` points to the first of 2 * reach_ samples, and `offset` must be from 0 to 1. With 256
// phases, offset 0.3 gives 76.8, i.e. 20 % of table 76 and 80 % of table 77.
Loudness SoundFilter::At(const Loudness* samples, float offset) const {
    const auto count = static_cast<size_t>(2 * reach_);
    const float place = offset * static_cast<float>(phases_);
    const auto phase = static_cast<size_t>(place);
    const float between = place - static_cast<float>(phase);
    const float* const before = &weights_[phase * count];
    const float* const behind = before + count;
    Lanes even{}, odd{}; // each contains four sums: left, right, left, right
    for (size_t i = 0; i < count; i += 4) {
        const Lanes near = Load(before + i);
        const Lanes weights = near + between * (Load(behind + i) - near);
        // Doubles each weight, because left and right of a sample need the same one.
        even += __builtin_shufflevector(weights, weights, 0, 0, 1, 1) * Load(samples[i].data());
        odd += __builtin_shufflevector(weights, weights, 2, 2, 3, 3) * Load(samples[i + 2].data());
    }
    const Lanes sum = even + odd;
    return {sum[0] + sum[2], sum[1] + sum[3]};
}

} // namespace ambrel::platform
