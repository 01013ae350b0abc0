#pragma once

#include "engine/gui/controls/ButtonObject.h"
#include "engine/gui/controls/SliderObject.h"
#include "engine/gui/controls/WindowObject.h"
#include "engine/gui/graphic/TextObject.h"
#include "players/full/PlayCommands.h"

#include <array>
#include <optional>
#include <vector>

namespace ambrel {

/// The player's control bar. It shows what plays and passes on what the user wants; it does nothing itself.
class PlayControl : public WindowObject {
public:
    enum class Light { Idle, Playing, Paused };

    PlayControl(PlayCommands& player, bool detailed) : player_(player), detailed_(detailed) {}
    ~PlayControl() override;
    /// Where the user left it, but inside the screen.
    bool Create(GObject* parent, const TagList& tags = {}) override;
    void SavePosition() const;
    void KeepOnScreen();
    bool IsDetailed() const { return detailed_; }

    void SetTitle(const WString& title);
    /// In hundredths of a second.
    void SetTime(int64_t time);
    void SetPercent(double percent);
    void SetLight(Light light);

    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;

private:
    struct Slider {
        std::shared_ptr<Bitmap> track;
        GuiPtr<ButtonObject> thumb;
        GuiPtr<SliderObject> slider;
    };

    void AddButtons();
    void AddSliders();
    void AddTexts();
    void SetFace(PlayCommand button, const PictureCell& picture);
    void PaintTrack(PlayLevel level);
    void SliderMoved(PlayLevel level);

    PlayCommands& player_;
    const bool detailed_;
    std::vector<GuiPtr<ButtonObject>> buttons_;
    std::array<Slider, 4> sliders_; ///< by PlayLevel
    GuiPtr<TextObject> title_;
    GuiPtr<TextObject> time_;
    WString shownTime_;
    std::optional<Light> shownLight_;
};

} // namespace ambrel
