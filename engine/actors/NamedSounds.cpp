#include "engine/actors/NamedSounds.h"

#include <utility>

namespace ambrel {

bool NamedSounds::Play(const WString& fileName, bool loop, double volume) {
    if (IsSoundDisabled()) return false;
    std::shared_ptr<Sample> sample = Sample::CacheSample(fileName);
    if (!sample) return false;
    SoundChannel channel;
    channel.SetVolume(volume);
    channel.Play(*sample, loop, false);
    std::erase_if(sounds_,
                  [&](const Sound& sound) { return sound.name == fileName && !sound.channel.IsPlaying(); });
    sounds_.push_back(
        {fileName, std::move(sample), loop, platform::Clock::Current().Now(), std::move(channel)});
    return true;
}

NamedSounds::Sound* NamedSounds::Find(const WString& fileName) {
    Sound* found = nullptr;
    for (Sound& sound : sounds_)
        if (sound.name == fileName && sound.channel.IsPlaying()) found = &sound;
    return found;
}

void NamedSounds::Stop(const WString& fileName) {
    if (Sound* sound = Find(fileName)) sound->channel.Stop();
}

void NamedSounds::SetVolume(const WString& fileName, double volume) {
    if (Sound* sound = Find(fileName)) sound->channel.SetVolume(volume);
}

void NamedSounds::SetPaused(bool paused) {
    for (Sound& sound : sounds_) sound.channel.SetPaused(paused);
}

void NamedSounds::OnPress() {
    for (Sound& sound : sounds_) sound.isOlderThanPress = true;
}

void NamedSounds::EndScene() {
    const platform::Clock::Duration now = platform::Clock::Current().Now();
    std::erase_if(sounds_, [now](const Sound& sound) {
        return sound.loops || now - sound.started >= std::chrono::seconds(1) || !sound.channel.IsPlaying() ||
               (sound.isOlderThanPress && sound.sample->Length() >= 1);
    });
}

} // namespace ambrel
