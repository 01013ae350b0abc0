#pragma once

#include "engine/host/Geometry.h"
#include "engine/host/WString.h"
#include "platform/media/MediaClip.h"

#include <memory>

namespace ambrel {

/// A sound file. All channels that play the same file share this object. Short sounds are loaded when they
/// are first played, and stay in memory. Long sounds are read from the file while they play.
class Sample {
public:
    /// Returns the object for this sound file. If the file is already in use, returns the existing object. If
    /// it cannot be played, returns null and writes the reason to the log.
    static std::shared_ptr<Sample> CacheSample(const WString& fileName);

    ~Sample();
    Sample(const Sample&) = delete;
    Sample& operator=(const Sample&) = delete;

    /// Returns the duration in seconds.
    double Length() const { return length_; }
    /// Returns the whole sound if it is short. Returns null if it is long and must be read from the file
    /// while it plays.
    std::shared_ptr<const platform::PcmSound> GetFullyLoadedSound();
    /// Opens a long sound, which is read while it plays. Returns null if the file no longer exists.
    std::unique_ptr<platform::MediaClip> Stream() const;

private:
    explicit Sample(const WString& fileName);

    /// If the sound is stored inside the program, the path of a temporary file with a copy of it. Otherwise
    /// empty.
    WString copy_;
    std::string file_;
    double length_ = 0;
    bool isLong_ = false;
    std::shared_ptr<const platform::PcmSound> whole_;
};

/// Plays a sound. Any number of channels can exist, but only a limited number of them can play at the same
/// time.
class SoundChannel {
public:
    SoundChannel() = default;
    SoundChannel(SoundChannel&& other) noexcept { *this = std::move(other); }
    SoundChannel& operator=(SoundChannel&& other) noexcept;
    ~SoundChannel() { Stop(); }

    /// Plays a sound from the beginning. If `placed` is true, the viewer hears it from the side that was set
    /// with SetPosition(). Returns false if too many sounds are already playing.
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
    /// Updates the side from which the sound is heard, and its volume. Must be called after the listener has
    /// moved.
    void ApplyGain();

private:
    bool IsSoundChannelInUse() const { return voice_ != 0 || clip_; }

    /// Number by which the sound device knows this sound while it plays. 0 if it is not playing, or if it is
    /// a long sound.
    platform::SoundOut::Voice voice_ = 0;
    /// The file of a long sound while it plays. Otherwise null.
    std::unique_ptr<platform::MediaClip> clip_;
    bool isPlaced_ = false;
    double volume_ = 1.0;
    Vector3 position_;
};

/// Opens the sound device. Returns false if there is none, or if sound is turned off. Sounds are not audible
/// then, but still take the same time.
bool OpenSoundDevice();
void CloseSoundDevice();
/// If `disabled` is true, no sounds are audible. Must be called before OpenSoundDevice().
void SetSoundDisabled(bool disabled);
bool IsSoundDisabled();
/// Plays a warning sound, e.g. because a key has no effect.
void Beep();
/// Sets the position on the canvas from which the viewer hears the sounds. Must be called in each pass of the
/// main loop, because it also releases sounds that have ended.
void UpdateSoundListener(const Vector3& position);

} // namespace ambrel
