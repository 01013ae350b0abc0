#pragma once

#include "platform/SoundFilter.h"

#include <chrono>
#include <condition_variable>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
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
    bool isStream = false; ///< fed piece by piece; it catches up by itself
    double late = 0;       ///< for want of samples, or of a device that asks for them
    SoundGain gain{};
    Loudness heardGain{}; ///< at the end of the newest piece, over which it has followed the other
    float presence = 0; ///< from 0, while it is paused, to 1; changes in a few milliseconds, as a jump clicks
    std::shared_ptr<const SoundFilter> filter{}; ///< none for a sound that has always had the mixture's rate

    double Left() const { return static_cast<double>(samples->size()) - position; }
    double Step() const { return StepAt(rate); }
    double StepAt(float speed) const {
        return static_cast<double>(sampleRate) * speed / SoundLimiter::SampleRate;
    }
    /// What begins is there at once, and what nobody has heard need not fade out.
    bool IsUnheard() const { return position == 0; }
    /// `nearby` is memory that is used again.
    void MixInto(std::vector<Loudness>& mixture, std::vector<Loudness>& nearby);
    /// Goes on in silence for as long as so many samples of a mixture take.
    void Skip(int64_t count);
    /// By so many of its own samples. What a stream lacks for that makes it late.
    void Advance(double count);

private:
    size_t Playable(size_t wanted) const;
    void Gather(ptrdiff_t first, size_t count, std::vector<Loudness>& out) const;
};

/// What the user wants of all that the program plays, whichever device it is heard from.
void SetOverallGain(const SoundGain& gain);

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
    /// Lets it go on so many samples later. Needs the lock.
    void LeaveOut(SoundSource& source, double count);
    /// Seconds since the newest piece was mixed. Needs the lock.
    double Age() const { return std::chrono::duration<double>(Now() - mixed_).count(); }

    /// Fills the device's next piece.
    void Mix(SoundSample* out, size_t count);
    /// Until the limiter has let go what was mixed before, or nobody asks for it.
    void AwaitNextPiece();

private:
    /// How late the device has asked for its newest pieces, as if it wanted one after the other without a
    /// gap.
    struct Pace {
        std::array<Clock::duration, 8> late{};
        size_t pieces = 0;
        std::optional<Clock::duration> usual{};
    };

    std::shared_ptr<SoundSource> Put(SoundSource source);
    int64_t TakeLost(size_t count);
    void CatchUp(int64_t lost);

    const std::function<Clock::time_point()> now_;
    std::mutex mutex_;
    std::condition_variable pieceMixed_;
    std::vector<std::shared_ptr<SoundSource>> sources_;
    std::vector<Loudness> mixture_, nearby_;
    Loudness heardGain_{1, 1}; ///< of all together
    SoundLimiter limiter_;
    Clock::time_point mixed_ = Now();
    Clock::time_point due_ = mixed_; ///< the next piece
    Pace pace_;
    bool isAsked_ = false; ///< by a device
};

/// The output for whoever asks this mixer for its pieces.
std::unique_ptr<SoundOut> OpenSoundOut(std::shared_ptr<SoundMixer> mixer);

} // namespace ambrel::platform
