#pragma once

#include "platform/Clipboard.h"
#include "platform/Dialogs.h"
#include "platform/Events.h"
#include "platform/Window.h"

#include <chrono>
#include <memory>
#include <vector>

namespace ambrel::platform {

struct Monitor {
    std::string name;
    Area area;                 ///< its place on the desktop, in logical pixels
    Area room;                 ///< the part of it that the desktop's own bars leave to windows
    std::vector<Size> sizes{}; ///< what a full screen may be asked to show, largest first
};

/// The pointers that every desktop has, under the numbers that commands store.
enum class PointerShape { None, Arrow, Wait, Text, UpDown, LeftRight, DownRight, UpRight, AllWays };

/// Windows, input and boxes of the machine. One back end stands on SDL2, the other plays a script.
class Desktop {
public:
    virtual ~Desktop() = default;

    /// Those of today, the main one first; never none.
    virtual std::vector<Monitor> Monitors() = 0;
    /// The one on which most of the area lies.
    Monitor MonitorOf(const Area& area);
    virtual std::unique_ptr<Window> OpenWindow(const WindowOptions& options) = 0;
    /// Where the windows of all programs begin, as far as the desktop tells.
    virtual std::vector<Point> WindowCorners() { return {}; }

    /// Takes the next event; false when there is none.
    virtual bool NextEvent(Event& event) = 0;
    /// Returns when an event is there or the time is over.
    virtual bool WaitForEvent(std::chrono::milliseconds atMost) = 0;

    /// The pointer on the desktop, whichever window it is over.
    virtual Point PointerPosition() = 0;
    virtual bool IsKeyDown(int key) = 0;
    virtual void SetPointer(PointerShape shape) = 0;
    /// A pointer of our own; pixels of exactly `transparent` are left out. The picture is kept under its
    /// number, so that showing it again costs nothing.
    virtual void SetPointer(int number, const Frame& picture, Point hotSpot, uint32_t transparent) = 0;

    /// Keeps the screen from going dark while a presentation plays.
    virtual void KeepAwake(bool awake) = 0;

    /// Keeps the windows painted while the program waits for something else. Clicks and keys of that time are
    /// dropped.
    virtual void KeepPainted() {}
    /// The same while the program is busy on its own. What the user does meanwhile waits until the events are
    /// taken.
    virtual void Pump() {}

    virtual Clipboard& GetClipboard() = 0;
    virtual Dialogs& GetDialogs() = 0;
    /// Names the back end in the log.
    virtual std::string Name() const = 0;

    /// The desktop in use. The first call opens the real one, or a scripted one where there is no display.
    static Desktop& Current();
    static bool HasDisplay();
};

/// Whether the key is down right now.
inline bool IsHeld(int key) {
    return Desktop::Current().IsKeyDown(key);
}

/// Makes a desktop the current one for as long as this object lives.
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
