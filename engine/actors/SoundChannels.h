#pragma once

#include "engine/host/Geometry.h"
#include "engine/host/WString.h"
#include "platform/MediaClip.h"

#include <memory>

namespace ambrel {

/// A wave file, shared by all who play it. A short one is read when it plays first, and then stays in memory;
/// a long one is read while it plays.
class Sample {
public:
    /// The one that somebody still holds, or a new one. Null when it cannot be played; the log says why.
    static std::shared_ptr<Sample> CacheSample(const WString& fileName);

    ~Sample();
    Sample(const Sample&) = delete;
    Sample& operator=(const Sample&) = delete;

    /// Seconds.
    double Length() const { return length_; }
    /// Null for a long sound.
    std::shared_ptr<const platform::PcmSound> Whole();
    /// Null when the file is gone.
    std::unique_ptr<platform::MediaClip> Stream() const;

private:
    explicit Sample(const WString& fileName);

    WString copy_; ///< of a sound that has no file of its own
    std::string file_;
    double length_ = 0;
    bool isLong_ = false;
    std::shared_ptr<const platform::PcmSound> whole_;
};

/// One playing sound. What plays it is taken with Play and given back when the sound has ended, so any number
/// of channels may exist.
class SoundChannel {
public:
    SoundChannel() = default;
    SoundChannel(SoundChannel&& other) noexcept { *this = std::move(other); }
    SoundChannel& operator=(SoundChannel&& other) noexcept;
    ~SoundChannel() { Stop(); }

    /// From the beginning; false when all voices are taken. A placed sound is heard from its position.
    bool Play(Sample& sample, bool loop, bool placed);
    void Stop();
    /// A paused sound still counts as playing.
    void SetPaused(bool paused);
    bool IsPlaying() const;
    /// From 0.0 to 1.0; kept for the next Play.
    void SetVolume(double volume);
    /// In canvas units; kept for the next Play.
    void SetPosition(const Vector3& position);

    static void ReleaseFinished();
    /// The ear has moved.
    void ApplyGain();

private:
    bool IsTaken() const { return voice_ != 0 || clip_; }

    platform::SoundOut::Voice voice_ = 0;       ///< plays a short sound
    std::unique_ptr<platform::MediaClip> clip_; ///< plays a long one
    bool isPlaced_ = false;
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
