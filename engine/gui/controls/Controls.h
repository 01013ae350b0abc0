#pragma once

#include "engine/gui/base/GObject.h"

#include <functional>
#include <vector>

namespace ambrel {

/// What a control does, by the name of what the user did with it.
struct ControlActions {
    std::function<void()> pressed{};
    std::function<void()> released{};
    std::function<void()> rightReleased{}; ///< where the right button does something else
    std::function<void()> doubleClicked{};
    std::function<void()> focused{};           ///< typing begins
    std::function<void()> changing{};          ///< with each letter, and all along while something is dragged
    std::function<void()> changed{};           ///< to what the user wants; not by the program
    std::function<void()> entered{};           ///< in place of `changed`, with the Enter key
    std::function<void()> takenBack{};         ///< in place of `changed`, when he gives up
    std::function<void()> opening{};           ///< a list that has the window as its open listener
    std::function<void()> chosen{};            ///< a row of a list
    std::function<void(int entry)> menuUsed{}; ///< the entry's id
};

/// The controls of a window and what they do, said where they are made:
///
///     preview_ = MakeTextButton(this, x, y, width, "Preview");
///     controls_.On(preview_, {.released = [this] { StartPreview(); }});
///
/// A window has one of these, as a member. What is not done with its own controls it hears in OnMess.
class Controls {
public:
    /// While `mayAct` says no, controls do nothing.
    explicit Controls(GObject& window, std::function<bool()> mayAct = {});
    ~Controls();
    Controls(const Controls&) = delete;
    Controls& operator=(const Controls&) = delete;

    /// Nothing happens to a control that could not be made.
    void On(const GObject* control, ControlActions actions);
    template <class Control>
    void On(const GuiPtr<Control>& control, ControlActions actions) {
        On(control.get(), std::move(actions));
    }
    /// The window's close button.
    void OnClose(std::function<void()> close);

private:
    struct Row {
        GuiRef<> control;
        ControlActions actions;
    };
    static void Hear(GObject* window, GObject* sender, int message, MessParam p1, MessParam p2,
                     void* controls);

    GObject& window_;
    std::function<bool()> mayAct_;
    std::vector<Row> rows_;
};

} // namespace ambrel
