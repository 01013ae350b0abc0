#include "platform/SoundOut.h"

#include <SDL.h>

#include <algorithm>
#include <array>
#include <chrono>
#include <cmath>
#include <cstring>
#include <map>
#include <mutex>
#include <utility>

namespace ambrel::platform {

namespace {

/// That of nearly all sounds; the desktop knows best how to bring it to the device's own.
constexpr int MixingRate = 44100;

using Sample = std::array<int16_t, 2>; ///< left and right
using Loudness = std::array<float, 2>;

/// One sound on its way to the speakers.
struct Source {
    std::vector<Sample> samples;
    int sampleRate = MixingRate;
    double position = 0;     ///< in samples, as all that follows
    double lastPosition = 0; ///< before the newest piece was mixed
    float rate = 1;
    bool loop = false;
    bool playing = false;
    Loudness gain{1, 1};
    Loudness heardGain{}; ///< follows the other in a few milliseconds, since a jump clicks

    double Left() const { return static_cast<double>(samples.size()) - position; }
    void Start() {
        playing = true;
        heardGain = gain;
    }

    void MixInto(std::vector<Loudness>& mixture) {
        lastPosition = position;
        const Loudness wanted = playing ? gain : Loudness{};
        const double step = static_cast<double>(sampleRate) * rate / MixingRate;
        constexpr float Steepest = 1.0f / 256;
        for (Loudness& out : mixture) {
            if (loop && Left() <= 0 && !samples.empty()) position = std::fmod(position, samples.size());
            if (Left() <= 0 || step <= 0 || (!playing && heardGain == wanted)) return;
            const Loudness sample = At(position);
            for (const int side : {0, 1}) {
                heardGain[side] += std::clamp(wanted[side] - heardGain[side], -Steepest, Steepest);
                out[side] += sample[side] * heardGain[side];
            }
            position =
                loop ? position + step : std::min(position + step, static_cast<double>(samples.size()));
        }
    }

private:
    /// Between two samples, on a smooth curve through their neighbours.
    Loudness At(double place) const {
        const auto index = static_cast<ptrdiff_t>(place);
        const auto t = static_cast<float>(place - static_cast<double>(index));
        const Sample &from = samples[index], &before = Near(index - 1), &to = Near(index + 1),
                     &after = Near(index + 2);
        Loudness result;
        for (const int side : {0, 1}) {
            const float a = before[side], b = from[side], c = to[side], d = after[side];
            result[side] = b + t / 2 * (c - a + t * (2 * a - 5 * b + 4 * c - d + t * (3 * (b - c) + d - a)));
        }
        return result;
    }
    const Sample& Near(ptrdiff_t index) const {
        const auto count = static_cast<ptrdiff_t>(samples.size());
        return samples[loop ? (index + count) % count : std::clamp<ptrdiff_t>(index, 0, count - 1)];
    }
};

/// Adds up all sources, on a thread of its own. Streams may be left over when the device closes.
class Mixer {
public:
    using Clock = std::chrono::steady_clock;

    ~Mixer() { Close(); }

    bool Open() {
        const std::lock_guard lock(deviceMutex_);
        return Reopen();
    }
    void Close() {
        const std::lock_guard lock(deviceMutex_);
        if (device_ != 0) SDL_CloseAudioDevice(std::exchange(device_, 0));
    }
    /// While the device has gone away, the library asks for sound at the same pace and drops it. Now and then
    /// another device is tried. False after Close.
    bool KeepOpen() {
        constexpr std::chrono::seconds Patience(3);
        const std::lock_guard lock(deviceMutex_);
        if (device_ == 0) return false;
        if (SDL_GetAudioDeviceStatus(device_) == SDL_AUDIO_STOPPED && Clock::now() - lastTry_ >= Patience) {
            lastTry_ = Clock::now();
            Reopen();
        }
        return true;
    }

    /// A source is mixed as long as somebody else holds it, and until it is silent.
    std::shared_ptr<Source> Add(Source source) {
        const std::lock_guard lock(mutex);
        sources_.push_back(std::make_shared<Source>(std::move(source)));
        return sources_.back();
    }
    /// Seconds since the newest piece was mixed.
    double Age() const { return std::chrono::duration<double>(Clock::now() - mixed_).count(); }

    std::mutex mutex; ///< for all sources

private:
    bool Reopen() {
        const SDL_AudioSpec wanted{
            .freq = MixingRate,
            .format = AUDIO_S16SYS,
            .channels = 2,
            .silence = 0,
            .samples = 1024,
            .padding = 0,
            .size = 0,
            .callback = [](void* self, Uint8* out, int size) { static_cast<Mixer*>(self)->Mix(out, size); },
            .userdata = this};
        const SDL_AudioDeviceID device = SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0);
        if (device == 0) return false;
        if (device_ != 0) SDL_CloseAudioDevice(device_);
        device_ = device;
        SDL_PauseAudioDevice(device_, 0);
        return true;
    }
    void Mix(Uint8* out, int size) {
        const std::lock_guard lock(mutex);
        mixture_.assign(size / sizeof(Sample), {});
        for (const std::shared_ptr<Source>& source : sources_) {
            if (source.use_count() == 1) source->playing = false;
            source->MixInto(mixture_);
        }
        std::erase_if(sources_, [](const std::shared_ptr<Source>& source) {
            return source.use_count() == 1 &&
                   (source->heardGain == Loudness{} || source->Left() <= 0 || source->rate <= 0);
        });
        mixed_ = Clock::now();
        for (const Loudness& from : mixture_) {
            Sample sample;
            for (const int side : {0, 1})
                sample[side] = static_cast<int16_t>(std::lround(std::clamp(from[side], -32768.0f, 32767.0f)));
            std::memcpy(out, &sample, sizeof sample);
            out += sizeof sample;
        }
    }

    std::mutex deviceMutex_;
    SDL_AudioDeviceID device_ = 0;
    std::vector<std::shared_ptr<Source>> sources_;
    std::vector<Loudness> mixture_;
    Clock::time_point mixed_{};
    Clock::time_point lastTry_{};
};

class MixedStream : public SoundStream {
public:
    MixedStream(std::shared_ptr<Mixer> mixer, int sampleRate)
        : mixer_(std::move(mixer)), source_(mixer_->Add({.samples = {}, .sampleRate = sampleRate})) {}
    ~MixedStream() override {
        const std::lock_guard lock(mixer_->mutex);
        source_.reset();
    }

    bool Write(const std::vector<int16_t>& samples) override {
        if (!mixer_->KeepOpen()) return true;
        const std::lock_guard lock(mixer_->mutex);
        StartWhenReady();
        if (source_->Left() > SoundStreamReserve * source_->sampleRate) return false;
        if (source_->Left() <= 0) firstWaits_ = Mixer::Clock::now();
        DropHeard();
        for (size_t i = 0; i + 1 < samples.size(); i += 2)
            source_->samples.push_back({samples[i], samples[i + 1]});
        StartWhenReady();
        return true;
    }
    void Play() override {
        const std::lock_guard lock(mixer_->mutex);
        wanted_ = true;
        StartWhenReady();
    }
    void Pause() override {
        const std::lock_guard lock(mixer_->mutex);
        wanted_ = source_->playing = false;
    }
    void Clear() override {
        const std::lock_guard lock(mixer_->mutex);
        source_->samples.clear();
        source_->position = source_->lastPosition = dropped_ = 0;
    }
    double Heard() override {
        const std::lock_guard lock(mixer_->mutex);
        StartWhenReady();
        // Sound is mixed in pieces; between them it goes on.
        const double since = mixer_->Age() * source_->rate * source_->sampleRate;
        return (dropped_ + std::min(source_->lastPosition + since, source_->position)) / source_->sampleRate;
    }
    void SetGain(float gain) override {
        const std::lock_guard lock(mixer_->mutex);
        source_->gain = {gain, gain};
    }
    void SetRate(float rate) override {
        const std::lock_guard lock(mixer_->mutex);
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
            Mixer::Clock::now() - firstWaits_ >= Enough)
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

    const std::shared_ptr<Mixer> mixer_;
    std::shared_ptr<Source> source_;
    double dropped_ = 0; ///< samples that were heard and are forgotten
    Mixer::Clock::time_point firstWaits_{};
    bool wanted_ = false;
};

int SampleAt(const PcmSound& sound, size_t index) {
    if (sound.bitsPerSample == 8) return (sound.data[index] - 128) * 256;
    int16_t value;
    std::memcpy(&value, &sound.data[index * 2], 2);
    return value;
}

/// Only one channel has a direction, and more than two have no speakers.
std::vector<Sample> OnBothSides(const PcmSound& sound, bool placed) {
    const size_t count = sound.data.size() / (sound.bitsPerSample / 8) / sound.channels;
    const bool isStereo = sound.channels == 2 && !placed;
    std::vector<Sample> samples(count);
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
    explicit MixedSoundOut(std::shared_ptr<Mixer> mixer) : mixer_(std::move(mixer)) {}
    ~MixedSoundOut() override {
        mixer_->Close();
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
    }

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
        const std::lock_guard lock(mixer_->mutex);
        voices_.erase(voice);
    }
    void Play(Voice voice, bool loop) override {
        mixer_->KeepOpen();
        const std::lock_guard lock(mixer_->mutex);
        Source& source = *voices_.at(voice).source;
        source.position = 0;
        source.loop = loop;
        source.Start();
    }
    void Stop(Voice voice) override {
        Pause(voice);
        voices_.at(voice).paused = false;
    }
    void Pause(Voice voice) override {
        const std::lock_guard lock(mixer_->mutex);
        Sound& sound = voices_.at(voice);
        sound.paused = std::exchange(sound.source->playing, false);
    }
    void Resume(Voice voice) override {
        const std::lock_guard lock(mixer_->mutex);
        Sound& sound = voices_.at(voice);
        if (std::exchange(sound.paused, false)) sound.source->playing = true;
    }
    /// Also while it is paused.
    bool IsPlaying(Voice voice) override {
        mixer_->KeepOpen();
        const std::lock_guard lock(mixer_->mutex);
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
        std::shared_ptr<Source> source;
        SoundVector position{};
        float gain = 1;
        bool placed = false;
        bool paused = false;
    };

    /// Between the speakers, a sound keeps its power.
    void Adjust(Sound& sound) {
        const std::lock_guard lock(mixer_->mutex);
        sound.source->gain = {sound.gain, sound.gain};
        if (!sound.placed) return;
        const SoundVector way = sound.position - ear_;
        const float length = std::sqrt(Dot(way, way) * Dot(right_, right_));
        const float side = length > 0 ? std::clamp(Dot(way, right_) / length, -1.0f, 1.0f) : 0;
        sound.source->gain = {sound.gain * std::sqrt((1 - side) / 2), sound.gain * std::sqrt((1 + side) / 2)};
    }

    const std::shared_ptr<Mixer> mixer_;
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
    const auto mixer = std::make_shared<Mixer>();
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) == 0) {
        if (mixer->Open()) return std::make_unique<MixedSoundOut>(mixer);
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
    }
    error = "There is no sound device.";
    return nullptr;
}

} // namespace ambrel::platform
