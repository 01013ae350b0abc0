#pragma once

#include "engine/host/Geometry.h"
#include "engine/host/WString.h"
#include "platform/SoundOut.h"

#include <memory>

namespace ambrel {

/// A wave file in memory, shared by all who play it.
class Sample {
public:
    /// Loads the file, or returns the copy that somebody still holds. Null when it cannot be played; the log
    /// says why.
    static std::shared_ptr<const Sample> CacheSample(const WString& fileName);

    const platform::PcmSound& Sound() const { return sound_; }
    double Length() const { return sound_.Length(); }

private:
    platform::PcmSound sound_;
};

/// One playing sound. The device's voice is taken with Play and given back when the sound has ended, so any
/// number of channels may exist.
class SoundChannel {
public:
    SoundChannel() = default;
    SoundChannel(SoundChannel&& other) noexcept { *this = std::move(other); }
    SoundChannel& operator=(SoundChannel&& other) noexcept;
    ~SoundChannel() { Stop(); }

    /// From the beginning; false when all voices are taken. A placed sound is heard from its position.
    bool Play(const Sample& sample, bool loop, bool placed);
    void Stop();
    /// A paused sound still counts as playing.
    void SetPaused(bool paused);
    bool IsPlaying() const;
    /// From 0.0 to 1.0; kept for the next Play.
    void SetVolume(double volume);
    /// In canvas units; kept for the next Play.
    void SetPosition(const Vector3& position);

    /// Gives the voices of ended sounds back.
    static void ReleaseFinished();

private:
    platform::SoundOut::Voice voice_ = 0;
    double volume_ = 1.0;
    Vector3 position_;
};

/// Opens the sound output. While there is no device, or with sound disabled, the answer is false, and sounds
/// take their time in silence.
bool OpenSoundDevice();
void CloseSoundDevice();
/// The user's wish for silence; set before the device is opened.
void SetSoundDisabled(bool disabled);
bool IsSoundDisabled();
/// Tells the user that there is nothing to do.
void Beep();
/// Once in every pass: the ear's place on the canvas; channels whose sound has ended give their voice back.
void UpdateSoundListener(const Vector3& position, const Vector3& velocity, const Vector3& front,
                         const Vector3& top);

} // namespace ambrel
