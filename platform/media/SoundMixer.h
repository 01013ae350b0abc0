#pragma once

#include "platform/media/SoundFilter.h"

#include <chrono>
#include <condition_variable>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <vector>

namespace ambrel::platform {

/// A sound that is being mixed.
struct SoundSource {
    std::shared_ptr<const std::vector<SoundSample>> samples;
    int sampleRate = SoundLimiter::SampleRate;
    double position = 0;     ///< next sample to play, counted in samples of this sound
    double lastPosition = 0; ///< value of `position` before the last buffer was mixed
    float rate = 1;
    bool loop = false;
    bool playing = false;
    bool isStream = false; ///< true if samples are added while the sound plays
    double late = 0;       ///< number of samples by which the sound is behind its schedule
    SoundGain gain{};
    Loudness heardGain{}; ///< gain at the end of the last buffer; changes gradually to `gain`
    float presence = 0;   ///< 0 while paused, 1 while playing; changes within milliseconds to avoid clicks
    std::shared_ptr<const SoundFilter> filter{}; ///< converts the sample rate; null if not needed

    double Left() const { return static_cast<double>(samples->size()) - position; }
    double Step() const { return SamplesPerOutputSample(rate); }
    double SamplesPerOutputSample(float speed) const {
        return static_cast<double>(sampleRate) * speed / SoundLimiter::SampleRate;
    }
    /// True if nothing of the sound has been played yet. It then begins without fading in.
    bool IsAtSoundStart() const { return position == 0; }
    /// Adds this sound to the mixture. `nearby` is only used as temporary memory.
    void MixInto(std::vector<Loudness>& mixture, std::vector<Loudness>& nearby);
    /// Advances the position without playing, for the time that `count` mixed samples take.
    void SkipMixedSamples(int64_t count);
    /// Advances the position by `count` samples of this sound. If a stream has fewer samples left, the
    /// difference is added to `late`.
    void Advance(double count);

private:
    size_t PlayableSampleCount(size_t wanted) const;
    void CopySamples(ptrdiff_t first, size_t count, std::vector<Loudness>& out) const;
};

/// Sets the user's volume for everything that the program plays.
void SetOverallGain(const SoundGain& gain);

/// Mixes all sounds when the sound device requests a buffer. If there is no device, the sounds advance by the
/// clock.
class SoundMixer {
public:
    using Clock = std::chrono::steady_clock;

    explicit SoundMixer(std::function<Clock::time_point()> now = Clock::now) : now_(std::move(now)) {}

    Clock::time_point Now() const { return now_(); }

    /// Locks the mixer. The lock must be held while a source is read or changed.
    [[nodiscard]] std::unique_lock<std::mutex> Lock();
    /// Adds a sound to the mixture. To end it, set `playing` to false and release the returned pointer. The
    /// sound then fades out.
    std::shared_ptr<SoundSource> Add(SoundSource source);
    /// Lets a copy of the source fade out. The source itself can then jump to another position without a
    /// click. The caller must hold the lock.
    void FadeOut(const SoundSource& source);
    /// Skips `count` samples of the source without a click. The caller must hold the lock.
    void SkipWithoutClick(SoundSource& source, double count);
    /// Returns the seconds since the last buffer was mixed. The caller must hold the lock.
    double SecondsSinceLastMix() const { return std::chrono::duration<double>(Now() - mixed_).count(); }

    /// Fills a buffer of the sound device.
    void Mix(SoundSample* out, size_t count);
    /// Waits until the sound device has received the samples mixed so far, which the limiter delays. This is
    /// certain when the device requests the second buffer. Returns early if it requests none.
    void WaitForLimiter();

private:
    /// Delays of the last buffers: how much later the device has requested them than it would at perfectly
    /// regular intervals.
    struct Pace {
        std::array<Clock::duration, 8> late{};
        size_t pieces = 0;
        std::optional<Clock::duration> usual{};
    };

    std::shared_ptr<SoundSource> AddToMixture(SoundSource source);
    int64_t MeasureLostSamples(size_t count);
    void SkipLostSamples(int64_t lost);

    const std::function<Clock::time_point()> now_;
    std::mutex mutex_;
    std::condition_variable pieceMixed_;
    std::vector<std::shared_ptr<SoundSource>> sources_;
    std::vector<Loudness> mixture_, nearby_;
    Loudness heardGain_{1, 1}; ///< overall gain at the end of the last buffer
    SoundLimiter limiter_;
    Clock::time_point mixed_ = Now();
    Clock::time_point due_ = mixed_; ///< time at which the next buffer should be requested
    Pace pace_;
    bool isAsked_ = false; ///< true if a device has requested a buffer recently
};

/// Creates a sound output that uses this mixer. Used by tests and for silent output.
std::unique_ptr<SoundOut> OpenSoundOut(std::shared_ptr<SoundMixer> mixer);

} // namespace ambrel::platform
