#pragma once

#include "engine/gui/base/GuiRef.h"
#include "engine/gui/base/Messages.h"
#include "engine/host/Geometry.h"

#include <functional>

namespace ambrel {

/// A press of the mouse that an object holds, until it is over. `over` hears that once, wherever the mouse is
/// by then: the button was let go, or the press is lost, because the holder is gone, hidden or disabled, or
/// because a question or another program has the mouse. A lost press clicks and drops nothing.
class PressCapture {
public:
    explicit PressCapture(std::function<void(bool released)> over) : over_(std::move(over)) {}
    ~PressCapture() { Forget(); }
    PressCapture(const PressCapture&) = delete;
    PressCapture& operator=(const PressCapture&) = delete;

    /// For whoever hears MSG_MBUTTON1DOWN, or that of another button: from now on all of the mouse belongs to
    /// the holder, which hears MSG_MOUSEMOVE wherever the pointer goes.
    void Begin(GObject& holder, int message = MSG_MBUTTON1DOWN);
    /// The same, but others hear the mouse as they always do.
    void Hold(GObject& holder, int message = MSG_MBUTTON1DOWN);
    /// Tells nobody.
    void End();
    bool IsActive() const { return active_; }
    /// The message that the present or the last press began with.
    int Message() const { return message_; }

    /// Where the mouse was pressed, in pixels of the screen.
    const Vector3& Start() const { return start_; }
    /// For a press that another object has heard before.
    void SetStart(const Vector3& start) { start_ = start; }
    /// How far it has come since.
    Vector3 Travel() const;

    // --- For those who serve the mouse ---

    /// The button of this message is let go.
    static void NoteRelease(int message);
    /// Tells of all presses that are over.
    static void TellEnds();
    static bool IsPressed(const GObject& holder);
    /// The press that this object holds counts as lost.
    static void Lose(const GObject& holder);

private:
    bool IsLost() const;
    void Forget();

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
