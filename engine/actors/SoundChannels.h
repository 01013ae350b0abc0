#pragma once

#include "engine/host/Geometry.h"
#include "engine/host/WString.h"
#include "platform/MediaClip.h"

#include <memory>

namespace ambrel {

/// A wave file, shared by all channels that play it. Short sounds are loaded when they are first played and
/// stay in memory. Long sounds are read from the file while they play.
class Sample {
public:
    /// Returns the wave file with this name. It is only loaded if it is not in use already. If it cannot be
    /// played, returns null and writes this to the log.
    static std::shared_ptr<Sample> CacheSample(const WString& fileName);

    ~Sample();
    Sample(const Sample&) = delete;
    Sample& operator=(const Sample&) = delete;

    /// Returns the duration in seconds.
    double Length() const { return length_; }
    /// Returns the complete sound. Returns null if it is too long and must be read from the file while it
    /// plays.
    std::shared_ptr<const platform::PcmSound> GetFullyLoadedSound();
    /// Opens the file to read it while it plays. Returns null if the file no longer exists.
    std::unique_ptr<platform::MediaClip> Stream() const;

private:
    explicit Sample(const WString& fileName);

    /// Name of a temporary copy, for sounds that are stored inside another file.
    WString copy_;
    std::string file_;
    double length_ = 0;
    bool isLong_ = false;
    std::shared_ptr<const platform::PcmSound> whole_;
};

/// Plays a sound. Only uses a voice of the sound device from Play() until the sound ends, so any number of
/// channels may exist.
class SoundChannel {
public:
    SoundChannel() = default;
    SoundChannel(SoundChannel&& other) noexcept { *this = std::move(other); }
    SoundChannel& operator=(SoundChannel&& other) noexcept;
    ~SoundChannel() { Stop(); }

    /// Plays a sound from the beginning. Returns false if all voices of the sound device are in use. If
    /// `placed` is true, the sound is heard from the direction of its position.
    bool Play(Sample& sample, bool loop, bool placed);
    void Stop();
    /// Pauses the sound or continues it. A paused sound still counts as playing.
    void SetPaused(bool paused);
    bool IsPlaying() const;
    /// Sets the volume from 0.0 to 1.0. It also applies to the next sound of this channel.
    void SetVolume(double volume);
    /// Sets the position of the sound on the canvas. It also applies to the next sound of this channel.
    void SetPosition(const Vector3& position);

    static void ReleaseFinishedChannels();
    /// Updates the direction and volume of the sound. Must be called after the listener has moved.
    void ApplyGain();

private:
    bool IsSoundChannelInUse() const { return voice_ != 0 || clip_; }

    /// Voice of the sound device that plays a short sound. 0 if there is none.
    platform::SoundOut::Voice voice_ = 0;
    /// The file of a long sound while it plays. Otherwise null.
    std::unique_ptr<platform::MediaClip> clip_;
    bool isPlaced_ = false;
    double volume_ = 1.0;
    Vector3 position_;
};

/// Opens the sound device. Returns false if there is no device or sound is disabled. Then, sounds are not
/// audible, but they take the same time.
bool OpenSoundDevice();
void CloseSoundDevice();
/// Turns off all sound at the user's request. Must be called before the device is opened.
void SetSoundDisabled(bool disabled);
bool IsSoundDisabled();
/// Plays a warning sound, e.g. because a key has no effect.
void Beep();
/// Sets the listener's position on the canvas. Also makes the voices of sounds that have ended available
/// again. Called in each pass of the main loop.
void UpdateSoundListener(const Vector3& position, const Vector3& velocity, const Vector3& front,
                         const Vector3& top);

} // namespace ambrel
