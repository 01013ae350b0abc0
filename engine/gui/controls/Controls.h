#pragma once

#include "engine/gui/base/GObject.h"

#include <functional>
#include <vector>

namespace ambrel {

/// Functions that are called when the user operates a control. All are optional.
struct ControlActions {
    std::function<void()> pressed{};
    std::function<void()> released{};
    /// Called when the right mouse button is released over the control. If not set, `released` is called
    /// instead.
    std::function<void()> rightReleased{};
    std::function<void()> doubleClicked{};
    /// Called when the user begins to type.
    std::function<void()> focused{};
    /// Called for each typed letter, and repeatedly while the user drags a slider.
    std::function<void()> changing{};
    /// Called when the user has changed the value. Not called if the program has changed it.
    std::function<void()> changed{};
    /// Called instead of `changed` if the user presses Enter.
    std::function<void()> entered{};
    /// Called instead of `changed` if the user cancels the change.
    std::function<void()> takenBack{};
    /// Called before the list of a combo box opens. Only works if the window was passed to the combo box with
    /// SetListOpenListener().
    std::function<void()> opening{};
    /// Called when the user has chosen a row of a combo box. A ListViewObject calls `pressed` instead.
    std::function<void()> chosen{};
    /// Called when the user has chosen a menu item. `entry` is the id of this item.
    std::function<void(int entry)> menuUsed{};
};

/// Connects the controls of a window with functions:
///
///     preview_ = MakeTextButton(this, x, y, width, "Preview");
///     controls_.On(preview_, {.released = [this] { PlayEffectPreview(); }});
///
/// Each window has one Controls object as a member. Messages from other objects are still handled in the
/// window's OnMess().
class Controls {
public:
    /// Connects the controls of `window`. While `mayAct` returns false, the functions are not called.
    explicit Controls(GObject& window, std::function<bool()> mayAct = {});
    ~Controls();
    Controls(const Controls&) = delete;
    Controls& operator=(const Controls&) = delete;

    /// Connects a control with functions. Does nothing if `control` is null, e.g. because it could not be
    /// created.
    void On(const GObject* control, ControlActions actions);
    template <class Control>
    void On(const GuiPtr<Control>& control, ControlActions actions) {
        On(control.get(), std::move(actions));
    }
    /// Sets the function that is called by the window's close button.
    void SetCloseButtonHandler(std::function<void()> close);

private:
    struct Row {
        GuiRef<> control;
        ControlActions actions;
    };
    static void HandleControlMessage(GObject* window, GObject* sender, int message, MessParam p1,
                                     MessParam p2, void* controls);

    GObject& window_;
    std::function<bool()> mayAct_;
    std::vector<Row> rows_;
};

} // namespace ambrel
