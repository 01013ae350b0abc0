#pragma once

#include "platform/MediaDecoder.h"
#include "platform/SoundOut.h"

#include <algorithm>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <optional>
#include <thread>

namespace ambrel::platform {

/// Plays one film or piece of music. A thread of its own decodes ahead; pictures are picked up when the
/// caller draws. The sound sets the pace, or without sound the clock.
///
/// Times are seconds in the film.
class MediaClip {
public:
    /// Null, with a reason, for what cannot be played.
    static std::unique_ptr<MediaClip> Open(const std::string& file, std::string& error);
    static std::unique_ptr<MediaClip> Open(std::unique_ptr<MediaDecoder> decoder, std::string& error);
    explicit MediaClip(std::unique_ptr<MediaDecoder> decoder);
    ~MediaClip();

    const MediaInfo& Info() const { return decoder_->Info(); }

    /// The part that plays. With `loop`, its end runs into its start without a gap.
    void SetRange(double start, double end, bool loop);
    void Play();
    void Pause();
    bool IsPlaying() const { return playing_; }
    /// Waits for nothing: of the moments that are wanted one after the other, only the newest is decoded.
    /// With `quickly`, as for a slider that is dragged, a picture from nearby stands in until the exact one
    /// is there.
    void Seek(double time, bool quickly = false);
    double Time();
    /// The range has been played to its end, which never happens while it loops, or decoding failed.
    bool IsAtEnd();
    /// Why decoding failed since the last call; empty when it did not.
    std::string TakeFailure();
    void SetGain(const SoundGain& gain) { sound_->SetGain(gain); }
    void SetRate(double rate) { sound_->SetRate(static_cast<float>(rate)); }

    /// The picture that is seen now. Null until the first one is decoded, and for music. Valid until the next
    /// call; `changed` tells whether it is another one than last time.
    const MediaFrame* CurrentFrame(bool& changed);
    /// The picture at that time, decoded while the caller waits. The clip stands still until the next Seek or
    /// Play.
    const MediaFrame* FrameAt(double time);

private:
    /// `due` counts on the time line of playing, which starts at 0 with each Seek and never jumps back. The
    /// stream of sound is its clock; what has no sound plays silence.
    struct Picture {
        double due;
        MediaFrame frame;
    };

    struct Moment {
        double time;
        bool quickly;
    };

    template <class Decode>
    void Guard(Decode decode);
    void Fail(const std::string& reason);
    void Run();
    bool DecodeOn();
    void BeginAt(const Moment& moment);
    bool DecodePicture();
    bool DecodeSound();
    void SmoothEdges(double filmTime, double end, bool isCut, bool loops);
    /// The caller holds mutex_. What is decoded then belongs to a moment that nobody wants any more.
    bool IsOutdated() const { return wanted_ || stepped_ || quit_; }
    void MakeRoom();
    void DropPictures();
    void EndRound();
    double DueOf(double filmTime) const { return roundStart_ + filmTime - roundFrom_; }
    double End() const { return std::min(rangeEnd_, fileEnd_); }
    double FilmTime(double played) const;
    size_t SamplesIn(double seconds) const;
    double Length(const std::vector<SoundSample>& samples) const;

    static constexpr size_t PicturesAhead = 4;

    std::unique_ptr<MediaDecoder> decoder_;
    std::unique_ptr<SoundStream> sound_;
    bool playing_ = false;

    // Only who holds this decodes, and changes where decoding goes on.
    std::mutex decoding_;
    double roundStart_ = 0; ///< the present round of a loop, on the time line
    double roundFrom_ = 0;  ///< and in the film
    double soundDue_ = 0;   ///< the end of the written sound
    double pictureEnd_ = 0; ///< of the last decoded one, in the film
    bool picturesDone_ = false;
    bool soundDone_ = false;
    MediaSound piece_;
    std::vector<SoundSample> overhang_; ///< what would follow the end of the range
    bool pieceWaits_ = false;

    // Shared with the caller, held for moments only.
    std::mutex mutex_;
    std::condition_variable wake_;
    bool quit_ = false;
    std::optional<Moment> wanted_; ///< the thread has not got there yet
    bool stepped_ = false;         ///< pictures are asked for one by one: the thread rests
    bool lacksMemory_ = false;     ///< the thread rests until the caller has made room, once for each moment
    bool hasMadeRoom_ = false;
    bool loop_ = false;
    bool finished_ = false;
    bool failed_ = false;
    std::string failure_;
    double rangeStart_ = 0;
    double rangeEnd_ = 0;
    double fileEnd_ = 0;
    double firstFrom_ = 0; ///< film time of the last Seek
    std::deque<Picture> pictures_;
    std::vector<MediaFrame> spare_; ///< their memory is used again

    MediaFrame shown_;
    bool hasShown_ = false;
    std::thread thread_;
};

} // namespace ambrel::platform
