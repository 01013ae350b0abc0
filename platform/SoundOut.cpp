#include "platform/SoundOut.h"

#include <AL/al.h>
#include <AL/alc.h>

#include <chrono>
#include <cmath>
#include <cstring>
#include <mutex>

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

/// Streams work from two threads, and may be left over when the device closes.
struct DeviceState {
    std::mutex mutex;
    bool open = true;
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
        if (!device_->open) return;
        DropBuffers();
        alDeleteSources(1, &source_);
    }

    bool Write(const std::vector<int16_t>& samples) override {
        const std::lock_guard lock(device_->mutex);
        if (!device_->open) return true;
        TakeHeardBuffers();
        if (static_cast<double>(waiting_) / sampleRate_ > SoundStreamReserve) return false;
        if (waiting_ == 0) firstWaits_ = Now();
        ALuint buffer = 0;
        alGenBuffers(1, &buffer);
        alBufferData(buffer, AL_FORMAT_STEREO16, samples.data(), static_cast<ALsizei>(samples.size() * 2),
                     sampleRate_);
        alSourceQueueBuffers(source_, 1, &buffer);
        waiting_ += static_cast<int64_t>(samples.size() / 2);
        StartWhenReady();
        return true;
    }
    void Play() override {
        const std::lock_guard lock(device_->mutex);
        playing_ = true;
        if (device_->open) StartWhenReady();
    }
    void Pause() override {
        const std::lock_guard lock(device_->mutex);
        playing_ = false;
        if (device_->open) alSourcePause(source_);
    }
    void Clear() override {
        const std::lock_guard lock(device_->mutex);
        if (device_->open) DropBuffers();
        heard_ = waiting_ = 0;
    }
    double Heard() override {
        const std::lock_guard lock(device_->mutex);
        if (!device_->open) return static_cast<double>(heard_) / sampleRate_;
        TakeHeardBuffers();
        ALint offset = 0;
        if (State() != AL_STOPPED) alGetSourcei(source_, AL_SAMPLE_OFFSET, &offset);
        StartWhenReady();
        return static_cast<double>(heard_ + offset) / sampleRate_;
    }
    void SetGain(float gain) override {
        const std::lock_guard lock(device_->mutex);
        if (device_->open) alSourcef(source_, AL_GAIN, gain);
    }
    void SetRate(float rate) override {
        const std::lock_guard lock(device_->mutex);
        if (device_->open && rate > 0) alSourcef(source_, AL_PITCH, rate);
    }

private:
    using Clock = std::chrono::steady_clock;
    static Clock::time_point Now() { return Clock::now(); }

    /// The source stops by itself when it runs dry. With only a little sound it would do so again at once,
    /// which clicks; but what is still little after a while is all there is.
    void StartWhenReady() {
        constexpr std::chrono::milliseconds Enough(100);
        if (!playing_ || waiting_ == 0 || State() == AL_PLAYING) return;
        if (waiting_ * 1000 >= Enough.count() * sampleRate_ || Now() - firstWaits_ >= Enough)
            alSourcePlay(source_);
    }
    ALint State() const {
        ALint state = AL_STOPPED;
        alGetSourcei(source_, AL_SOURCE_STATE, &state);
        return state;
    }
    void TakeHeardBuffers() {
        ALint count = 0;
        alGetSourcei(source_, AL_BUFFERS_PROCESSED, &count);
        for (; count > 0; --count) {
            ALuint buffer = 0;
            alSourceUnqueueBuffers(source_, 1, &buffer);
            ALint bytes = 0;
            alGetBufferi(buffer, AL_SIZE, &bytes);
            alDeleteBuffers(1, &buffer);
            heard_ += bytes / 4;
            waiting_ -= bytes / 4;
        }
        // All that a stopped source is given later would count as heard.
        if (State() == AL_STOPPED) alSourceRewind(source_);
    }
    void DropBuffers() {
        alSourceStop(source_);
        TakeHeardBuffers();
        alSourcei(source_, AL_BUFFER, 0);
    }

    std::shared_ptr<DeviceState> device_;
    const int sampleRate_;
    ALuint source_ = 0;
    int64_t waiting_ = 0; ///< sample pairs that were written and not yet heard to their buffer's end
    int64_t heard_ = 0;
    Clock::time_point firstWaits_{}; ///< since when something waits
    bool playing_ = false;
};

class OpenAlSoundOut : public SoundOut {
public:
    OpenAlSoundOut(ALCdevice* device, ALCcontext* context) : device_(device), context_(context) {
        alDistanceModel(AL_NONE);
        alDopplerFactor(0);
    }

    ~OpenAlSoundOut() override {
        const std::lock_guard lock(state_->mutex);
        state_->open = false;
        if (alcGetCurrentContext() == context_) alcMakeContextCurrent(nullptr);
        alcDestroyContext(context_);
        alcCloseDevice(device_);
    }

    std::unique_ptr<SoundStream> CreateStream(int sampleRate) override {
        return std::make_unique<OpenAlStream>(state_, sampleRate);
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
        return source;
    }

    void DestroyVoice(Voice voice) override {
        ALint buffer = 0;
        alGetSourcei(voice, AL_BUFFER, &buffer);
        alDeleteSources(1, &voice);
        const ALuint name = static_cast<ALuint>(buffer);
        alDeleteBuffers(1, &name);
    }

    void Play(Voice voice, bool loop) override {
        alSourcei(voice, AL_LOOPING, loop ? AL_TRUE : AL_FALSE);
        alSourcePlay(voice);
    }

    void Stop(Voice voice) override { alSourceStop(voice); }

    bool IsPlaying(Voice voice) const override {
        ALint state = AL_STOPPED;
        alGetSourcei(voice, AL_SOURCE_STATE, &state);
        return state == AL_PLAYING;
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

    ALCdevice* device_;
    ALCcontext* context_;
    std::shared_ptr<DeviceState> state_ = std::make_shared<DeviceState>();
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
