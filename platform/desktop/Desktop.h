#pragma once

#include "platform/desktop/Clipboard.h"
#include "platform/desktop/Dialogs.h"
#include "platform/desktop/Events.h"
#include "platform/desktop/Window.h"

#include <chrono>
#include <memory>
#include <vector>

namespace ambrel::platform {

struct Monitor {
    std::string name;
    Area area;                 ///< position and size on the desktop, in logical pixels
    Area room;                 ///< the part of `area` not covered by panels of the desktop
    std::vector<Size> sizes{}; ///< possible sizes of a full-screen window, largest first
};

/// The standard mouse pointers. Presentations store these shapes as numbers, beginning with 0.
enum class PointerShape { None, Arrow, Wait, Text, UpDown, LeftRight, DownRight, UpRight, AllWays };

/// Access to windows, input and message boxes. There are two implementations: one uses SDL2, the other
/// replays a script in tests.
class Desktop {
public:
    virtual ~Desktop() = default;

    /// The connected monitors, the main one first. Never empty.
    virtual std::vector<Monitor> Monitors() = 0;
    /// The monitor that shows the largest part of `area`.
    Monitor MonitorOf(const Area& area);
    virtual std::unique_ptr<Window> OpenWindow(const WindowOptions& options) = 0;
    /// Returns the upper left corners of the windows of all programs. Empty if the desktop does not report
    /// them.
    virtual std::vector<Point> AllWindowPositions() { return {}; }

    /// Removes the next event from the queue. Returns false if the queue is empty.
    virtual bool NextEvent(Event& event) = 0;
    /// Waits until an event arrives or `atMost` has passed.
    virtual bool WaitForEvent(std::chrono::milliseconds atMost) = 0;

    /// Position of the mouse pointer on the desktop, also outside the program's windows.
    virtual Point PointerPosition() = 0;
    virtual bool IsKeyDown(int key) = 0;
    virtual void SetPointer(PointerShape shape) = 0;
    /// Shows a custom mouse pointer. Pixels of the colour `transparent` are not drawn. `number` identifies
    /// the pointer, so that it is created only once.
    virtual void SetPointer(int number, const Frame& picture, Point hotSpot, uint32_t transparent) = 0;

    /// If `awake` is true, the screen stays on without user input, e.g. while a presentation plays.
    virtual void KeepScreenOn(bool awake) = 0;

    /// Redraws the windows while the program waits for something. Discards mouse and keyboard events.
    virtual void RedrawWhileWaiting() {}
    /// Redraws the windows during long work. Mouse and keyboard events stay in the queue.
    virtual void RedrawWindows() {}

    virtual Clipboard& GetClipboard() = 0;
    virtual Dialogs& GetDialogs() = 0;
    /// The name of the implementation, for the log.
    virtual std::string Name() const = 0;

    /// The desktop in use. The first call creates it: with SDL2, or a scripted one if there is no display.
    static Desktop& Current();
    static bool HasDisplay();
};

/// True if the key is pressed. For Shift, Control and Alt, this is the state at the time of the last event.
inline bool IsHeld(int key) {
    return Desktop::Current().IsKeyDown(key);
}

/// Replaces the program's desktop by `desktop` while this object exists, e.g. in a test.
class DesktopInUse {
public:
    explicit DesktopInUse(Desktop& desktop);
    ~DesktopInUse();
    DesktopInUse(const DesktopInUse&) = delete;
    DesktopInUse& operator=(const DesktopInUse&) = delete;

private:
    Desktop* previous_;
};

std::unique_ptr<Desktop> MakeSdlDesktop();

} // namespace ambrel::platform
