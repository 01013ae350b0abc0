/*
 * Keeps the time of sounds that nobody hears: streams and voices are clocks here, and samples
 * count only by their length. A stream guards its clock with its own mutex, while the map of
 * voices has no lock. The output in use starts out as this silent one, until SoundOut::Use puts
 * another in its place.
 */
#include "platform/SoundClock.h"
#include "platform/SoundOut.h"

#include <cmath>
#include <map>
#include <mutex>

namespace ambrel::platform {

namespace {

class SilentStream : public SoundStream {
public:
    explicit SilentStream(int sampleRate) : sampleRate_(sampleRate) {}

    bool Write(const std::vector<SoundSample>& samples) override {
        const std::lock_guard lock(mutex_);
        // A refused piece leaves the clock as it was, so the caller has to offer it again. A piece
        // that is taken may exceed the reserve by its whole length.
        if (clock_.Waiting() > SoundStreamReserve) return false;
        // Samples become seconds: 22050 of them at a rate of 44100 make the clock half a second
        // longer.
        clock_.Append(static_cast<double>(samples.size()) / sampleRate_);
        return true;
    }
    void Play() override {
        const std::lock_guard lock(mutex_);
        clock_.Play();
    }
    void Pause() override {
        const std::lock_guard lock(mutex_);
        clock_.Pause();
    }
    void Clear() override {
        const std::lock_guard lock(mutex_);
        clock_.Clear();
    }
    double Heard() override {
        const std::lock_guard lock(mutex_);
        return clock_.Heard();
    }
    void SetGain(const SoundGain&) override {}
    void SetRate(float rate) override {
        const std::lock_guard lock(mutex_);
        clock_.SetRate(rate);
    }

private:
    std::mutex mutex_;
    const int sampleRate_;
    SoundClock clock_;
};

class SilentSoundOut : public SoundOut {
public:
    std::unique_ptr<SoundStream> CreateStream(int sampleRate) override {
        return std::make_unique<SilentStream>(sampleRate);
    }
    Voice CreateVoice(std::shared_ptr<const PcmSound> sound) override {
        // Numbers start at 1, as last_ is raised first. Only the length is kept, not the sound.
        voices_[++last_].length = sound->Length();
        return last_;
    }
    void DestroyVoice(Voice voice) override { voices_.erase(voice); }
    void Play(Voice voice, bool loop) override { voices_[voice].Play(loop); }
    void Stop(Voice voice) override { voices_[voice].Stop(); }
    void Pause(Voice voice) override { voices_[voice].clock.Pause(); }
    void Resume(Voice voice) override { voices_[voice].clock.Play(); }
    bool IsPlaying(Voice voice) override { return voices_[voice].IsPlaying(); }
    void SetGain(Voice, const SoundGain&) override {}

private:
    std::map<Voice, SilentVoice> voices_;
    Voice last_ = 0;
};

} // namespace

std::unique_ptr<SoundOut> SoundOut::OpenSilent() {
    return std::make_unique<SilentSoundOut>();
}

namespace {

std::unique_ptr<SoundOut>& InUse() {
    // Never destroyed: sounds may outlive everything else.
    static auto& output = *new std::unique_ptr<SoundOut>(SoundOut::OpenSilent());
    return output;
}

} // namespace

SoundOut& SoundOut::Current() {
    return *InUse();
}

// Destroys the output before it, so a reference from an earlier Current() must not be used any
// more.
void SoundOut::Use(std::unique_ptr<SoundOut> output) {
    InUse() = std::move(output);
}

double GainOf(double volume) {
    // In whole hundredths of a decibel, of which the lowest is silence.
    constexpr double Silence = -10000;
    // A volume of 0.5 gives -10000 / 16 = -625, a gain of about 0.49; 0 gives -10000, which is
    // silence.
    const double attenuation = std::clamp(std::trunc(Silence * std::pow(2.0, -8 * volume)), Silence, 0.0);
    return attenuation <= Silence ? 0 : std::pow(10.0, attenuation / 2000);
}

} // namespace ambrel::platform
