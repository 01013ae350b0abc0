/*
 * Offers streams and voices as sources of one mixer. Calls take the mixer's lock for a moment and
 * change a source's position, gain or playing flag, which the mixer follows when it makes its next
 * piece. The same output serves a sound device or, for silence, a mixer that runs by the program's
 * clock. One output is in use for the whole program, a silent one until SoundOut::Use replaces it.
 */
#include "platform/SoundOut.h"

#include "platform/Clock.h"
#include "platform/SoundDevice.h"

#include <algorithm>
#include <cmath>
#include <map>

namespace ambrel::platform {

namespace {

// Shares its vector of samples with the source: the stream appends and drops, the mixer reads,
// both under the mixer's lock. Positions in the source count from the first sample that is still
// kept, and dropped_ holds what came before it.
class MixedStream : public SoundStream {
public:
    MixedStream(std::shared_ptr<SoundMixer> mixer, int sampleRate)
        : mixer_(std::move(mixer)), source_(mixer_->Add({.samples = samples_, .sampleRate = sampleRate})) {}
    ~MixedStream() override {
        const auto lock = mixer_->Lock();
        // The source outlives the stream for as long as its fade takes, and then the mixer forgets
        // it. It is let go under the lock, as the mixer looks at the use count there.
        source_->playing = false;
        source_.reset();
    }

    bool Write(const std::vector<SoundSample>& samples) override {
        const auto lock = mixer_->Lock();
        // Time alone can make a stream ready, so this is looked at even if the piece is then
        // refused.
        StartWhenReady();
        if (source_->Left() > SoundStreamReserve * source_->sampleRate) return false;
        // Only the first piece after running dry sets this. If each one did, a slow trickle of
        // small pieces would put off the start again and again.
        if (source_->Left() <= 0) firstWaits_ = mixer_->Now();
        DropHeard();
        samples_->insert(samples_->end(), samples.begin(), samples.end());
        StartWhenReady();
        return true;
    }
    void Play() override {
        const auto lock = mixer_->Lock();
        wanted_ = true;
        StartWhenReady();
    }
    void Pause() override {
        const auto lock = mixer_->Lock();
        wanted_ = source_->playing = false;
    }
    void Clear() override {
        const auto lock = mixer_->Lock();
        // Must come before the samples are replaced, because the tail is copied from them.
        mixer_->FadeOut(*source_);
        // Both pointers need the same new vector; otherwise later pieces would be written where
        // the mixer does not read.
        source_->samples = samples_ = std::make_shared<std::vector<SoundSample>>();
        source_->position = source_->lastPosition = dropped_ = 0;
    }
    double Heard() override {
        const auto lock = mixer_->Lock();
        StartWhenReady();
        // Sound is mixed in pieces; between them it goes on.
        const double since = mixer_->Age() * source_->rate * source_->sampleRate;
        // Never more than has been mixed. With a piece from 1000 to 1441 at 44100 a second, 5
        // milliseconds after mixing, 1220.5 samples have been heard besides the dropped ones.
        return (dropped_ + std::min(source_->lastPosition + since, source_->position)) / source_->sampleRate;
    }
    void SetGain(const SoundGain& gain) override {
        const auto lock = mixer_->Lock();
        source_->gain = gain;
    }
    void SetRate(float rate) override {
        std::shared_ptr<const SoundFilter> filter;
        if (rate > 0 && rate != source_->rate) {
            // Making one takes a while, and the device waits for nobody.
            filter = SoundFilter::For(source_->StepAt(rate));
        }
        const auto lock = mixer_->Lock();
        // Written this way round, it also holds for a rate that is not a number. The source keeps
        // its last rate and filter meanwhile, and starts again with the next Write, Play or Heard
        // once the rate is above 0.
        standsStill_ = !(rate > 0);
        if (standsStill_) source_->playing = false;
        if (!filter) return;
        source_->rate = rate;
        source_->filter = std::move(filter);
    }

private:
    /// With only a little sound it would run dry again at once, which clicks; but what is still little after
    /// a while is all there is.
    void StartWhenReady() {
        constexpr std::chrono::milliseconds Enough(100);
        // Having run dry, it must gather enough again before it goes on.
        if (source_->Left() <= 0) source_->playing = false;
        if (!wanted_ || standsStill_ || source_->playing || source_->Left() <= 0) return;
        // In samples at the stream's own rate: at 44100 a second, 4410 are enough at once, while
        // 2205 wait until 100 milliseconds have passed since firstWaits_.
        if (source_->Left() * 1000 >= Enough.count() * source_->sampleRate ||
            mixer_->Now() - firstWaits_ >= Enough)
            source_->playing = true;
    }
    void DropHeard() {
        // Counts from the earlier position, which Heard still needs, and leaves as many samples as
        // a filter may reach back.
        const auto heard = static_cast<ptrdiff_t>(std::min(source_->lastPosition, source_->position)) -
                           SoundFilter::FarthestReach;
        // Erasing at the front moves all the rest, so it is done only for a quarter of a second or
        // more: at 44100 a second, position 12625 is the first to drop anything, namely 11025
        // samples, and becomes 1600.
        if (heard < source_->sampleRate / 4) return;
        samples_->erase(samples_->begin(), samples_->begin() + heard);
        source_->position -= static_cast<double>(heard);
        source_->lastPosition -= static_cast<double>(heard);
        // What the positions lose is added here, so that Heard gives the same time as before.
        dropped_ += static_cast<double>(heard);
    }

    const std::shared_ptr<SoundMixer> mixer_;
    // Must be declared before source_, as the constructor hands it to the mixer while making that
    // one.
    std::shared_ptr<std::vector<SoundSample>> samples_ = std::make_shared<std::vector<SoundSample>>();
    std::shared_ptr<SoundSource> source_;
    double dropped_ = 0; ///< samples that were heard and are forgotten
    SoundMixer::Clock::time_point firstWaits_{};
    bool wanted_ = false;
    bool standsStill_ = false;
};

// Keeps a source for each voice. Except in DestroyVoice, a voice number that is not in the map
// makes at() throw.
class MixedSoundOut : public SoundOut {
public:
    explicit MixedSoundOut(std::shared_ptr<SoundMixer> mixer, std::unique_ptr<const SoundDevice> device = {})
        : mixer_(std::move(mixer)), device_(std::move(device)) {}

    std::unique_ptr<SoundStream> CreateStream(int sampleRate) override {
        return std::make_unique<MixedStream>(mixer_, sampleRate);
    }
    Voice CreateVoice(std::shared_ptr<const PcmSound> sound) override {
        const int sampleRate = sound->sampleRate;
        // The pointer leads to the samples but shares ownership of the whole sound, so nothing is
        // copied and the sound lives as long as the source.
        voices_[++last_].source =
            mixer_->Add({.samples = {sound, &sound->samples}, .sampleRate = sampleRate});
        return last_;
    }
    void DestroyVoice(Voice voice) override {
        const auto lock = mixer_->Lock();
        const auto found = voices_.find(voice);
        if (found == voices_.end()) return;
        // Without this the mixer would play the sound to its end, or a loop forever, even though
        // no voice holds it any more.
        found->second.source->playing = false;
        voices_.erase(found);
    }
    void Play(Voice voice, bool loop) override {
        const auto lock = mixer_->Lock();
        Sound& sound = voices_.at(voice);
        sound.paused = false;
        SoundSource& source = *sound.source;
        // Copies the tail from the old position, so it has to come before the rewinding.
        mixer_->FadeOut(source);
        source.position = source.lastPosition = 0;
        source.loop = loop;
        source.playing = true;
    }
    void Stop(Voice voice) override {
        // Pause takes the lock itself, so it must not be held here. The position stays where it is
        // until Play rewinds it.
        Pause(voice);
        voices_.at(voice).paused = false;
    }
    void Pause(Voice voice) override {
        const auto lock = mixer_->Lock();
        Sound& sound = voices_.at(voice);
        // The exchange stands first so that it is always carried out. A second Pause finds the
        // source silent but keeps the mark of the first, and a voice that was not playing is not
        // marked.
        sound.paused = std::exchange(sound.source->playing, false) || sound.paused;
    }
    void Resume(Voice voice) override {
        const auto lock = mixer_->Lock();
        Sound& sound = voices_.at(voice);
        // Only undoes a Pause: after Stop, or before the first Play, nothing happens.
        if (std::exchange(sound.paused, false)) sound.source->playing = true;
    }
    /// Also while it is paused.
    bool IsPlaying(Voice voice) override {
        const auto lock = mixer_->Lock();
        const Sound& sound = voices_.at(voice);
        // The playing flag is not cleared when a sound reaches its end, so what is left decides. A
        // loop has no end.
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

// Gives a usable output even without a device and only reports that in `error`: the mixer then
// moves its sources on by the clock.
std::unique_ptr<SoundOut> SoundOut::Open(std::string& error) {
    auto mixer = std::make_shared<SoundMixer>();
    auto device = std::make_unique<const SoundDevice>(mixer);
    error = device->IsOpen() ? "" : "There is no sound device.";
    return std::make_unique<MixedSoundOut>(std::move(mixer), std::move(device));
}

// As no device asks this mixer for pieces, each Lock moves the sources on by the time that has
// passed on the program's clock.
std::unique_ptr<SoundOut> SoundOut::OpenSilent() {
    // Nobody is heard, so the sounds may keep the program's time.
    return OpenSoundOut(
        std::make_shared<SoundMixer>([] { return SoundMixer::Clock::time_point(Clock::Current().Now()); }));
}

std::unique_ptr<SoundOut> OpenSoundOut(std::shared_ptr<SoundMixer> mixer) {
    return std::make_unique<MixedSoundOut>(std::move(mixer));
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

// The output before it is destroyed here, and references that Current() gave to it end with it.
void SoundOut::Use(std::unique_ptr<SoundOut> output) {
    InUse() = std::move(output);
}

double GainOf(double volume) {
    // In whole hundredths of a decibel, of which the lowest is silence.
    constexpr double Silence = -10000;
    // A volume of 0.25 gives -10000 / 4 = -2500, or -25 decibels, a gain of about 0.056. At 1 it
    // is -39, just below full loudness, and volumes below 0 are clamped to silence.
    const double attenuation = std::clamp(std::trunc(Silence * std::pow(2.0, -8 * volume)), Silence, 0.0);
    return attenuation <= Silence ? 0 : std::pow(10.0, attenuation / 2000);
}

} // namespace ambrel::platform
