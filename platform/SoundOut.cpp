#include "platform/SoundOut.h"

#include "platform/SoundClock.h"

#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>

#include <chrono>
#include <cmath>
#include <cstring>
#include <deque>
#include <map>
#include <mutex>
#include <optional>
#include <utility>

namespace ambrel::platform {

namespace {

int SampleAt(const PcmSound& sound, size_t index) {
    if (sound.bitsPerSample == 8) return (sound.data[index] - 128) * 256;
    int16_t value;
    std::memcpy(&value, &sound.data[index * 2], 2);
    return value;
}

/// Only a mono sound has a direction.
std::vector<int16_t> MixToMono(const PcmSound& sound) {
    const size_t frames = sound.data.size() / (sound.bitsPerSample / 8) / sound.channels;
    std::vector<int16_t> mono(frames);
    for (size_t frame = 0; frame < frames; ++frame) {
        int sum = 0;
        for (uint32_t channel = 0; channel < sound.channels; ++channel) {
            sum += SampleAt(sound, frame * sound.channels + channel);
        }
        mono[frame] = static_cast<int16_t>(sum / static_cast<int>(sound.channels));
    }
    return mono;
}

/// As one channel it would be divided between the speakers, and softer than other sounds.
std::vector<int16_t> OnBothSides(const std::vector<int16_t>& mono) {
    std::vector<int16_t> stereo;
    stereo.reserve(mono.size() * 2);
    for (const int16_t sample : mono) stereo.insert(stereo.end(), 2, sample);
    return stereo;
}

/// The device, as all who play on it know it. Streams work from two threads, and may be left over when it
/// closes.
struct DeviceState {
    std::mutex mutex;
    ALCdevice* device = nullptr; ///< null when it was closed

    /// False while the device has gone away. Its sources stop a moment later, so what they tell counts only
    /// when this is true afterwards. Now and then another device is tried, the first time when all who play
    /// have noticed.
    bool IsThere() {
        if (IsConnected()) {
            nextTry_ = {};
            return true;
        }
        constexpr std::chrono::seconds patience(3);
        const auto now = std::chrono::steady_clock::now();
        const bool isTime = nextTry_ != Time() && now >= nextTry_;
        if (nextTry_ == Time() || isTime) nextTry_ = now + patience;
        if (!isTime) return false;
        using Reopen = ALCboolean (*)(ALCdevice*, const ALCchar*, const ALCint*);
        const auto reopen = reinterpret_cast<Reopen>(alcGetProcAddress(device, "alcReopenDeviceSOFT"));
        return reopen && reopen(device, nullptr, nullptr) && IsConnected();
    }

private:
    bool IsConnected() const {
        ALCint connected = ALC_TRUE;
        alcGetIntegerv(device, ALC_CONNECTED, 1, &connected);
        return connected;
    }

    using Time = std::chrono::steady_clock::time_point;
    Time nextTry_{}; ///< none while the device is there
};

class OpenAlStream : public SoundStream {
public:
    OpenAlStream(std::shared_ptr<DeviceState> device, int sampleRate)
        : device_(std::move(device)), sampleRate_(sampleRate) {
        const std::lock_guard lock(device_->mutex);
        alGenSources(1, &source_);
        alSourcei(source_, AL_SOURCE_RELATIVE, AL_TRUE);
    }
    ~OpenAlStream() override {
        const std::lock_guard lock(device_->mutex);
        if (!device_->device) return;
        DropBuffers();
        alDeleteSources(1, &source_);
    }

    bool Write(const std::vector<int16_t>& samples) override {
        const std::lock_guard lock(device_->mutex);
        if (!device_->device) return true;
        Follow();
        if (silence_) {
            if (silence_->Waiting() > SoundStreamReserve) return false;
            silence_->Append(Seconds(std::ssize(samples) / 2));
            return true;
        }
        if (Seconds(waiting_) > SoundStreamReserve) return false;
        Queue(samples);
        return true;
    }
    void Play() override {
        const std::lock_guard lock(device_->mutex);
        playing_ = true;
        if (silence_) silence_->Play();
        if (device_->device) StartWhenReady();
    }
    void Pause() override {
        const std::lock_guard lock(device_->mutex);
        playing_ = false;
        if (silence_) silence_->Pause();
        if (device_->device) alSourcePause(source_);
    }
    void Clear() override {
        const std::lock_guard lock(device_->mutex);
        if (device_->device) DropBuffers();
        if (silence_) silence_->Clear();
        heard_ = waiting_ = offset_ = 0;
    }
    double Heard() override {
        const std::lock_guard lock(device_->mutex);
        if (device_->device) {
            Follow();
            StartWhenReady();
        }
        return Seconds(heard_ + offset_) + (silence_ ? silence_->Heard() : 0);
    }
    void SetGain(float gain) override {
        const std::lock_guard lock(device_->mutex);
        if (device_->device) alSourcef(source_, AL_GAIN, gain);
    }
    void SetRate(float rate) override {
        const std::lock_guard lock(device_->mutex);
        rate_ = std::max(rate, 0.0f);
        if (silence_) silence_->SetRate(rate_);
        if (!device_->device) return;
        if (rate_ > 0) {
            alSourcef(source_, AL_PITCH, rate_);
            StartWhenReady();
        } else {
            alSourcePause(source_);
        }
    }

private:
    using Clock = std::chrono::steady_clock;
    static Clock::time_point Now() { return Clock::now(); }
    double Seconds(int64_t samplePairs) const { return static_cast<double>(samplePairs) / sampleRate_; }

    void Queue(const std::vector<int16_t>& samples) {
        if (samples.empty()) return;
        if (waiting_ == 0) firstWaits_ = Now();
        ALuint buffer = 0;
        alGenBuffers(1, &buffer);
        alBufferData(buffer, AL_FORMAT_STEREO16, samples.data(), static_cast<ALsizei>(samples.size() * 2),
                     sampleRate_);
        alSourceQueueBuffers(source_, 1, &buffer);
        buffers_.push_back({buffer, std::ssize(samples) / 2});
        waiting_ += buffers_.back().length;
        StartWhenReady();
    }
    /// The source stops by itself when it runs dry. With only a little sound it would do so again at once,
    /// which clicks; but what is still little after a while is all there is.
    void StartWhenReady() {
        constexpr std::chrono::milliseconds Enough(100);
        if (!playing_ || rate_ <= 0 || waiting_ == 0 || State() == AL_PLAYING) return;
        if (waiting_ * 1000 >= Enough.count() * sampleRate_ || Now() - firstWaits_ >= Enough)
            alSourcePlay(source_);
    }
    ALint State() const {
        ALint state = AL_STOPPED;
        alGetSourcei(source_, AL_SOURCE_STATE, &state);
        return state;
    }
    /// Learns what has been heard.
    void Follow() {
        ALint offset = 0;
        if (State() != AL_STOPPED) alGetSourcei(source_, AL_SAMPLE_OFFSET, &offset);
        ALint count = 0;
        alGetSourcei(source_, AL_BUFFERS_PROCESSED, &count);
        const bool isThere = device_->IsThere();
        if (isThere == silence_.has_value()) isThere ? EndSilence() : BeginSilence();
        if (!isThere) return;

        offset_ = offset;
        for (; count > 0 && !buffers_.empty(); --count) {
            ALuint name = 0;
            alSourceUnqueueBuffers(source_, 1, &name);
            const int64_t length = buffers_.front().length;
            alDeleteBuffers(1, &name);
            buffers_.pop_front();
            heard_ += length;
            waiting_ -= length;
            offset_ = std::max<int64_t>(offset_ - length, 0);
        }
        // All that a stopped source is given later would count as heard.
        if (State() == AL_STOPPED) alSourceRewind(source_);
    }
    void BeginSilence() {
        heard_ += offset_;
        silence_.emplace(Seconds(waiting_ - offset_));
        silence_->SetRate(rate_);
        if (playing_) silence_->Play();
        DropBuffers();
        waiting_ = offset_ = 0;
    }
    /// What was written meanwhile is lost, but keeps its time.
    void EndSilence() {
        const auto left = static_cast<size_t>(silence_->Waiting() * sampleRate_);
        heard_ += static_cast<int64_t>(silence_->Heard() * sampleRate_);
        silence_.reset();
        Queue(std::vector<int16_t>(left * 2));
    }
    void DropBuffers() {
        alSourceStop(source_);
        alSourcei(source_, AL_BUFFER, 0);
        for (const Buffer& buffer : buffers_) alDeleteBuffers(1, &buffer.name);
        buffers_.clear();
    }

    struct Buffer {
        ALuint name;
        int64_t length;
    };

    std::shared_ptr<DeviceState> device_;
    const int sampleRate_;
    ALuint source_ = 0;
    std::deque<Buffer> buffers_; ///< given to the source
    // In sample pairs:
    int64_t waiting_ = 0; ///< written and not yet heard to their buffer's end
    int64_t heard_ = 0;
    int64_t offset_ = 0;                ///< what has been heard of those that wait
    std::optional<SoundClock> silence_; ///< counts on from heard_ while there is no device
    Clock::time_point firstWaits_{};    ///< since when something waits
    float rate_ = 1;
    bool playing_ = false;
};

class OpenAlSoundOut : public SoundOut {
public:
    OpenAlSoundOut(ALCdevice* device, ALCcontext* context) : context_(context) {
        device_->device = device;
        alDistanceModel(AL_NONE);
        alDopplerFactor(0);
    }

    ~OpenAlSoundOut() override {
        const std::lock_guard lock(device_->mutex);
        if (alcGetCurrentContext() == context_) alcMakeContextCurrent(nullptr);
        alcDestroyContext(context_);
        alcCloseDevice(std::exchange(device_->device, nullptr));
    }

    std::unique_ptr<SoundStream> CreateStream(int sampleRate) override {
        return std::make_unique<OpenAlStream>(device_, sampleRate);
    }

    Voice CreateVoice(const PcmSound& sound, bool placed) override {
        alGetError();
        ALuint buffer = 0;
        alGenBuffers(1, &buffer);
        Fill(buffer, sound, placed);
        ALuint source = 0;
        if (alGetError() == AL_NO_ERROR) alGenSources(1, &source);
        if (alGetError() != AL_NO_ERROR || source == 0) {
            alDeleteBuffers(1, &buffer);
            return 0;
        }
        alSourcei(source, AL_BUFFER, static_cast<ALint>(buffer));
        alSourcei(source, AL_SOURCE_RELATIVE, placed ? AL_FALSE : AL_TRUE);
        voices_[source].length = sound.Length();
        return source;
    }

    void DestroyVoice(Voice voice) override {
        voices_.erase(voice);
        ALint buffer = 0;
        alGetSourcei(voice, AL_BUFFER, &buffer);
        alDeleteSources(1, &voice);
        const ALuint name = static_cast<ALuint>(buffer);
        alDeleteBuffers(1, &name);
    }

    void Play(Voice voice, bool loop) override {
        voices_[voice].Play(loop);
        alSourcei(voice, AL_LOOPING, loop ? AL_TRUE : AL_FALSE);
        alSourcePlay(voice);
    }

    void Stop(Voice voice) override {
        voices_[voice].Stop();
        alSourceStop(voice);
    }

    void Pause(Voice voice) override {
        voices_[voice].clock.Pause();
        alSourcePause(voice);
    }

    void Resume(Voice voice) override {
        voices_[voice].clock.Play();
        if (State(voice) == AL_PAUSED) alSourcePlay(voice);
    }

    bool IsPlaying(Voice voice) override {
        const ALint state = State(voice);
        const std::lock_guard lock(device_->mutex);
        if (!device_->IsThere()) {
            isLost_ = true;
            return voices_[voice].IsPlaying();
        }
        if (std::exchange(isLost_, false)) {
            GoOn();
            return voices_[voice].IsPlaying();
        }
        return state == AL_PLAYING || state == AL_PAUSED;
    }

    void SetAttenuation(Voice voice, int attenuation) override {
        alSourcef(voice, AL_GAIN, attenuation <= -10000 ? 0.0f : std::pow(10.0f, attenuation / 2000.0f));
    }

    // The canvas is left-handed, the sound library right-handed: with z as it is, left and right would change
    // places.
    void SetPosition(Voice voice, const SoundVector& position) override {
        alSource3f(voice, AL_POSITION, position.x, position.y, -position.z);
    }

    void SetListener(const SoundVector& position, const SoundVector& velocity, const SoundVector& front,
                     const SoundVector& top) override {
        const ALfloat orientation[] = {front.x, front.y, -front.z, top.x, top.y, -top.z};
        alListener3f(AL_POSITION, position.x, position.y, -position.z);
        alListener3f(AL_VELOCITY, velocity.x, velocity.y, -velocity.z);
        alListenerfv(AL_ORIENTATION, orientation);
    }

private:
    static void Fill(ALuint buffer, const PcmSound& sound, bool placed) {
        const ALsizei rate = static_cast<ALsizei>(sound.sampleRate);
        if (sound.channels == 2 && !placed) {
            const size_t frame = sound.bitsPerSample / 4;
            alBufferData(buffer, sound.bitsPerSample == 16 ? AL_FORMAT_STEREO16 : AL_FORMAT_STEREO8,
                         sound.data.data(), static_cast<ALsizei>(sound.data.size() / frame * frame), rate);
            return;
        }
        std::vector<int16_t> samples = MixToMono(sound);
        if (!placed) samples = OnBothSides(samples);
        alBufferData(buffer, placed ? AL_FORMAT_MONO16 : AL_FORMAT_STEREO16, samples.data(),
                     static_cast<ALsizei>(samples.size() * 2), rate);
    }

    static ALint State(Voice voice) {
        ALint state = AL_STOPPED;
        alGetSourcei(voice, AL_SOURCE_STATE, &state);
        return state;
    }

    /// The device is there again; its voices had stopped.
    void GoOn() {
        for (const auto& [voice, silent] : voices_) {
            if (!silent.IsPlaying()) continue;
            alSourcePlay(voice);
            alSourcef(voice, AL_SEC_OFFSET,
                      static_cast<float>(std::fmod(silent.clock.Heard(), silent.length)));
            if (!silent.clock.IsRunning()) alSourcePause(voice);
        }
    }

    ALCcontext* context_;
    std::shared_ptr<DeviceState> device_ = std::make_shared<DeviceState>();
    std::map<Voice, SilentVoice> voices_; ///< how far each would be without a device
    bool isLost_ = false;
};

} // namespace

double PcmSound::Length() const {
    const uint64_t bytesPerSecond = uint64_t{channels} * (bitsPerSample / 8) * sampleRate;
    return bytesPerSecond == 0 ? 0 : static_cast<double>(data.size()) / static_cast<double>(bytesPerSecond);
}

std::unique_ptr<SoundOut> SoundOut::Open(std::string& error) {
    ALCdevice* device = alcOpenDevice(nullptr);
    if (!device) {
        error = "There is no sound device.";
        return nullptr;
    }
    ALCcontext* context = alcCreateContext(device, nullptr);
    if (!context || !alcMakeContextCurrent(context)) {
        error = "The sound device cannot be used.";
        if (context) alcDestroyContext(context);
        alcCloseDevice(device);
        return nullptr;
    }
    return std::make_unique<OpenAlSoundOut>(device, context);
}

} // namespace ambrel::platform
