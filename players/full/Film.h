#pragma once

#include "engine/gui/base/MainLoop.h"
#include "engine/gui/graphic/MediaObject.h"
#include "players/full/PlayItem.h"

#include <functional>

namespace ambrel {

/// Plays a single film, piece of music or picture.
class Film : public PlayItem {
public:
    /// Opens a file. Returns null if it cannot be played. `ended` is called when the end of the file is
    /// reached.
    static std::unique_ptr<Film> Open(const WString& file, std::function<void()> ended);
    ~Film() override;

    WString Title() const override { return title_; }
    Stage GetStage() const override { return {.size = PictureSize(), .isMedia = true}; }
    void Enter() override;
    /// Shows the film as large as possible within `room`, without changing its proportions.
    void FitIntoScreenArea(platform::Size room) override;

    void Play() override;
    void Stop() override;
    void Pause() override;
    void Resume() override;
    bool IsPlaying() const override { return playing_; }
    bool IsPaused() const override { return playing_ && playback.paused; }
    void Seek(double time) override;
    double Time() const override;
    double Length() const override;

    void PauseForQuestion(bool resting) override;
    void SetLoop(bool loop) override;
    void SetSoundAndSpeed(const PlayLevels& levels) override;

private:
    Film() = default;
    platform::Size PictureSize() const;
    void SetPlaying(bool playing);
    void Run(bool running);
    void EndOrRepeatFilm();

    GuiPtr<MediaObject> media_;
    std::function<void()> ended_;
    WString title_;
    bool playing_ = false;
    bool loop_ = false;

    /// True for pictures and short animations. They are shown for several seconds, even if an animation is
    /// shorter.
    bool isBrief_ = false;
    /// For pictures and short animations: how long they were shown before the last pause, in milliseconds.
    int64_t seen_ = 0;
    /// Time when the picture or animation appeared, or continued after a pause. The value is that of
    /// FrameStartTime.
    int64_t seenSince_ = 0;
    bool running_ = false;
};

} // namespace ambrel
