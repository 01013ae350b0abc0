#pragma once

#include "engine/gui/base/GuiRef.h"
#include "engine/gui/base/Messages.h"
#include "engine/host/Geometry.h"

#include <functional>

namespace ambrel {

/// Follows a mouse button that is held down on an object, the holder. Calls the function `over` once when the
/// press ends, even if the mouse has left the holder.
///
/// The parameter `released` is true if the user has released the button. It is false if the press was
/// interrupted, e.g. because the holder was hidden or a message box has opened. An interrupted press must not
/// count as a click or a drop.
class PressCapture {
public:
    explicit PressCapture(std::function<void(bool released)> over) : over_(std::move(over)) {}
    ~PressCapture() { UnregisterPress(); }
    PressCapture(const PressCapture&) = delete;
    PressCapture& operator=(const PressCapture&) = delete;

    /// Starts following the mouse button. Must be called when the holder receives MSG_MBUTTON1DOWN, or the
    /// message of another button. Until the press ends, only the holder receives mouse messages, even if the
    /// mouse is outside of it.
    void Begin(GObject& holder, int message = MSG_MBUTTON1DOWN);
    /// Starts following the mouse button, but does not stop other objects from receiving mouse messages.
    void BeginSharedMousePress(GObject& holder, int message = MSG_MBUTTON1DOWN);
    /// Ends the press without calling the callback.
    void End();
    bool IsActive() const { return active_; }
    /// The message with which the current or the last press began, e.g. MSG_MBUTTON1DOWN.
    int Message() const { return message_; }

    /// Position where the mouse button was pressed, in screen pixels.
    const Vector3& Start() const { return start_; }
    /// Changes the position where the press began. Call it after Begin() if the mouse has already moved since
    /// the button was pressed.
    void SetPressPosition(const Vector3& start) { start_ = start; }
    /// Distance that the mouse has moved since the button was pressed.
    Vector3 MouseDistanceSincePress() const;

    // --- For the code that handles mouse events ---

    /// Marks the presses of a mouse button as released. `message` is that of the release, e.g.
    /// MSG_MBUTTON1UP.
    static void MarkPressesReleased(int message);
    /// Calls the callbacks of all presses that have ended.
    static void CallEndedPressCallbacks();
    static bool IsPressed(const GObject& holder);
    /// Marks all mouse presses on this object as interrupted.
    static void MarkPressesLost(const GObject& holder);

private:
    bool WasPressLost() const;
    void UnregisterPress();

    const std::function<void(bool released)> over_;
    GuiRef<> holder_;
    Vector3 start_;
    int message_ = MSG_MBUTTON1DOWN;
    bool active_ = false;
    bool takesAll_ = false;
    bool released_ = false;
    bool isLost_ = false;
};

} // namespace ambrel
