#pragma once

#include "engine/gui/base/MainLoop.h"
#include "engine/gui/graphic/MediaObject.h"
#include "players/full/PlayItem.h"

#include <functional>

namespace ambrel {

/// A plain media file, a film or music, without any presentation around it.
class Film : public PlayItem {
public:
    /// Null for what cannot be played. `ended` is called when it has been played to its end.
    static std::unique_ptr<Film> Open(const WString& file, std::function<void()> ended);
    ~Film() override;

    WString Title() const override { return title_; }
    Stage GetStage() const override { return {.size = PictureSize(), .scales = true}; }
    void Enter() override;
    /// Undistorted.
    void FitInto(platform::Size room) override;

    void Play() override;
    void Stop() override;
    void Pause() override;
    void Resume() override;
    bool IsPlaying() const override { return playing_; }
    bool IsPaused() const override { return playing_ && playback.paused; }
    void Seek(double time) override;
    double Time() const override;
    double Length() const override;

    void Rest(bool resting) override;
    void SetLoop(bool loop) override;
    void SetLevels(const PlayLevels& levels) override;

private:
    Film() = default;
    platform::Size PictureSize() const;
    void SetPlaying(bool playing);
    void Run(bool running);
    void FileEnded();

    GuiPtr<MediaObject> media_;
    std::function<void()> ended_;
    WString title_;
    bool playing_ = false;
    bool loop_ = false;

    /// A picture or a short animation is over at once, but wants to be seen: it goes round for some seconds,
    /// which have a time of their own.
    bool isBrief_ = false;
    int64_t seen_ = 0;      ///< milliseconds, up to the last pause
    int64_t seenSince_ = 0; ///< in the time of FrameStartTime
    bool running_ = false;
};

} // namespace ambrel
