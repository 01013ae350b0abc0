#include "platform/media/SoundMixer.h"

#include <algorithm>
#include <atomic>
#include <cmath>
#include <utility>

namespace ambrel::platform {

namespace {

constexpr float FadingSamples = 256;

using Samples = std::chrono::duration<int64_t, std::ratio<1, SoundLimiter::SampleRate>>;

std::atomic<float> overallGain[] = {1, 1}; ///< for the left and the right side

/// Returns the change per sample, if the volume changes from `from` to `to` within `count` samples.
Loudness Slope(const Loudness& from, const Loudness& to, size_t count) {
    const auto steps = static_cast<float>(count);
    return {(to[0] - from[0]) / steps, (to[1] - from[1]) / steps};
}

} // namespace

void SetOverallGain(const SoundGain& gain) {
    overallGain[0] = gain.left;
    overallGain[1] = gain.right;
}

void SoundSource::MixInto(std::vector<Loudness>& mixture, std::vector<Loudness>& nearby) {
    lastPosition = position;
    const Loudness wanted{gain.left, gain.right};
    if (IsAtSoundStart()) presence = playing ? 1 : 0;
    if (IsAtSoundStart() || presence == 0) heardGain = wanted;
    const size_t count = PlayableSampleCount(mixture.size());
    if (playing && isStream) late += static_cast<double>(mixture.size() - count) * Step();
    if (Left() <= 0 && !loop) presence = 0; // no sound is left; if more arrives, it fades in
    if (count == 0) return;
    const double step = Step(), size = static_cast<double>(samples->size());
    if (loop) position = std::fmod(position, size);
    const auto first = static_cast<ptrdiff_t>(position);
    const ptrdiff_t before = filter ? filter->FilterSamplesPerSide() - 1 : 0,
                    behind = filter ? filter->FilterSamplesPerSide() + 1 : 1;
    const double length = static_cast<double>(count) * step;
    CopySamples(first - before, static_cast<size_t>(before + behind) + static_cast<size_t>(length) + 1,
                nearby);

    const Loudness slope = Slope(heardGain, wanted, mixture.size());
    const float fading = (playing ? 1 : -1) / FadingSamples;
    for (size_t i = 0; i < count; ++i) {
        const double place = position - static_cast<double>(first) + static_cast<double>(i) * step;
        const auto index = static_cast<size_t>(place);
        Loudness sample = filter ? filter->At(&nearby[index], static_cast<float>(place - std::floor(place)))
                                 : nearby[index];
        if (gain.isPlaced) sample[0] = sample[1] = (sample[0] + sample[1]) / 2;
        presence = std::clamp(presence + fading, 0.0f, 1.0f);
        for (const int side : {0, 1}) {
            heardGain[side] += slope[side];
            mixture[i][side] += sample[side] * heardGain[side] * presence;
        }
    }
    heardGain = wanted;
    position = loop ? position + length : std::min(position + length, size);
}

/// Returns for how many of the wanted samples this source has data.
size_t SoundSource::PlayableSampleCount(size_t wanted) const {
    const double step = Step();
    if (samples->empty() || step <= 0) return 0;
    if (!playing) wanted = std::min(wanted, static_cast<size_t>(std::ceil(presence * FadingSamples)));
    return loop ? wanted
                : static_cast<size_t>(std::min(static_cast<double>(wanted), std::ceil(Left() / step)));
}

/// Copies samples. Before the start and after the end of the sound, adds silence. A looped sound continues at
/// its other end instead.
void SoundSource::CopySamples(ptrdiff_t first, size_t count, std::vector<Loudness>& out) const {
    out.resize(count);
    const auto size = static_cast<ptrdiff_t>(samples->size());
    ptrdiff_t index = loop ? (first % size + size) % size : first;
    for (Loudness& sample : out) {
        const bool isThere = index >= 0 && index < size;
        const SoundSample& from = isThere ? (*samples)[static_cast<size_t>(index)] : SoundSample{};
        sample = {static_cast<float>(from[0]), static_cast<float>(from[1])};
        if (++index == size && loop) index = 0;
    }
}

void SoundSource::SkipMixedSamples(int64_t count) {
    if (playing) Advance(static_cast<double>(count) * Step());
    presence = playing ? 1 : 0;
    heardGain = {gain.left, gain.right};
    lastPosition = position;
}

void SoundSource::Advance(double count) {
    if (isStream) late += std::max(count - Left(), 0.0);
    const auto size = static_cast<double>(samples->size());
    position = loop && size > 0 ? std::fmod(position + count, size) : std::min(position + count, size);
}

std::unique_lock<std::mutex> SoundMixer::Lock() {
    // If no device has requested a buffer for this time, there is no working sound device. The sounds then
    // advance by the clock.
    constexpr std::chrono::milliseconds Patience(300);
    std::unique_lock lock(mutex_);
    const Clock::time_point now = Now();
    if (isAsked_ && now - mixed_ < Patience) return lock;
    isAsked_ = false;
    if (due_ - now > Patience) due_ = now; // correct the time if the program has switched to another clock
    const auto passed = std::chrono::duration_cast<Samples>(now - due_);
    if (passed.count() <= 0) return lock;
    for (const std::shared_ptr<SoundSource>& source : sources_) source->SkipMixedSamples(passed.count());
    due_ += std::chrono::duration_cast<Clock::duration>(passed);
    return lock;
}

std::shared_ptr<SoundSource> SoundMixer::Add(SoundSource source) {
    if (source.Step() != 1) source.filter = SoundFilter::For(source.Step());
    const auto lock = Lock();
    return AddToMixture(std::move(source));
}

void SoundMixer::FadeOut(const SoundSource& source) {
    if (source.IsAtSoundStart() || source.presence == 0 || source.Left() <= 0) return;
    AddToMixture(source)->playing = false;
}

void SoundMixer::SkipWithoutClick(SoundSource& source, double count) {
    FadeOut(source);
    source.Advance(count);
    source.lastPosition += count;
    source.presence = 0;
}

/// Adds a source to the mixture. Also removes sources that have ended. This is done here because the thread
/// of the sound device has no time for it.
std::shared_ptr<SoundSource> SoundMixer::AddToMixture(SoundSource source) {
    std::erase_if(sources_, [](const std::shared_ptr<SoundSource>& old) {
        return old.use_count() == 1 && (old->presence == 0 || old->Left() <= 0 || old->rate <= 0);
    });
    return sources_.emplace_back(std::make_shared<SoundSource>(std::move(source)));
}

/// Returns how many samples the device has missed since the last call, e.g. because the machine was busy. A
/// single late buffer is normal, so samples only count as missed if several buffers in a row are late. The
/// result is negative if an earlier result was too high.
int64_t SoundMixer::MeasureLostSamples(size_t count) {
    constexpr std::chrono::milliseconds Noticed(12);
    constexpr Clock::duration Drift = std::chrono::microseconds(12); // tolerance for inexact clocks
    pace_.late[pace_.pieces++ % pace_.late.size()] = Now() - due_;
    due_ += std::chrono::duration_cast<Clock::duration>(Samples(count));
    if (pace_.pieces < pace_.late.size()) return 0;
    const Clock::duration least = *std::ranges::min_element(pace_.late);
    if (!pace_.usual) pace_.usual = least;
    const Clock::duration lost = least - *pace_.usual;
    const bool isNoticed = std::chrono::abs(lost) >= Noticed;
    const Clock::duration change = isNoticed ? lost : std::clamp(lost, -Drift, Drift);
    due_ += change;
    for (Clock::duration& late : pace_.late) late -= change;
    return isNoticed ? std::chrono::duration_cast<Samples>(lost).count() : 0;
}

/// Skips the sound that the device has missed. Otherwise, the music would stay behind the pictures that are
/// synchronised with it.
void SoundMixer::SkipLostSamples(int64_t lost) {
    for (const std::shared_ptr<SoundSource>& source : std::vector(sources_)) {
        if (!source->playing || source->IsAtSoundStart()) continue;
        source->late += static_cast<double>(lost) * source->Step();
        if (!source->isStream && source->late > 0) SkipWithoutClick(*source, std::exchange(source->late, 0));
    }
}

void SoundMixer::Mix(SoundSample* out, size_t count) {
    const auto lock = Lock();
    if (const int64_t lost = MeasureLostSamples(count)) SkipLostSamples(lost);
    mixture_.assign(count, {});
    for (const std::shared_ptr<SoundSource>& source : sources_) source->MixInto(mixture_, nearby_);
    const Loudness wanted{overallGain[0], overallGain[1]}, slope = Slope(heardGain_, wanted, count);
    for (Loudness& sample : mixture_) {
        for (const int side : {0, 1}) {
            heardGain_[side] += slope[side];
            sample[side] *= heardGain_[side];
        }
        *out++ = limiter_.LimitLoudness(sample);
    }
    heardGain_ = wanted;
    mixed_ = Now();
    isAsked_ = true;
    pieceMixed_.notify_all();
}

void SoundMixer::WaitForLimiter() {
    auto lock = Lock();
    const size_t second = pace_.pieces + 2;
    if (isAsked_)
        pieceMixed_.wait_for(lock, std::chrono::milliseconds(200), [&] { return pace_.pieces >= second; });
}

} // namespace ambrel::platform
