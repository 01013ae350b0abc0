#pragma once

#include "platform/SoundConverter.h"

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

/// The rate of what has none of its own.
constexpr int UsualSampleRate = 44100;

struct FreePacket {
    void operator()(AVPacket* packet) const;
};
using PacketPtr = std::unique_ptr<AVPacket, FreePacket>;

/// One stream of the file with its decoder, and the packets that were read while the other one was wanted.
/// Times are seconds.
struct MediaTrack {
    static constexpr double NoTime = -1;

    AVStream* stream = nullptr;
    AVCodecContext* codec = nullptr;
    AVFrame* frame;
    AVFrame* seen; ///< the picture before it: the next one's time is its end
    double seenFrom = 0;
    std::deque<PacketPtr> packets;
    size_t packedBytes = 0;      ///< of the packets
    int heldBack = 0;            ///< packets of which the decoder has given nothing yet
    bool drained = false;        ///< the decoder knows that nothing follows
    double skipUntil = 0;        ///< what ends before this time was only needed for decoding
    double next = NoTime;        ///< the end of what was read last
    bool isSearching = false;    ///< nothing has been found since the last Seek
    double firstNeeded = NoTime; ///< of pictures: where decoding begins

    MediaTrack();
    MediaTrack(const MediaTrack&) = delete;
    MediaTrack& operator=(const MediaTrack&) = delete;
    ~MediaTrack();

    explicit operator bool() const { return codec != nullptr; }
    /// False when the file has nothing of the type (an AVMediaType) that can be decoded.
    bool Open(AVFormatContext& format, int type);
    void Keep(PacketPtr packet);
    /// Decoding begins anew, for what is seen or heard from that time on.
    void Flush(double time);
    double Seconds(int64_t time) const;
    /// Something was found since the last Flush.
    bool HasBegun() const { return next != NoTime || heldBack > 0 || !packets.empty(); }
    /// What has been given need not be decoded again.
    double Reached() const;
};

/// The pictures and the sound of a media file as they come out of their decoders. Reads on in the file as
/// either of them needs it, and finds the place to begin for a time.
class MediaTracks {
public:
    MediaTracks() = default;
    MediaTracks(const MediaTracks&) = delete;
    MediaTracks& operator=(const MediaTracks&) = delete;
    ~MediaTracks();

    bool OpenFile(const std::string& file);
    /// MIDI music is read as the plain sound that it makes.
    bool OpenMidi(const std::string& file, std::string& error);
    bool IsMidi() const { return midi_ != nullptr; }
    /// From then on, reading ends early while this is set.
    void HearInterruption(const std::atomic<bool>& interrupted);

    /// Some packet before this time is the next one.
    bool GoTo(double time);
    /// Files whose bytes make sense from any place on are read from the first one. In others it leads
    /// nowhere.
    bool GoToFileStart();
    /// Nothing is known of what was read before.
    void BeginAt(double pictureTime, double soundTime);
    /// Some files lead to a packet from which no picture can be decoded before the wanted moment, or to one
    /// far behind the sound of that moment. Then reading begins earlier: 1, 2, 4 seconds before, and so on.
    /// There may be no sound, so this is worth less.
    bool SearchEarlier(MediaTrack& track);

    /// Reads until the track has a packet. False at the end of the file, or when `later` is set. Without
    /// `later`, only this track is wanted.
    bool Fetch(MediaTrack& track, bool* later);
    /// Puts the next decoded frame into track.frame; false at the end of the track, or when `later` is set.
    bool Decode(MediaTrack& track, bool* later);

    /// In seconds, for files that do not state it.
    double ReadLength(int64_t fileSize);
    /// These count what they read instead of noting times.
    bool IsAvi() const;

    AVFormatContext* format = nullptr;
    MediaTrack picture;
    MediaTrack sound;
    SoundConverter converter; ///< of that sound: what is on its way there is forgotten with each jump
    double start = 0;         ///< files may count from any time
    bool isSoundTimed = true; ///< from where reading began

private:
    bool FindTimeOfSound();
    double ReadToEnd();
    double TimeOf(const MediaTrack& track, const AVPacket& packet) const;
    bool IsFarAhead(const MediaTrack& other, const MediaTrack& track) const;
    bool IsNeeded(MediaTrack& track, const AVPacket& packet) const;
    bool IsInterrupted() const { return interrupted_ && *interrupted_; }

    std::unique_ptr<MidiMusic> midi_;
    AVIOContext* reader_ = nullptr;
    double searchFrom_ = 0; ///< where in the film reading began after the last Seek
    bool atEnd_ = false;
    const std::atomic<bool>* interrupted_ = nullptr;
};

} // namespace ambrel::platform
