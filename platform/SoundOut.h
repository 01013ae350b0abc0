#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace ambrel::platform {

/// Whole sounds in memory: unsigned 8-bit or signed 16-bit samples, channels interleaved.
struct PcmSound {
    std::vector<uint8_t> data;
    uint32_t channels = 1;
    uint32_t bitsPerSample = 16;
    uint32_t sampleRate = 44100;

    /// Seconds.
    double Length() const;
};

/// A point or direction on the canvas: x to the right, y down, z towards the viewer.
struct SoundVector {
    float x = 0;
    float y = 0;
    float z = 0;
};

/// Seconds of sound that a stream keeps waiting.
constexpr double SoundStreamReserve = 0.25;

/// Sound that arrives in pieces, as that of a film: 16-bit stereo samples. May be fed by another thread than
/// the one that controls it.
class SoundStream {
public:
    virtual ~SoundStream() = default;
    /// Appends one piece. False while enough is waiting already.
    virtual bool Write(const std::vector<int16_t>& samples) = 0;
    virtual void Play() = 0;
    virtual void Pause() = 0;
    /// Drops what waits, and counts anew.
    virtual void Clear() = 0;
    /// Seconds of the written sound that have been heard.
    virtual double Heard() = 0;
    /// From 0 to 1.
    virtual void SetGain(float gain) = 0;
    /// 2 plays twice as fast, 0 stands still.
    virtual void SetRate(float rate) = 0;
};

/// The machine's sound output: voices that play whole sounds, and the ear that hears them. A place decides
/// the direction a sound comes from, never its loudness. While no device asks for them, sounds and streams
/// keep their pace in silence.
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

    /// A voice of its own for each playing sound; a placed one is mixed down to a point. 0 when the device
    /// has none left or refuses the format.
    virtual Voice CreateVoice(const PcmSound& sound, bool placed) = 0;
    virtual void DestroyVoice(Voice voice) = 0;
    /// From the beginning.
    virtual void Play(Voice voice, bool loop) = 0;
    virtual void Stop(Voice voice) = 0;
    virtual void Pause(Voice voice) = 0;
    /// Goes on where it was paused.
    virtual void Resume(Voice voice) = 0;
    /// Until its end; also while it is paused.
    virtual bool IsPlaying(Voice voice) = 0;
    /// In hundredths of a decibel, from -10000 (silent) to 0.
    virtual void SetAttenuation(Voice voice, int attenuation) = 0;
    virtual void SetPosition(Voice voice, const SoundVector& position) = 0;
    virtual void SetListener(const SoundVector& position, const SoundVector& velocity,
                             const SoundVector& front, const SoundVector& top) = 0;
};

} // namespace ambrel::platform
