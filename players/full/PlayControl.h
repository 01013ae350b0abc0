#pragma once

#include "engine/gui/controls/ButtonObject.h"
#include "engine/gui/controls/Controls.h"
#include "engine/gui/controls/SliderObject.h"
#include "engine/gui/controls/WindowObject.h"
#include "engine/gui/graphic/TextObject.h"
#include "platform/Geometry.h"
#include "players/full/PlayCommands.h"

#include <array>
#include <optional>
#include <vector>

namespace ambrel {

/// The control bar of the player. Shows what is playing. When the user clicks a button or moves a slider,
/// passes the command to the player.
class PlayControl : public WindowObject {
public:
    enum class Light { Idle, Playing, Paused };

    /// If `docked` is true, the bar is below the picture. Otherwise, it is in front of the picture, and the
    /// user can drag it. `detailed` is true for the large bar with all controls.
    PlayControl(PlayCommands& player, bool detailed, bool docked)
        : player_(player), detailed_(detailed), docked_(docked) {}
    ~PlayControl() override;
    static platform::Size PlayBarSize(bool detailed);
    bool Create(GObject* parent, const TagList& tags = {}) override;
    void ScreenResized();
    /// Stores the position to which the user has dragged the bar. Must be called in each pass of the main
    /// loop.
    void StoreBarPosition();
    bool IsBarDetailed() const { return detailed_; }
    bool IsBarDocked() const { return docked_; }

    void SetTitle(const WString& title);
    /// Shows the playback position. `time` is in hundredths of a second. The bar only changes ten times per
    /// second. If nothing else on the screen has changed, only the bar is drawn.
    void ShowPlayingTime(int64_t time, double percent);
    void SetLitButton(Light light);
    void EnableButton(PlayCommand command, bool enabled) { FindButton(command).SetEnabled(enabled); }

    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;

private:
    struct Slider {
        std::shared_ptr<Bitmap> track;
        GuiPtr<ButtonObject> thumb;
        GuiPtr<SliderObject> slider;
    };

    /// Returns the position of the bar. It is the one that the user has chosen, but changed if necessary so
    /// that the whole bar is visible.
    platform::Point PositionOnScreen() const;
    void AddButtons();
    void AddSliders();
    void AddTexts();
    ButtonObject& FindButton(PlayCommand command);
    void SetButtonPicture(PlayCommand button, const PictureCell& picture);
    void ColourSliderTrack(PlayLevel level);
    void SliderMoved(PlayLevel level);
    void MovePositionSlider(double percent);

    PlayCommands& player_;
    const bool detailed_;
    const bool docked_;
    /// Position that the user has chosen for the bar. If the screen has become smaller since, this position
    /// can be outside of it.
    std::optional<platform::Point> users_;
    platform::Point shown_;
    bool isLetGo_ = false; ///< true if the user has released a slider and its last value was not handled yet
    bool isMoved_ = false; ///< true if the user has moved the bar
    std::vector<GuiPtr<ButtonObject>> buttons_;
    std::array<Slider, 4> sliders_; ///< one slider for each PlayLevel
    GuiPtr<TextObject> title_;
    GuiPtr<TextObject> time_;
    int64_t timeShownAt_ = 0; ///< time of the last change by ShowPlayingTime(), as a value of FrameStartTime
    std::optional<Light> shownLight_;
    Controls controls_{*this};
};

} // namespace ambrel
