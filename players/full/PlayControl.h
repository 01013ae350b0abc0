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

/// The control bar of the player. Shows what is playing, and reports the user's commands to the player, which
/// executes them.
class PlayControl : public WindowObject {
public:
    enum class Light { Idle, Playing, Paused };

    /// A docked bar is placed below the picture. Any other bar is in front of the picture: at the lower edge
    /// of the screen, or where the user has dragged it.
    PlayControl(PlayCommands& player, bool detailed, bool docked)
        : player_(player), detailed_(detailed), docked_(docked) {}
    ~PlayControl() override;
    static platform::Size PlayBarSize(bool detailed);
    bool Create(GObject* parent, const TagList& tags = {}) override;
    void ScreenResized();
    /// Remembers the position to which the user has dragged the bar. Called in each pass.
    void StoreBarPosition();
    bool IsBarDetailed() const { return detailed_; }
    bool IsBarDocked() const { return docked_; }

    void SetTitle(const WString& title);
    /// Time in hundredths of a second.
    void ShowPlayingTime(int64_t time);
    void ShowPlayedPercentage(double percent);
    void SetLitButton(Light light);
    void EnableButton(PlayCommand command, bool enabled) { FindButton(command).SetEnabled(enabled); }

    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;

private:
    struct Slider {
        std::shared_ptr<Bitmap> track;
        GuiPtr<ButtonObject> thumb;
        GuiPtr<SliderObject> slider;
    };

    /// Returns the position nearest to the user's choice at which the whole bar is visible.
    platform::Point PositionOnScreen() const;
    void AddButtons();
    void AddSliders();
    void AddTexts();
    ButtonObject& FindButton(PlayCommand command);
    void SetButtonPicture(PlayCommand button, const PictureCell& picture);
    void ColourSliderTrack(PlayLevel level);
    void SliderMoved(PlayLevel level);

    PlayCommands& player_;
    const bool detailed_;
    const bool docked_;
    std::optional<platform::Point>
        users_; ///< position chosen by the user; may be outside of a smaller screen
    platform::Point shown_;
    bool isLetGo_ = false; ///< true if the user has just released a slider
    bool isMoved_ = false; ///< true if the user has moved the bar
    std::vector<GuiPtr<ButtonObject>> buttons_;
    std::array<Slider, 4> sliders_; ///< one slider for each PlayLevel
    GuiPtr<TextObject> title_;
    GuiPtr<TextObject> time_;
    WString shownTime_;
    std::optional<Light> shownLight_;
    Controls controls_{*this};
};

} // namespace ambrel
