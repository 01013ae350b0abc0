#pragma once

#include "engine/gui/base/MainLoop.h"
#include "engine/gui/graphic/MediaObject.h"
#include "players/full/PlayItem.h"

#include <functional>

namespace ambrel {

/// Plays a film, music or picture file that does not belong to a presentation.
class Film : public PlayItem {
public:
    /// Opens a file. Returns null if it cannot be played. `ended` is called when the film or music has ended.
    static std::unique_ptr<Film> Open(const WString& file, std::function<void()> ended);
    ~Film() override;

    WString Title() const override { return title_; }
    Stage GetStage() const override { return {.size = PictureSize(), .scales = true}; }
    void Enter() override;
    /// Scales the film to the size `room`. Its proportions do not change.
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

    /// True for pictures and short animations. They stay on the screen for several seconds, even if a short
    /// animation has ended. So the player measures how long they were visible.
    bool isBrief_ = false;
    /// Time in milliseconds for which the file was shown until the last pause.
    int64_t seen_ = 0;
    /// Value of FrameStartTime when the film was started or last continued.
    int64_t seenSince_ = 0;
    bool running_ = false;
};

} // namespace ambrel
