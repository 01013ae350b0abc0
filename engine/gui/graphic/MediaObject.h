#pragma once

#include "engine/gui/base/GObject.h"
#include "platform/MediaClip.h"

#include <functional>

namespace ambrel {

/// Shows a film, or plays a piece of music behind a picture. What cannot be played becomes a placeholder that
/// says so.
///
/// Media times count units of 100 nanoseconds.
class MediaObject : public GObject {
public:
    static constexpr int64_t UnitsPerSecond = 10000000;
    static constexpr double ToSeconds(int64_t units) { return static_cast<double>(units) / UnitsPerSecond; }

    /// As stored settings and the editor's bars know them.
    enum class Kind : uint8_t { None, Sound, Film, QuickTimeFilm, Missing, Template };
    enum class PlayState { Stopped = 1, Paused, Playing };
    /// While playing, event 1 with the position; at the end of a film that does not loop, event 2.
    using ProgressCallback = void (*)(int event, double value);

    // Creation options of this class, besides the common ones.
    static constexpr TagKey<WString> FileName{162};
    /// Shown for music.
    static constexpr TagKey<ImageSource> Background{10002};
    static constexpr TagKey<ProgressCallback> Progress{10003};
    /// Edges as fractions of the picture: x left, y top, width right, height bottom.
    static constexpr TagKey<Rect> CropArea{10004};
    static constexpr TagKey<bool> Cropped{10005};

    ~MediaObject() override;
    bool Create(GObject* parent, const TagList& tags = {}) override;
    void ParseTag(const TagItem& item) override;

    Kind GetKind() const { return kind_; }
    bool HasPicture() const { return kind_ == Kind::Film || kind_ == Kind::QuickTimeFilm; }
    int64_t GetDuration() const { return duration_; }
    /// Names the decoder, for reports.
    WString GetCodecText() const;
    /// See MediaInfo.
    std::string GetUnknownSound() const { return clip_ ? clip_->Info().unknownSound : std::string(); }
    bool CanSeek() const { return canSeek_; }
    /// Pictures a second.
    double GetFrameRate() const { return clip_ ? clip_->Info().frameRate : 0; }

    PlayState GetPlayState() const { return playState_; }
    bool Play(bool fromStart);
    void Stop();
    void Pause();
    void Resume();
    /// With `quickly`, as for a slider that is dragged, a picture from nearby may come first.
    bool Seek(int64_t position, bool quickly = false);
    int64_t GetPosition() const;
    void SetPlayRange(int64_t start, int64_t end);
    void SetLoop(bool loop);
    /// At its end it stays on its last picture, though it loops. When it is let go, it begins anew.
    void HoldEnd(bool held);
    void SetRate(double rate);
    /// From 0.0 to 1.0. False for a film without sound.
    bool SetVolume(double volume);

    /// Called when a film that does not loop has stopped at its end.
    void OnEnded(std::function<void()> call) { ended_ = std::move(call); }

    /// From -10000, left only, to 10000.
    void SetBalance(int balance);

    void SetCrop(bool on, const Rect& crop);
    /// A stepped film makes no sound. It plays, loops and ends as always, but by the time that it is given.
    void SetStepped(bool stepped);
    void Step(double seconds);
    /// Shows the picture to which the steps have led.
    void ShowStep();
    void ShowFirstPicture();
    /// Prints the position over the picture.
    void SetShowCounter(bool show);
    /// Puts the present picture into GetFrame.
    void UpdateFrame();
    /// The picture in its own size; null for what has none.
    Bitmap* GetFrame() const { return frame_.get(); }

    void SetPurgeState(bool purge) override;
    bool RestoreSurfaces() override;
    void RefreshContent() override;
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;
    void Draw() override;
    Bitmap* SeenPicture(Rect& area) const override;
    void Resize(const Rect& placement) override;
    void TimerProc() override;

private:
    void SetupMedia();
    bool OpenClip();
    void ShowBackground();
    void DrawPlaceholder();
    bool IsSwitchedOff() const;
    void MakeSwitchedOff();
    Bitmap* Fitted(Bitmap* picture, Rect& area);
    void TakePicture(const platform::MediaFrame& picture);
    void DrawCounter();
    void ApplyRange();
    bool IsAtEnd() const;
    void ApplyVolume();
    bool IsPlaceholder() const { return kind_ == Kind::Missing || kind_ == Kind::Template; }

    std::unique_ptr<platform::MediaClip> clip_;
    std::unique_ptr<Bitmap> frame_;
    std::unique_ptr<Bitmap> switchedOff_; ///< stands for the film in the editor of who wants none
    std::unique_ptr<Bitmap> converted_;   ///< between the film's pixels and another display format
    std::unique_ptr<Bitmap> fitted_;      ///< the present picture in the size in which it is shown
    Rect fittedPart_;                     ///< of the picture; unset for one that came before
    WString fileName_;
    WString missing_; ///< why there is no clip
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
    double steppedTime_ = 0; ///< seconds in the film
    bool showCounter_ = false;
    bool refresh_ = true;
};

} // namespace ambrel
