#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace ambrel::platform {

/// A left and a right sample.
using SoundSample = std::array<int16_t, 2>;

/// A complete sound in memory.
struct PcmSound {
    std::vector<SoundSample> samples;
    int sampleRate = 44100;

    /// Length in seconds.
    double Length() const { return static_cast<double>(samples.size()) / sampleRate; }
};

/// Volume of the left and the right side, from 0 to 1.
struct SoundGain {
    float left = 1;
    float right = 1;
    /// If true, left and right channel are mixed and both sides play the same sound, as if it came from one
    /// point.
    bool isPlaced = false;
};

/// Converts the volume that users set (0 to 1) into a gain, e.g. 0.5 into 0.49 and 0.25 into 0.06.
double GainFromVolume(double volume);

/// Seconds of sound that a stream keeps in reserve.
constexpr double SoundStreamReserve = 0.25;

/// Sound that is written in pieces while it plays, e.g. of a film. One thread may write while another one
/// controls it.
class SoundStream {
public:
    virtual ~SoundStream() = default;
    /// Appends samples. Returns false if enough are waiting already.
    virtual bool Write(const std::vector<SoundSample>& samples) = 0;
    virtual void Play() = 0;
    virtual void Pause() = 0;
    /// Discards the samples that have not been played yet, and resets Heard to 0.
    virtual void Clear() = 0;
    /// Returns how many seconds of the written sound have been played.
    virtual double Heard() = 0;
    virtual void SetGain(const SoundGain& gain) = 0;
    /// Changes the speed. 2 plays at double speed, 0 stops.
    virtual void SetRate(float rate) = 0;
};

/// The sound output. Voices play complete sounds. Streams play sound that is written in pieces. Without a
/// sound device, voices and streams take the same time, but are silent.
class SoundOut {
public:
    using Voice = uint32_t; ///< number of a voice; 0 is never used

    /// Opens the default sound device. If there is none, sets `error`; sound starts as soon as one is
    /// available.
    static std::unique_ptr<SoundOut> Open(std::string& error);
    /// Creates an output without sound. Playing a sound still takes as long as if it were heard.
    static std::unique_ptr<SoundOut> OpenSilentOutput();

    /// Returns the output in use, which is silent by default. Streams may outlive it and are silent then.
    static SoundOut& Current();
    static void Use(std::unique_ptr<SoundOut> output);

    virtual ~SoundOut() = default;

    virtual std::unique_ptr<SoundStream> CreateStream(int sampleRate) = 0;

    /// Creates a voice, which plays a sound. To play the same sound several times at once, create several
    /// voices. They share its samples.
    virtual Voice CreateVoice(std::shared_ptr<const PcmSound> sound) = 0;
    virtual void DestroyVoice(Voice voice) = 0;
    /// Plays from the beginning.
    virtual void Play(Voice voice, bool loop) = 0;
    virtual void Stop(Voice voice) = 0;
    virtual void Pause(Voice voice) = 0;
    /// Continues after Pause.
    virtual void Resume(Voice voice) = 0;
    /// True until the sound has ended, also while it is paused.
    virtual bool IsPlaying(Voice voice) = 0;
    virtual void SetGain(Voice voice, const SoundGain& gain) = 0;
};

} // namespace ambrel::platform
