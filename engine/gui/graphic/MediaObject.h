#pragma once

#include "engine/gui/base/GObject.h"
#include "platform/media/MediaClip.h"

#include <functional>

namespace ambrel {

/// Plays a film, or a piece of music with a background picture. If the file cannot be played, a text explains
/// why.
///
/// Times are in units of 100 nanoseconds.
class MediaObject : public GObject {
public:
    static constexpr int64_t UnitsPerSecond = 10000000;
    static constexpr double MediaTimeToSeconds(int64_t units) {
        return static_cast<double>(units) / UnitsPerSecond;
    }

    enum class Kind : uint8_t { None, Sound, Film, QuickTimeFilm, Missing, Template };
    enum class PlayState { Stopped = 1, Paused, Playing };
    /// Function that is called during playback: with event 1 and the current position while playing, and with
    /// event 2 at the end of a film that does not loop.
    using ProgressCallback = void (*)(int event, double value);

    // Options for creating a media object, in addition to those of all objects
    static constexpr TagKey<WString> FileName{162};
    /// Picture that is displayed while music is playing.
    static constexpr TagKey<ImageSource> Background{10002};
    static constexpr TagKey<ProgressCallback> Progress{10003};
    /// Part of the film's picture that is displayed: the left, top, right and bottom edge as fractions of the
    /// picture's size. The right edge is in `width`, the bottom edge in `height`.
    static constexpr TagKey<Rect> CropArea{10004};
    static constexpr TagKey<bool> Cropped{10005};

    ~MediaObject() override;
    bool Create(GObject* parent, const TagList& tags = {}) override;
    void ParseTag(const TagItem& item) override;

    Kind GetMediaKind() const { return kind_; }
    bool HasPicture() const { return kind_ == Kind::Film || kind_ == Kind::QuickTimeFilm; }
    int64_t GetDuration() const { return duration_; }
    /// Returns the name of the film's codec, for reports.
    WString GetCodecText() const;
    /// Returns the name of the film's sound format if this format is not supported. The film is then played
    /// without sound. Otherwise, returns an empty text.
    std::string GetUnsupportedSoundCodec() const {
        return clip_ ? clip_->Info().unknownSound : std::string();
    }
    bool CanSeek() const { return canSeek_; }
    /// Returns the number of frames per second.
    double GetFrameRate() const { return clip_ ? clip_->Info().frameRate : 0; }

    PlayState GetPlayState() const { return playState_; }
    bool Play(bool fromStart);
    void Stop();
    void Pause();
    void Resume();
    /// Moves playback to another position. If `quickly` is true, a frame near this position may be displayed
    /// first, e.g. while the user drags a slider.
    bool Seek(int64_t position, bool quickly = false);
    int64_t GetPosition() const;
    /// Sets the part of the film to play. Until the film plays, the picture at `start` is shown.
    void SetPlayRange(int64_t start, int64_t end);
    void SetLoop(bool loop);
    /// If `held` is true, the film stops at its last frame, even if it loops. When `held` becomes false, a
    /// film that loops starts again.
    void StopAtLastFrame(bool held);
    void SetRate(double rate);
    /// Sets the volume, from 0.0 to 1.0. Returns false if the film has no sound.
    bool SetVolume(double volume);

    /// Sets a function that is called at the end of a film that does not loop.
    void SetFilmEndHandler(std::function<void()> call) { ended_ = std::move(call); }

    /// Sets the balance of the sound, from -10000 (left) to 10000 (right).
    void SetBalance(int balance);

    void SetCrop(bool on, const Rect& crop);
    /// If true, the film has no sound, and only advances when Step() is called.
    void SetManualStepping(bool stepped);
    void Step(double seconds);
    /// Displays the current frame. Must be called after Step(), which only advances the time.
    void ShowSteppedFrame();
    void ShowFirstPicture();
    /// Displays the playback position in front of the picture.
    void ShowPositionCounter(bool show);
    /// Copies the current frame of the film into the bitmap that GetFrame() returns. Requests a new picture
    /// of the screen if the film's frame has changed.
    void UpdateFrame();
    /// Returns the current frame of the film in its original size. Null if there is no picture.
    Bitmap* GetFrame() const { return frame_.get(); }

    void SetPurgeState(bool purge) override;
    bool RestoreSurfaces() override;
    void RefreshContent() override;
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;
    void Draw() override;
    Bitmap* GetShownPicture(Rect& area) const override;
    void Resize(const Rect& placement) override;
    void TimerProc() override;

private:
    void OpenFilmOrPlaceholder();
    bool OpenMediaFile();
    void ShowBackgroundPicture();
    void DrawPlaceholder();
    bool AreFilmsSwitchedOff() const;
    void CreateFilmsOffPicture();
    Bitmap* ScaleToDisplaySize(Bitmap* picture, Rect& area);
    void CopyFilmFrame(const platform::MediaFrame& picture);
    void DrawPositionCounter();
    const platform::MediaFrame* FindCurrentFrame();
    void ApplyPlaybackRange();
    bool IsAtEnd() const;
    void ApplyVolume();
    bool IsShowingPlaceholder() const { return kind_ == Kind::Missing || kind_ == Kind::Template; }

    std::unique_ptr<platform::MediaClip> clip_;
    std::unique_ptr<Bitmap> frame_;
    /// Picture that is shown instead of the film if the author has disabled films.
    std::unique_ptr<Bitmap> switchedOff_;
    /// Copy of the film's frame in the pixel format of the display. Only used if that differs from the
    /// film's.
    std::unique_ptr<Bitmap> converted_;
    /// Current frame of the film, scaled to its size on the screen.
    std::unique_ptr<Bitmap> fitted_;
    /// Part of the film's frame that `fitted_` contains. Unset if `fitted_` is out of date.
    Rect fittedPart_;
    WString fileName_;
    /// Text that explains why the file cannot be played.
    WString missing_;
    ImageSource background_;
    ProgressCallback progress_ = nullptr;
    std::function<void()> ended_;
    Kind kind_ = Kind::None;
    PlayState playState_ = PlayState::Stopped;
    int64_t duration_ = 0;
    int64_t rangeStart_ = 0;
    int64_t rangeEnd_ = 0;
    bool canSeek_ = false;
    bool loop_ = true;
    bool holdsEnd_ = false;
    bool cropped_ = false;
    Rect crop_{0, 0, 1, 1};
    double volume_ = 1.0;
    double rate_ = 1.0;
    int balance_ = 0;
    bool stepped_ = false;
    /// Playback position in seconds that was reached with Step().
    double steppedTime_ = 0;
    bool showCounter_ = false;
    bool refresh_ = true;
};

} // namespace ambrel
