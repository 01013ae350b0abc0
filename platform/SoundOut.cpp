#include "platform/SoundOut.h"

#include "platform/SoundDevice.h"

#include <cstring>
#include <map>

namespace ambrel::platform {

namespace {

class MixedStream : public SoundStream {
public:
    MixedStream(std::shared_ptr<SoundMixer> mixer, int sampleRate)
        : mixer_(std::move(mixer)), source_(mixer_->Add({.samples = {}, .sampleRate = sampleRate})) {}
    ~MixedStream() override {
        const auto lock = mixer_->Lock();
        source_->playing = false;
        source_.reset();
    }

    bool Write(const std::vector<int16_t>& samples) override {
        const auto lock = mixer_->Lock();
        StartWhenReady();
        if (source_->Left() > SoundStreamReserve * source_->sampleRate) return false;
        if (source_->Left() <= 0) firstWaits_ = SoundMixer::Clock::now();
        DropHeard();
        for (size_t i = 0; i + 1 < samples.size(); i += 2)
            source_->samples.push_back({samples[i], samples[i + 1]});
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
        mixer_->FadeOut(*source_);
        source_->samples.clear();
        source_->position = source_->lastPosition = dropped_ = 0;
    }
    double Heard() override {
        const auto lock = mixer_->Lock();
        StartWhenReady();
        // Sound is mixed in pieces; between them it goes on.
        const double since = mixer_->Age() * source_->rate * source_->sampleRate;
        return (dropped_ + std::min(source_->lastPosition + since, source_->position)) / source_->sampleRate;
    }
    void SetGain(float gain) override {
        const auto lock = mixer_->Lock();
        source_->gain = {gain, gain};
    }
    void SetRate(float rate) override {
        const auto lock = mixer_->Lock();
        source_->rate = std::max(rate, 0.0f);
    }

private:
    /// With only a little sound it would run dry again at once, which clicks; but what is still little after
    /// a while is all there is.
    void StartWhenReady() {
        constexpr std::chrono::milliseconds Enough(100);
        if (source_->Left() <= 0) source_->playing = false;
        if (!wanted_ || source_->playing || source_->Left() <= 0) return;
        if (source_->Left() * 1000 >= Enough.count() * source_->sampleRate ||
            SoundMixer::Clock::now() - firstWaits_ >= Enough)
            source_->Start();
    }
    void DropHeard() {
        const auto heard = static_cast<ptrdiff_t>(std::min(source_->lastPosition, source_->position)) - 1;
        if (heard < source_->sampleRate / 4) return;
        source_->samples.erase(source_->samples.begin(), source_->samples.begin() + heard);
        source_->position -= static_cast<double>(heard);
        source_->lastPosition -= static_cast<double>(heard);
        dropped_ += static_cast<double>(heard);
    }

    const std::shared_ptr<SoundMixer> mixer_;
    std::shared_ptr<SoundSource> source_;
    double dropped_ = 0; ///< samples that were heard and are forgotten
    SoundMixer::Clock::time_point firstWaits_{};
    bool wanted_ = false;
};

int SampleAt(const PcmSound& sound, size_t index) {
    if (sound.bitsPerSample == 8) return (sound.data[index] - 128) * 256;
    int16_t value;
    std::memcpy(&value, &sound.data[index * 2], 2);
    return value;
}

/// Only one channel has a direction, and more than two have no speakers.
std::vector<SoundSample> OnBothSides(const PcmSound& sound, bool placed) {
    const size_t count = sound.data.size() / (sound.bitsPerSample / 8) / sound.channels;
    const bool isStereo = sound.channels == 2 && !placed;
    std::vector<SoundSample> samples(count);
    for (size_t i = 0; i < count; ++i) {
        int sum = 0;
        for (uint32_t channel = 0; channel < sound.channels; ++channel)
            sum += SampleAt(sound, i * sound.channels + channel);
        const auto middle = static_cast<int16_t>(sum / static_cast<int>(sound.channels));
        samples[i] = {middle, middle};
        if (isStereo)
            samples[i] = {static_cast<int16_t>(SampleAt(sound, i * 2)),
                          static_cast<int16_t>(SampleAt(sound, i * 2 + 1))};
    }
    return samples;
}

SoundVector operator-(const SoundVector& a, const SoundVector& b) {
    return {a.x - b.x, a.y - b.y, a.z - b.z};
}
float Dot(const SoundVector& a, const SoundVector& b) {
    return a.x * b.x + a.y * b.y + a.z * b.z;
}
SoundVector Cross(const SoundVector& a, const SoundVector& b) {
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}

class MixedSoundOut : public SoundOut {
public:
    bool HasDevice() const { return device_.IsOpen(); }

    std::unique_ptr<SoundStream> CreateStream(int sampleRate) override {
        return std::make_unique<MixedStream>(mixer_, sampleRate);
    }
    Voice CreateVoice(const PcmSound& sound, bool placed) override {
        if (sound.channels == 0 || sound.bitsPerSample < 8) return 0;
        voices_[++last_] = {.source = mixer_->Add({.samples = OnBothSides(sound, placed),
                                                   .sampleRate = static_cast<int>(sound.sampleRate)}),
                            .placed = placed};
        Adjust(voices_[last_]);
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
        source.position = source.lastPosition = 0;
        source.loop = loop;
        source.Start();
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
    /// Also while it is paused.
    bool IsPlaying(Voice voice) override {
        const auto lock = mixer_->Lock();
        const Sound& sound = voices_.at(voice);
        return (sound.source->playing || sound.paused) && (sound.source->loop || sound.source->Left() > 0);
    }
    void SetAttenuation(Voice voice, int attenuation) override {
        Sound& sound = voices_.at(voice);
        sound.gain = attenuation <= -10000 ? 0.0f : std::pow(10.0f, static_cast<float>(attenuation) / 2000);
        Adjust(sound);
    }
    void SetPosition(Voice voice, const SoundVector& position) override {
        Sound& sound = voices_.at(voice);
        sound.position = position;
        Adjust(sound);
    }
    void SetListener(const SoundVector& position, const SoundVector&, const SoundVector& front,
                     const SoundVector& top) override {
        ear_ = position;
        right_ = Cross(top, front); // the canvas is left-handed
        for (auto& [voice, sound] : voices_) Adjust(sound);
    }

private:
    struct Sound {
        std::shared_ptr<SoundSource> source;
        SoundVector position{};
        float gain = 1;
        bool placed = false;
        bool paused = false;
    };

    /// Between the speakers, a sound keeps its power.
    void Adjust(Sound& sound) {
        const auto lock = mixer_->Lock();
        sound.source->gain = {sound.gain, sound.gain};
        if (!sound.placed) return;
        const SoundVector way = sound.position - ear_;
        const float length = std::sqrt(Dot(way, way) * Dot(right_, right_));
        const float side = length > 0 ? std::clamp(Dot(way, right_) / length, -1.0f, 1.0f) : 0;
        sound.source->gain = {sound.gain * std::sqrt((1 - side) / 2), sound.gain * std::sqrt((1 + side) / 2)};
    }

    const std::shared_ptr<SoundMixer> mixer_ = std::make_shared<SoundMixer>();
    const SoundDevice device_{mixer_};
    std::map<Voice, Sound> voices_;
    Voice last_ = 0;
    SoundVector ear_;
    SoundVector right_{1, 0, 0};
};

} // namespace

double PcmSound::Length() const {
    const uint64_t bytesPerSecond = uint64_t{channels} * (bitsPerSample / 8) * sampleRate;
    return bytesPerSecond == 0 ? 0 : static_cast<double>(data.size()) / static_cast<double>(bytesPerSecond);
}

std::unique_ptr<SoundOut> SoundOut::Open(std::string& error) {
    auto output = std::make_unique<MixedSoundOut>();
    error = output->HasDevice() ? "" : "There is no sound device.";
    return output;
}

} // namespace ambrel::platform
