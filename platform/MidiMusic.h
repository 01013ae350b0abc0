#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace ambrel::platform {

/// A MIDI file as a stretch of 16-bit stereo sound, which FluidSynth plays while it is read. Library and
/// sound font are looked for when the first piece opens; nothing else needs them.
class MidiMusic {
public:
    static bool IsMidi(const std::string& file);
    /// What this machine has to get before it plays any, or nothing.
    static std::string Missing();
    /// Null, with a reason, without a synthesiser or for a damaged file.
    static std::unique_ptr<MidiMusic> Open(const std::string& file, int sampleRate, std::string& error);
    ~MidiMusic();

    /// In bytes, as all positions here.
    int64_t Size() const { return length_ * frameSize; }
    /// Returns how many bytes were read; 0 at the end.
    int Read(uint8_t* out, int wanted);
    void Seek(int64_t position) { wanted_ = position / frameSize; }
    int64_t Position() const { return wanted_ * frameSize; }
    /// Reading ends early while this is set.
    void HearInterruption(const std::atomic<bool>& interrupted) { interrupted_ = &interrupted; }

private:
    struct Player;
    /// A place from which the song can go on without what comes before.
    struct Mark {
        int64_t frame;
        int tick;
    };
    static constexpr int frameSize = 4;

    MidiMusic() = default;
    /// Goes on, or back, to the wanted frame.
    bool GoToWanted();
    void JumpNear();

    std::vector<char> song_;
    std::unique_ptr<Player> player_;
    std::vector<Mark> marks_; ///< about one in each second
    const std::atomic<bool>* interrupted_ = nullptr;
    int64_t length_ = 0; ///< in frames, as the two below
    int64_t played_ = 0;
    int64_t wanted_ = 0;
};

} // namespace ambrel::platform
