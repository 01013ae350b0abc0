#include "engine/actors/SoundChannels.h"

#include "engine/gui/controls/AlertSound.h"
#include "engine/host/log/Log.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

namespace ambrel {

namespace {

using platform::SoundOut;

/// Maximum number of sounds playing at the same time.
constexpr size_t channelCount = 32;

/// The state of the sound device, with all sounds that are playing.
struct Output {
    std::vector<SoundChannel*> playing;
    Vector3 ear;
    std::unique_ptr<platform::SoundStream> beep;
    bool disabled = false;
};

Output& TheOutput() {
    // This object is never deleted, because sounds may still use it while the program ends.
    static Output& output = *new Output;
    return output;
}

/// Returns from which side a sound at this position is heard, from -1 (left) to 1 (right).
double SideOf(const Vector3& position) {
    const Vector3 way = position - TheOutput().ear;
    const double length = way.Length();
    return length > 0 ? std::clamp(way.x / length, -1.0, 1.0) : 0;
}

} // namespace

SoundChannel& SoundChannel::operator=(SoundChannel&& other) noexcept {
    if (this == &other) return *this;
    Stop();
    voice_ = std::exchange(other.voice_, 0);
    clip_ = std::move(other.clip_);
    isPlaced_ = other.isPlaced_;
    volume_ = other.volume_;
    position_ = other.position_;
    std::replace(TheOutput().playing.begin(), TheOutput().playing.end(), &other, this);
    return *this;
}

bool SoundChannel::Play(Sample& sample, bool loop, bool placed) {
    Stop();
    Output& output = TheOutput();
    ReleaseFinishedChannels();
    if (output.playing.size() >= channelCount) return false;
    if (auto whole = sample.GetFullyLoadedSound()) {
        voice_ = SoundOut::Current().CreateVoice(std::move(whole));
    } else {
        clip_ = sample.Stream();
    }
    if (!IsSoundChannelInUse()) return false;
    output.playing.push_back(this);
    isPlaced_ = placed;
    ApplyGain();
    if (clip_) {
        clip_->SetRange(0, 0, loop);
        clip_->Play();
    } else {
        SoundOut::Current().Play(voice_, loop);
    }
    return true;
}

void SoundChannel::Stop() {
    if (!IsSoundChannelInUse()) return;
    if (voice_ != 0) {
        SoundOut::Current().Stop(voice_);
        SoundOut::Current().DestroyVoice(std::exchange(voice_, 0));
    }
    clip_.reset();
    std::erase(TheOutput().playing, this);
}

void SoundChannel::SetPaused(bool paused) {
    if (clip_) paused ? clip_->Pause() : clip_->Play();
    if (voice_ != 0) paused ? SoundOut::Current().Pause(voice_) : SoundOut::Current().Resume(voice_);
}

void SoundChannel::ReleaseFinishedChannels() {
    const std::vector<SoundChannel*> channels = TheOutput().playing;
    for (SoundChannel* channel : channels) {
        if (!channel->IsPlaying()) channel->Stop();
    }
}

bool SoundChannel::IsPlaying() const {
    return clip_ ? !clip_->IsAtEnd() : voice_ != 0 && SoundOut::Current().IsPlaying(voice_);
}

void SoundChannel::SetVolume(double volume) {
    if (volume_ == volume) return;
    volume_ = volume;
    ApplyGain();
}

void SoundChannel::SetPosition(const Vector3& position) {
    if (position_ == position) return;
    position_ = position;
    ApplyGain();
}

void SoundChannel::ApplyGain() {
    if (!IsSoundChannelInUse()) return;
    double left = platform::GainFromVolume(volume_), right = left;
    if (isPlaced_) {
        // The side from which the sound is heard, from -1 (left) to 1 (right). It determines how loud each
        // speaker is. The total loudness is always the same.
        const double side = SideOf(position_);
        left *= std::sqrt((1 - side) / 2);
        right *= std::sqrt((1 + side) / 2);
    }
    const platform::SoundGain gain{static_cast<float>(left), static_cast<float>(right), isPlaced_};
    if (clip_) clip_->SetGain(gain);
    if (voice_ != 0) SoundOut::Current().SetGain(voice_, gain);
}

bool OpenSoundDevice() {
    if (IsSoundDisabled()) return false;
    CloseSoundDevice();
    std::string error;
    SoundOut::Use(SoundOut::Open(error));
    alertSound = Beep;
    if (!error.empty()) LogPrintfLn("%s Sounds are silent until there is one.", error);
    return error.empty();
}

void CloseSoundDevice() {
    // Stop all sounds before the device is closed, because they still use it.
    while (!TheOutput().playing.empty()) TheOutput().playing.back()->Stop();
    SoundOut::Use(SoundOut::OpenSilentOutput());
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
    std::vector<platform::SoundSample> samples;
    for (int i = 0; i < length; ++i) {
        const double fading = 1 - static_cast<double>(i) / length;
        const auto sample = static_cast<int16_t>(loudness * fading * std::sin(i * radians));
        samples.push_back({sample, sample});
    }
    std::unique_ptr<platform::SoundStream>& beep = TheOutput().beep;
    beep = SoundOut::Current().CreateStream(rate);
    if (beep && beep->Write(samples)) beep->Play();
}

void UpdateSoundListener(const Vector3& position) {
    Output& output = TheOutput();
    output.ear = position;
    for (SoundChannel* channel : output.playing) channel->ApplyGain();
    SoundChannel::ReleaseFinishedChannels();
}

} // namespace ambrel
