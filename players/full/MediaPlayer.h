#pragma once

#include "engine/gui/graphic/MediaObject.h"
#include "platform/Geometry.h"

#include <functional>

namespace ambrel {

/// Plays one plain media file, without any presentation around it, over the whole screen.
class MediaPlayer {
public:
    /// `ended` is called when a file has been played to its end.
    explicit MediaPlayer(std::function<void()> ended) : ended_(std::move(ended)) {}
    ~MediaPlayer() { Close(); }

    /// Takes the place of the present file; does not play yet. False for what cannot be played: the present
    /// one stays then.
    bool Load(const WString& file);
    void Close();

    bool Play();
    void Stop();
    void TogglePause();
    bool IsPlaying() const { return playing_; }

    void SeekPercent(double percent);
    double GetPercent() const;
    /// In hundredths of a second.
    int64_t GetTime() const;

    // These hold for every file that is loaded later, too.
    void SetLoop(bool loop);
    /// From 0.0 to 1.0.
    void SetVolume(double volume);
    /// From 0.0, left, to 1.0, right.
    void SetBalance(double balance);
    void SetRate(double rate);
    double GetVolume() const { return volume_; }
    double GetBalance() const { return balance_; }
    double GetRate() const { return rate_; }

    /// Zero for music.
    platform::Size PictureSize() const;
    /// Shows the picture as large as this part of the screen allows, undistorted.
    void FitInto(platform::Size stage);

private:
    void SetPlaying(bool playing);
    void FileEnded();

    GuiPtr<MediaObject> media_;
    std::function<void()> ended_;
    bool playing_ = false;
    bool isPicture_ = false; ///< which is over at once, but wants to be seen
    int64_t playedFrom_ = 0; ///< in the time of FrameStartTime
    bool loop_ = false;
    double volume_ = 1.0;
    double balance_ = 0.5;
    double rate_ = 1.0;
};

} // namespace ambrel
