#include "engine/actors/SoundChannels.h"

#include "engine/host/Log.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

namespace ambrel {

namespace {

using platform::SoundOut;
using platform::SoundVector;

/// Sounds that may play at the same time.
constexpr size_t channelCount = 32;

/// Who plays on the sound output.
struct Output {
    std::vector<SoundChannel*> playing;
    std::unique_ptr<platform::SoundStream> beep;
    bool disabled = false;
};

Output& TheOutput() {
    // Never destroyed: channels may outlive everything else.
    static Output& output = *new Output;
    return output;
}

SoundVector ToSound(const Vector3& vector) {
    return {static_cast<float>(vector.x), static_cast<float>(vector.y), static_cast<float>(vector.z)};
}

/// Twice as loud sounds about twice as loud; 0 is silent.
int Attenuation(double volume) {
    const double value = (1 - std::pow(2.0, -8 * volume)) * 10000 - 10000;
    return static_cast<int>(std::clamp(value, -10000.0, 0.0));
}

/// Voices belong to their device, so they end with it.
void ReplaceDevice(std::unique_ptr<SoundOut> device) {
    Output& output = TheOutput();
    while (!output.playing.empty()) output.playing.back()->Stop();
    SoundOut::Use(std::move(device));
}

} // namespace

SoundChannel& SoundChannel::operator=(SoundChannel&& other) noexcept {
    if (this == &other) return *this;
    Stop();
    voice_ = std::exchange(other.voice_, 0);
    volume_ = other.volume_;
    position_ = other.position_;
    std::replace(TheOutput().playing.begin(), TheOutput().playing.end(), &other, this);
    return *this;
}

bool SoundChannel::Play(const Sample& sample, bool loop, bool placed) {
    Stop();
    Output& output = TheOutput();
    ReleaseFinished();
    if (output.playing.size() >= channelCount) return false;
    voice_ = SoundOut::Current().CreateVoice(sample.Sound(), placed);
    if (voice_ == 0) return false;
    output.playing.push_back(this);
    SoundOut::Current().SetAttenuation(voice_, Attenuation(volume_));
    if (placed) SoundOut::Current().SetPosition(voice_, ToSound(position_));
    SoundOut::Current().Play(voice_, loop);
    return true;
}

void SoundChannel::Stop() {
    if (voice_ == 0) return;
    Output& output = TheOutput();
    SoundOut::Current().Stop(voice_);
    SoundOut::Current().DestroyVoice(voice_);
    voice_ = 0;
    std::erase(output.playing, this);
}

void SoundChannel::SetPaused(bool paused) {
    if (voice_ == 0) return;
    paused ? SoundOut::Current().Pause(voice_) : SoundOut::Current().Resume(voice_);
}

void SoundChannel::ReleaseFinished() {
    const std::vector<SoundChannel*> channels = TheOutput().playing;
    for (SoundChannel* channel : channels) {
        if (!channel->IsPlaying()) channel->Stop();
    }
}

bool SoundChannel::IsPlaying() const {
    return voice_ != 0 && SoundOut::Current().IsPlaying(voice_);
}

void SoundChannel::SetVolume(double volume) {
    if (volume_ == volume) return;
    volume_ = volume;
    if (voice_ != 0) SoundOut::Current().SetAttenuation(voice_, Attenuation(volume));
}

void SoundChannel::SetPosition(const Vector3& position) {
    if (position_ == position) return;
    position_ = position;
    if (voice_ != 0) SoundOut::Current().SetPosition(voice_, ToSound(position));
}

bool OpenSoundDevice() {
    if (IsSoundDisabled()) return false;
    CloseSoundDevice();
    std::string error;
    SoundOut::Use(SoundOut::Open(error));
    if (!error.empty()) LogPrintfLn("%s Sounds are silent until there is one.", error);
    return error.empty();
}

void CloseSoundDevice() {
    ReplaceDevice(SoundOut::OpenSilent());
}

void SetSoundDisabled(bool disabled) {
    TheOutput().disabled = disabled;
    if (disabled) CloseSoundDevice();
}

bool IsSoundDisabled() {
    return TheOutput().disabled;
}

void Beep() {
    constexpr int rate = 44100, length = rate / 8;
    constexpr double radians = 2 * std::numbers::pi * 660 / rate, loudness = 8000;
    std::vector<int16_t> samples;
    for (int i = 0; i < length; ++i) {
        const double fading = 1 - static_cast<double>(i) / length;
        samples.insert(samples.end(), 2, static_cast<int16_t>(loudness * fading * std::sin(i * radians)));
    }
    std::unique_ptr<platform::SoundStream>& beep = TheOutput().beep;
    beep = SoundOut::Current().CreateStream(rate);
    if (beep && beep->Write(samples)) beep->Play();
}

void UpdateSoundListener(const Vector3& position, const Vector3& velocity, const Vector3& front,
                         const Vector3& top) {
    SoundOut::Current().SetListener(ToSound(position), ToSound(velocity), ToSound(front), ToSound(top));
    SoundChannel::ReleaseFinished();
}

} // namespace ambrel
