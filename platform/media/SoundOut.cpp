#include "platform/media/SoundOut.h"

#include "platform/Clock.h"
#include "platform/media/SoundDevice.h"

#include <algorithm>
#include <cmath>
#include <map>

namespace ambrel::platform {

namespace {

class MixedStream : public SoundStream {
public:
    MixedStream(std::shared_ptr<SoundMixer> mixer, int sampleRate)
        : mixer_(std::move(mixer)),
          source_(mixer_->Add({.samples = samples_, .sampleRate = sampleRate, .isStream = true})) {}
    ~MixedStream() override {
        const auto lock = mixer_->Lock();
        source_->playing = false;
        source_.reset();
    }

    bool Write(const std::vector<SoundSample>& samples) override {
        const auto lock = mixer_->Lock();
        if (source_->Left() > SoundStreamReserve * source_->sampleRate && !CatchUp()) return false;
        DropHeard();
        if (source_->Left() <= 0 && heldBack_.empty()) firstWaits_ = mixer_->Now();
        std::vector<SoundSample>& waiting = source_->Left() > 0 ? *samples_ : heldBack_;
        waiting.insert(waiting.end(), samples.begin(), samples.end());
        GoOnWhenReady();
        return true;
    }
    void Play() override {
        const auto lock = mixer_->Lock();
        wanted_ = true;
        source_->playing = !standsStill_;
        GoOnWhenReady();
    }
    void Pause() override {
        const auto lock = mixer_->Lock();
        wanted_ = source_->playing = false;
    }
    void Clear() override {
        const auto lock = mixer_->Lock();
        mixer_->FadeOut(*source_);
        source_->samples = samples_ = std::make_shared<std::vector<SoundSample>>();
        source_->position = source_->lastPosition = dropped_ = 0;
        heldBack_.clear();
    }
    double Heard() override {
        const auto lock = mixer_->Lock();
        GoOnWhenReady();
        // `lastPosition` is the position at the start of the last buffer. Add the time that has passed since
        // then.
        const double since = mixer_->SecondsSinceLastMix() * source_->rate * source_->sampleRate;
        return (dropped_ + std::min(source_->lastPosition + since, source_->position)) / source_->sampleRate;
    }
    void SetGain(const SoundGain& gain) override {
        const auto lock = mixer_->Lock();
        source_->gain = gain;
    }
    void SetRate(float rate) override {
        std::shared_ptr<const SoundFilter> filter;
        if (rate > 0 && rate != source_->rate) {
            // Create the filter before locking, because that takes a while and the sound device must not
            // wait.
            filter = SoundFilter::For(source_->SamplesPerOutputSample(rate));
        }
        const auto lock = mixer_->Lock();
        standsStill_ = !(rate > 0);
        source_->playing = wanted_ && !standsStill_;
        if (!filter) return;
        source_->rate = rate;
        source_->filter = std::move(filter);
    }

private:
    /// Continues after a gap as soon as 100 ms of sound have arrived. With less, another gap would follow at
    /// once and be heard as a click. If no more sound arrives within 100 ms, plays what is there.
    void GoOnWhenReady() {
        constexpr std::chrono::milliseconds Enough(100);
        constexpr std::chrono::seconds Soon(1);
        const auto held = static_cast<int64_t>(heldBack_.size());
        if (held == 0 ||
            (held * 1000 < Enough.count() * source_->sampleRate && mixer_->Now() - firstWaits_ < Enough))
            return;
        // After a gap, `late` samples are skipped, so that the sound is on time again. Skip nothing if gaps
        // follow each other within a second, because the sound then arrives too slowly and would be late
        // again.
        if (source_->IsAtSoundStart() || firstWaits_ - lastWaited_ < Soon) source_->late = 0;
        if (!source_->IsAtSoundStart()) lastWaited_ = firstWaits_;
        samples_->insert(samples_->end(), heldBack_.begin(), heldBack_.end());
        heldBack_.clear();
    }
    /// After a gap, skips the sound that should have been heard meanwhile. Leaves at least one sample,
    /// because an empty stream would count as another gap. Returns true if there is room for new samples
    /// afterwards.
    bool CatchUp() {
        constexpr double Noticed = 0.012;
        if (!source_->playing || source_->late < Noticed * source_->sampleRate) return false;
        const double missed = std::min(source_->late, source_->Left() - 1);
        source_->late -= missed;
        mixer_->SkipWithoutClick(*source_, missed);
        return true;
    }
    void DropHeard() {
        const auto heard = static_cast<ptrdiff_t>(std::min(source_->lastPosition, source_->position)) -
                           SoundFilter::FarthestReach;
        if (heard < source_->sampleRate / 4) return;
        // Make a new list of samples. The old one may still be in use by a copy of the sound that is fading
        // out.
        samples_ = std::make_shared<std::vector<SoundSample>>(samples_->begin() + heard, samples_->end());
        source_->samples = samples_;
        source_->position -= static_cast<double>(heard);
        source_->lastPosition -= static_cast<double>(heard);
        dropped_ += static_cast<double>(heard);
    }

    const std::shared_ptr<SoundMixer> mixer_;
    std::shared_ptr<std::vector<SoundSample>> samples_ = std::make_shared<std::vector<SoundSample>>();
    std::shared_ptr<SoundSource> source_;
    double dropped_ = 0;                ///< samples removed from the start of samples_ after they were heard
    std::vector<SoundSample> heldBack_; ///< samples that wait until there are enough to continue
    SoundMixer::Clock::time_point firstWaits_{}, lastWaited_{};
    bool wanted_ = false;
    bool standsStill_ = false;
};

class MixedSoundOut : public SoundOut {
public:
    explicit MixedSoundOut(std::shared_ptr<SoundMixer> mixer, std::unique_ptr<const SoundDevice> device = {})
        : mixer_(std::move(mixer)), device_(std::move(device)) {}

    std::unique_ptr<SoundStream> CreateStream(int sampleRate) override {
        return std::make_unique<MixedStream>(mixer_, sampleRate);
    }
    Voice CreateVoice(std::shared_ptr<const PcmSound> sound) override {
        const int sampleRate = sound->sampleRate;
        voices_[++last_].source =
            mixer_->Add({.samples = {sound, &sound->samples}, .sampleRate = sampleRate});
        return last_;
    }
    void DestroyVoice(Voice voice) override {
        const auto lock = mixer_->Lock();
        const auto found = voices_.find(voice);
        if (found == voices_.end()) return;
        found->second.source->playing = false;
        voices_.erase(found);
    }
    void Play(Voice voice, bool loop) override {
        const auto lock = mixer_->Lock();
        Sound& sound = voices_.at(voice);
        sound.paused = false;
        SoundSource& source = *sound.source;
        mixer_->FadeOut(source);
        source.position = source.lastPosition = source.late = 0;
        source.loop = loop;
        source.playing = true;
    }
    void Stop(Voice voice) override {
        Pause(voice);
        voices_.at(voice).paused = false;
    }
    void Pause(Voice voice) override {
        const auto lock = mixer_->Lock();
        Sound& sound = voices_.at(voice);
        sound.paused = std::exchange(sound.source->playing, false) || sound.paused;
    }
    void Resume(Voice voice) override {
        const auto lock = mixer_->Lock();
        Sound& sound = voices_.at(voice);
        if (std::exchange(sound.paused, false)) sound.source->playing = true;
    }
    /// True until the sound has ended, also while it is paused.
    bool IsPlaying(Voice voice) override {
        const auto lock = mixer_->Lock();
        const Sound& sound = voices_.at(voice);
        return (sound.source->playing || sound.paused) && (sound.source->loop || sound.source->Left() > 0);
    }
    void SetGain(Voice voice, const SoundGain& gain) override {
        const auto lock = mixer_->Lock();
        voices_.at(voice).source->gain = gain;
    }

private:
    struct Sound {
        std::shared_ptr<SoundSource> source;
        bool paused = false;
    };

    const std::shared_ptr<SoundMixer> mixer_;
    const std::unique_ptr<const SoundDevice> device_;
    std::map<Voice, Sound> voices_;
    Voice last_ = 0;
};

} // namespace

std::unique_ptr<SoundOut> SoundOut::Open(std::string& error) {
    auto mixer = std::make_shared<SoundMixer>();
    auto device = std::make_unique<const SoundDevice>(mixer);
    error = device->IsOpen() ? "" : "There is no sound device.";
    return std::make_unique<MixedSoundOut>(std::move(mixer), std::move(device));
}

std::unique_ptr<SoundOut> SoundOut::OpenSilentOutput() {
    // Use the program's clock instead of that of a sound device, so that tests can control the time.
    return OpenSoundOut(
        std::make_shared<SoundMixer>([] { return SoundMixer::Clock::time_point(Clock::Current().Now()); }));
}

std::unique_ptr<SoundOut> OpenSoundOut(std::shared_ptr<SoundMixer> mixer) {
    return std::make_unique<MixedSoundOut>(std::move(mixer));
}

namespace {

std::unique_ptr<SoundOut>& InUse() {
    // This object is never destroyed, because sounds may use it until the program has ended.
    static auto& output = *new std::unique_ptr<SoundOut>(SoundOut::OpenSilentOutput());
    return output;
}

} // namespace

SoundOut& SoundOut::Current() {
    return *InUse();
}

void SoundOut::Use(std::unique_ptr<SoundOut> output) {
    InUse() = std::move(output);
}

double GainFromVolume(double volume) {
    // In hundredths of a decibel, like the attenuation below.
    constexpr double Silence = -10000;
    const double attenuation = std::clamp(std::trunc(Silence * std::pow(2.0, -8 * volume)), Silence, 0.0);
    return attenuation <= Silence ? 0 : std::pow(10.0, attenuation / 2000);
}

} // namespace ambrel::platform
