#pragma once

#include "platform/SoundLimiter.h"

#include <chrono>
#include <condition_variable>
#include <functional>
#include <memory>
#include <mutex>
#include <vector>

namespace ambrel::platform {

/// One sound on its way to the speakers.
struct SoundSource {
    std::shared_ptr<const std::vector<SoundSample>> samples;
    int sampleRate = SoundLimiter::SampleRate;
    double position = 0;     ///< in samples, as all that follows
    double lastPosition = 0; ///< before the newest piece was mixed
    float rate = 1;
    bool loop = false;
    bool playing = false;
    SoundGain gain{};
    Loudness heardGain{}; ///< follows the other in a few milliseconds, since a jump clicks

    double Left() const { return static_cast<double>(samples->size()) - position; }
    void Start();
    void MixInto(std::vector<Loudness>& mixture);
    /// Goes on in silence for as long as so many samples of a mixture take.
    void Skip(int64_t count);
    /// What is still to be heard when the sound jumps elsewhere.
    SoundSource Tail() const;

private:
    Loudness WantedGain() const { return playing ? Loudness{gain.left, gain.right} : Loudness{}; }
    double Step() const { return static_cast<double>(sampleRate) * rate / SoundLimiter::SampleRate; }
    Loudness At(double place) const;
    const SoundSample& Near(ptrdiff_t index) const;
};

/// Adds up all sources, at the pace of a sound device. While none asks, the sources go on by the clock.
class SoundMixer {
public:
    using Clock = std::chrono::steady_clock;

    explicit SoundMixer(std::function<Clock::time_point()> now = Clock::now) : now_(std::move(now)) {}

    Clock::time_point Now() const { return now_(); }

    /// For every look at a source, and every change.
    [[nodiscard]] std::unique_lock<std::mutex> Lock();
    /// It is mixed as long as somebody else holds it, and until it has faded out.
    std::shared_ptr<SoundSource> Add(SoundSource source);
    /// Lets the source begin anew or elsewhere without a click. Needs the lock.
    void FadeOut(const SoundSource& source);
    /// Seconds since the newest piece was mixed. Needs the lock.
    double Age() const { return std::chrono::duration<double>(Now() - mixed_).count(); }

    /// Fills the device's next piece.
    void Mix(SoundSample* out, size_t count);
    /// Until the limiter has let go what was mixed before, or nobody asks for it.
    void AwaitNextPiece();

private:
    std::shared_ptr<SoundSource> Put(SoundSource source);

    const std::function<Clock::time_point()> now_;
    std::mutex mutex_;
    std::condition_variable pieceMixed_;
    std::vector<std::shared_ptr<SoundSource>> sources_;
    std::vector<Loudness> mixture_;
    SoundLimiter limiter_;
    Clock::time_point mixed_ = Now();
    bool isAsked_ = false; ///< by a device
};

/// The output for whoever asks this mixer for its pieces.
std::unique_ptr<SoundOut> OpenSoundOut(std::shared_ptr<SoundMixer> mixer);

} // namespace ambrel::platform
