#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace ambrel::platform {

/// Reads a MIDI file as 16-bit stereo sound, which the FluidSynth library creates while it is read. The
/// library and its sounds are loaded only when the first MIDI file is opened.
class MidiMusic {
public:
    static bool IsMidi(const std::string& file);
    /// Returns which software must be installed on this machine to play MIDI music, e.g. "a sound font".
    /// Empty if nothing is missing.
    static std::string Missing();
    /// Returns null and sets `error` if the file is damaged or there is no synthesizer.
    static std::unique_ptr<MidiMusic> Open(const std::string& file, int sampleRate, std::string& error);
    ~MidiMusic();

    /// Returns the size of the sound in bytes.
    int64_t Size() const { return length_ * frameSize; }
    /// Returns how many bytes were read; 0 at the end.
    int Read(uint8_t* out, int wanted);
    void Seek(int64_t position) { wanted_ = position / frameSize; }
    int64_t Position() const { return wanted_ * frameSize; }
    /// Reading stops early while `interrupted` is true.
    void SetInterruptionFlag(const std::atomic<bool>& interrupted) { interrupted_ = &interrupted; }

private:
    struct Player;
    /// A position from which the song can be continued without processing what comes before.
    struct Mark {
        int64_t frame;
        int tick;
    };
    static constexpr int frameSize = 4;

    MidiMusic() = default;
    /// Moves the playing position forward or back to `wanted_`.
    bool MoveToWantedPosition();
    void SeekToStoredPosition();

    std::vector<char> song_;
    std::unique_ptr<Player> player_;
    std::vector<Mark> marks_; ///< positions at which playing can continue, about one for each second
    const std::atomic<bool>* interrupted_ = nullptr;
    int64_t length_ = 0; ///< length of the song, in frames of two samples (left and right)
    int64_t played_ = 0;
    int64_t wanted_ = 0;
};

} // namespace ambrel::platform
