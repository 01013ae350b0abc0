#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace ambrel::platform {

/// Left and right.
using SoundSample = std::array<int16_t, 2>;

/// A whole sound in memory.
struct PcmSound {
    std::vector<SoundSample> samples;
    int sampleRate = 44100;

    /// Seconds.
    double Length() const { return static_cast<double>(samples.size()) / sampleRate; }
};

/// How loud a sound is on either side, from 0 to 1.
struct SoundGain {
    float left = 1;
    float right = 1;
    /// It comes from one place, so each side hears all of it.
    bool isPlaced = false;
};

/// The gain for a volume as users set it, from 0 to 1: twice as much sounds about twice as loud.
double GainOf(double volume);

/// Seconds of sound that a stream keeps waiting.
constexpr double SoundStreamReserve = 0.25;

/// Sound that arrives in pieces, as that of a film. May be fed by another thread than the one that controls
/// it.
class SoundStream {
public:
    virtual ~SoundStream() = default;
    /// Appends one piece. False while enough is waiting already.
    virtual bool Write(const std::vector<SoundSample>& samples) = 0;
    virtual void Play() = 0;
    virtual void Pause() = 0;
    /// Drops what waits, and counts anew.
    virtual void Clear() = 0;
    /// Seconds of the written sound that have been heard.
    virtual double Heard() = 0;
    virtual void SetGain(const SoundGain& gain) = 0;
    /// 2 plays twice as fast, 0 stands still.
    virtual void SetRate(float rate) = 0;
};

/// The machine's sound output: voices that play whole sounds, and streams. While no device asks for them,
/// both keep their pace in silence.
class SoundOut {
public:
    using Voice = uint32_t; ///< 0 is no voice

    /// The default device. With a reason when there is none yet; sounds are heard as soon as there is one.
    static std::unique_ptr<SoundOut> Open(std::string& error);
    /// Plays nothing, but every sound takes its time.
    static std::unique_ptr<SoundOut> OpenSilent();

    /// The output in use; a silent one until another is put in its place. Streams outlive it, silently.
    static SoundOut& Current();
    static void Use(std::unique_ptr<SoundOut> output);

    virtual ~SoundOut() = default;

    virtual std::unique_ptr<SoundStream> CreateStream(int sampleRate) = 0;

    /// A voice of its own for each time a sound plays; all share its samples.
    virtual Voice CreateVoice(std::shared_ptr<const PcmSound> sound) = 0;
    virtual void DestroyVoice(Voice voice) = 0;
    /// From the beginning.
    virtual void Play(Voice voice, bool loop) = 0;
    virtual void Stop(Voice voice) = 0;
    virtual void Pause(Voice voice) = 0;
    /// Goes on where it was paused.
    virtual void Resume(Voice voice) = 0;
    /// Until its end; also while it is paused.
    virtual bool IsPlaying(Voice voice) = 0;
    virtual void SetGain(Voice voice, const SoundGain& gain) = 0;
};

} // namespace ambrel::platform
