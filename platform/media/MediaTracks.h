#pragma once

#include "platform/media/SoundConverter.h"

#include <atomic>
#include <deque>
#include <memory>
#include <string>

struct AVCodecContext;
struct AVFormatContext;
struct AVFrame;
struct AVIOContext;
struct AVPacket;
struct AVStream;

namespace ambrel::platform {

class MidiMusic;

/// Sample rate for MIDI music and for films without sound.
constexpr int UsualSampleRate = 44100;

struct FreePacket {
    void operator()(AVPacket* packet) const;
};
using PacketPtr = std::unique_ptr<AVPacket, FreePacket>;

/// The pictures or the sound of a media file, with their decoder. In the file, packets of pictures and sound
/// are mixed. Packets that are read before they are needed are stored here. Times are in seconds.
struct MediaTrack {
    static constexpr double NoTime = -1;

    AVStream* stream = nullptr;
    AVCodecContext* codec = nullptr;
    AVFrame* frame;
    AVFrame* seen; ///< the picture before `frame`; it is visible until `frame` begins
    double seenFrom = 0;
    std::deque<PacketPtr> packets;
    size_t packedBytes = 0;      ///< total size of `packets`
    int heldBack = 0;            ///< number of packets for which the decoder has not returned a picture yet
    bool drained = false;        ///< the decoder has been told that no packet follows
    double skipUntil = 0;        ///< pictures and sound before this time are decoded but not returned
    double next = NoTime;        ///< end of the last decoded picture or sound
    bool isSearching = false;    ///< true if nothing has been decoded since the last seek
    double firstNeeded = NoTime; ///< time of the packet at which decoding of pictures must begin

    MediaTrack();
    MediaTrack(const MediaTrack&) = delete;
    MediaTrack& operator=(const MediaTrack&) = delete;
    ~MediaTrack();

    explicit operator bool() const { return codec != nullptr; }
    /// Opens the decoder for the best stream of `type` (an AVMediaType). Returns false if there is none.
    bool Open(AVFormatContext& format, int type);
    void Keep(PacketPtr packet);
    /// Restarts decoding. Pictures and sound before `time` are skipped.
    void RestartDecodingAt(double time);
    double Seconds(int64_t time) const;
    /// True if any packet has been read since the last call of RestartDecodingAt.
    bool HasReadPackets() const { return next != NoTime || heldBack > 0 || !packets.empty(); }
    /// Returns the time up to which pictures or sound have already been returned.
    double DecodedEndTime() const;
};

/// Reads and decodes the pictures and the sound of a media file. In the file, packets of pictures and packets
/// of sound are mixed. So to reach the next picture, it may be necessary to read some sound in advance, and
/// vice versa.
class MediaTracks {
public:
    /// Seconds of sound to decode before the wanted time, because decoders need the preceding data. MP3 files
    /// with a low data rate need about half a second. Otherwise, they begin with silence.
    static constexpr double SoundLead = 1;

    MediaTracks() = default;
    MediaTracks(const MediaTracks&) = delete;
    MediaTracks& operator=(const MediaTracks&) = delete;
    ~MediaTracks();

    bool OpenFile(const std::string& file);
    /// Opens MIDI music, which is read as uncompressed sound.
    bool OpenMidi(const std::string& file, std::string& error);
    bool IsMidi() const { return midi_ != nullptr; }
    /// Reading and decoding stop early while `interrupted` is true.
    void SetInterruptionFlag(const std::atomic<bool>& interrupted);

    /// Seeks in the file to a packet at or before `time`.
    bool SeekToTime(double time);
    /// Seeks to the first packet of the file.
    bool SeekToFileStart();
    /// Restarts decoding. Pictures and sound can start at different times.
    void StartDecodingAt(double pictureTime, double soundTime);
    /// Seeks to an earlier position in the file. Call this function if nothing was found for the wanted time
    /// after a seek. Each call goes further back: 1, 2, 4 seconds before the wanted time, and so on. Returns
    /// false if this is not possible.
    bool SeekFurtherBack(MediaTrack& track);

    /// Reads until `track` has a packet. Returns false at the end of the file. Also returns false and sets
    /// `later` if the other track (pictures or sound) must be decoded first, because too many of its packets
    /// are waiting. If `later` is null, those packets are discarded.
    bool ReadNextPacket(MediaTrack& track, bool* later);
    /// Decodes the next picture or sound into track.frame. Returns false at the end of the track, or if
    /// `later` was set.
    bool Decode(MediaTrack& track, bool* later);

    /// Finds the length in seconds by reading the file, for formats that do not store it.
    double FindUnstoredDuration(int64_t fileSize);
    /// True for AVI files, in which packets have numbers instead of times.
    bool IsAvi() const;

    AVFormatContext* format = nullptr;
    MediaTrack picture;
    MediaTrack sound;
    SoundConverter converter; ///< converts the decoded sound to the wanted format
    double start = 0;         ///< time of the first packet; some files do not begin at 0
    bool isSoundTimed = true; ///< false if the time of the next sound is unknown after a seek

private:
    bool FindTimedSoundPacket();
    double MeasureDurationByReading();
    double TimeOf(const MediaTrack& track, const AVPacket& packet) const;
    bool ArePacketsPilingUp(const MediaTrack& other, const MediaTrack& track) const;
    bool MustDecodePacket(MediaTrack& track, const AVPacket& packet) const;
    bool IsInterrupted() const { return interrupted_ && *interrupted_; }

    std::unique_ptr<MidiMusic> midi_;
    AVIOContext* reader_ = nullptr;
    double searchFrom_ = 0; ///< time in the film requested by the last seek
    bool atEnd_ = false;
    const std::atomic<bool>* interrupted_ = nullptr;
};

} // namespace ambrel::platform
