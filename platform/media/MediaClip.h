#pragma once

#include "platform/media/MediaDecoder.h"
#include "platform/media/SoundOut.h"

#include <algorithm>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <optional>
#include <thread>

namespace ambrel::platform {

/// Plays a film or a piece of music. A separate thread decodes in advance, and the caller fetches the current
/// picture when it draws. Pictures are synchronised with the sound, or with the clock if there is no sound.
/// All times are in seconds from the start of the film.
class MediaClip {
public:
    /// Returns null and sets `error` if the file cannot be played.
    static std::unique_ptr<MediaClip> Open(const std::string& file, std::string& error);
    static std::unique_ptr<MediaClip> Open(std::unique_ptr<MediaDecoder> decoder, std::string& error);
    explicit MediaClip(std::unique_ptr<MediaDecoder> decoder);
    ~MediaClip();

    const MediaInfo& Info() const { return decoder_->Info(); }

    /// Limits playing to a part of the film. With `loop`, the part is repeated without a gap.
    void SetRange(double start, double end, bool loop);
    void Play();
    void Pause();
    bool IsPlaying() const { return playing_; }
    /// Moves to another position without waiting. If several positions are requested quickly, only the last
    /// one is decoded. With `quickly`, e.g. while a slider is dragged, a picture near the position is shown
    /// until the exact one is ready.
    void Seek(double time, bool quickly = false);
    double Time();
    /// True if the range was played to its end or decoding failed. A loop has no end.
    bool IsAtEnd();
    /// Returns the reason if decoding has failed since the last call, otherwise an empty text.
    std::string FailureSinceLastCall();
    void SetGain(const SoundGain& gain) { sound_->SetGain(gain); }
    void SetRate(double rate) { sound_->SetRate(static_cast<float>(rate)); }

    /// Returns the picture to show now; null before the first one is decoded, and for music. The pointer is
    /// valid until the next call. `changed` is true if the picture differs from that of the last call.
    const MediaFrame* CurrentFrame(bool& changed);
    /// Decodes and returns the picture at `time`. The caller waits for it. The clip is paused until the next
    /// Play.
    const MediaFrame* FrameAt(double time);

private:
    /// A decoded picture. It appears when `due` seconds have been played since the last Seek, including all
    /// rounds of a loop.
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
    void StoreFailureReason(const std::string& reason);
    void Run();
    bool DecodeNextPart();
    void StartDecodingAt(const Moment& moment);
    bool DecodePicture();
    bool DecodeSound();
    void FadeSoundEdges(double filmTime, double end, bool isCut, bool loops);
    /// True if the decoded data must be discarded, because another position was requested. The caller must
    /// hold mutex_.
    bool IsDecodedDataOutdated() const { return wanted_ || stepped_ || quit_; }
    void FreeMemoryForPictures();
    void DiscardDecodedPictures();
    void EndOrRepeatClip();
    double ToPlayingTime(double filmTime) const { return roundStart_ + filmTime - roundFrom_; }
    double End() const { return std::min(rangeEnd_, fileEnd_); }
    double ToFilmTime(double played) const;
    size_t SecondsToSampleCount(double seconds) const;
    double Length(const std::vector<SoundSample>& samples) const;

    static constexpr size_t PicturesAhead = 4;

    std::unique_ptr<MediaDecoder> decoder_;
    std::unique_ptr<SoundStream> sound_;
    bool playing_ = false;

    // Protects the decoder and the following members up to pieceWaits_. Locked while decoding.
    std::mutex decoding_;
    double roundStart_ = 0; ///< playing time at which the current round of a loop began
    double roundFrom_ = 0;  ///< position in the film at which the current round began
    double soundDue_ = 0;   ///< playing time at the end of the sound written so far
    double pictureEnd_ = 0; ///< end of the last decoded picture, as a position in the film
    bool picturesDone_ = false;
    bool soundDone_ = false;
    MediaSound piece_;
    /// Sound that follows the end of a loop. It is mixed into the start of the next round, so that the change
    /// is not heard.
    std::vector<SoundSample> overhang_;
    bool pieceWaits_ = false;

    // Protects the following members, which both the caller and the decoding thread use.
    std::mutex mutex_;
    std::condition_variable wake_;
    bool quit_ = false;
    std::optional<Moment> wanted_; ///< requested position that the thread has not processed yet
    bool stepped_ = false;         ///< the decoding thread waits, because FrameAt is in use
    bool lacksMemory_ = false;     ///< the decoding thread waits until the caller has freed memory
    bool hasMadeRoom_ = false;
    bool loop_ = false;
    bool finished_ = false;
    bool failed_ = false;
    std::string failure_;
    double rangeStart_ = 0;
    double rangeEnd_ = 0;
    double fileEnd_ = 0;
    double firstFrom_ = 0; ///< position in the film requested by the last Seek
    std::deque<Picture> pictures_;
    std::vector<MediaFrame> spare_; ///< unused pictures whose memory can be reused

    MediaFrame shown_;
    bool hasShown_ = false;
    std::thread thread_;
};

} // namespace ambrel::platform
