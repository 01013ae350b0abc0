#pragma once

#include "engine/presentation/Vision.h"
#include "players/full/PlayItem.h"

#include <functional>

namespace ambrel {

/// A presentation that the player has loaded. While it plays, commands such as Stop only take effect in the
/// next pass of the main loop.
class Show : public PlayItem {
public:
    /// `play` is a function that plays the presentation and returns when it has ended.
    Show(std::unique_ptr<Vision> presentation, const WString& title, std::function<void(Vision&)> play)
        : presentation_(std::move(presentation)), title_(title), play_(std::move(play)) {}

    WString Title() const override { return title_; }
    Stage GetStage() const override;
    void Enter() override;

    void Play() override;
    void Stop() override;
    void Pause() override { SetPaused(true); }
    void Resume() override { SetPaused(false); }
    bool IsPlaying() const override { return presentation_->Session(); }
    bool IsPaused() const override;
    void Seek(double time) override;
    double Time() const override;
    double Length() const override { return 0; }

    bool Step(bool forward) override;
    bool IsSkippingForbidden() const override;
    void PauseForQuestion(bool resting) override;
    /// Sets volume and balance. The speed of a presentation cannot be changed.
    void SetSoundAndSpeed(const PlayLevels& levels) override;

private:
    void SetPaused(bool paused);

    const std::unique_ptr<Vision> presentation_;
    const WString title_;
    const std::function<void(Vision&)> play_;
};

} // namespace ambrel
