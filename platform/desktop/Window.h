#pragma once

#include "platform/Geometry.h"

#include <cstdint>
#include <string>

namespace ambrel::platform {

/// Pixel format: 16 bits (5-6-5 or 5-5-5), 24 bits, or 32 bits with an unused fourth byte.
struct PixelLayout {
    int bitsPerPixel = 32;
    uint32_t red = 0xFF0000;
    uint32_t green = 0x00FF00;
    uint32_t blue = 0x0000FF;
    friend constexpr bool operator==(const PixelLayout&, const PixelLayout&) = default;
};

/// A picture in memory, stored from top to bottom.
struct Frame {
    const uint8_t* pixels = nullptr;
    int width = 0;
    int height = 0;
    int pitch = 0;
    PixelLayout layout;
};

/// Reads `count` pixels of row `y` and converts them to 0x00RRGGBB.
void ReadPixels(const Frame& frame, int x, int y, int count, uint32_t* out);

struct WindowOptions {
    std::string title{};
    Size size{800, 600};
    /// Position of the client area, if `hasPosition` is true. Otherwise, the desktop chooses a position.
    Point position{};
    bool hasPosition = false;
    bool framed = true;
    bool resizable = true;
    bool topmost = false;
    bool hidden = false;
};

/// A window of the desktop. Positions and sizes refer to the client area and are in logical pixels, each of
/// which covers several real pixels on a high-resolution screen.
class Window {
public:
    virtual ~Window() = default;

    virtual uint32_t Id() const = 0;
    virtual Area ClientArea() const = 0;
    /// Position and size on the desktop, including the window frame.
    virtual Area OuterArea() const = 0;
    /// Position and size of the client area while the window is neither maximised nor in full screen.
    virtual Area Framed() const = 0;
    /// False if the desktop does not tell where its windows are (Wayland).
    virtual bool IsWindowPositionKnown() const { return true; }
    virtual void MoveTo(Point position) = 0;
    virtual void SetSize(Size size) = 0;
    virtual void SetMinimumSize(Size size) = 0;
    virtual void Show() = 0;
    virtual void Hide() = 0;
    virtual void BringWindowToFront() = 0;
    virtual void Minimise() = 0;
    /// True if the user has minimised the window.
    virtual bool IsMinimised() const = 0;
    virtual void Maximise(bool maximised) = 0;
    virtual bool IsMaximised() const = 0;

    virtual void SetTitle(const std::string& title) = 0;
    virtual void SetIcon(const Frame& picture) = 0;
    virtual void SetWindowFrameVisible(bool framed) = 0;
    virtual void SetTopmost(bool topmost) = 0;

    /// Covers the window's monitor. A picture of `size` is enlarged as far as possible and surrounded by
    /// black bars. The resolution of the monitor does not change. ClientArea() then returns (0, 0) and
    /// `size`.
    virtual void EnterFullScreen(Size size) = 0;
    /// Restores the position, size and frame that the window had before it went into full screen.
    virtual void LeaveFullScreen() = 0;
    /// True if the window is in full screen, whether set by the program or by a shortcut of the desktop. A
    /// Resize event reports each change.
    virtual bool IsFullScreen() const = 0;

    /// Moves the mouse pointer to a pixel of the picture. Some desktops ignore this.
    virtual void SetPointerPosition(Point position) = 0;
    /// Sets the area in which text is being entered; empty for none. Input methods show their suggestions
    /// there and receive keys only while it is set.
    virtual void SetTextInputArea(const Area& area) = 0;

    /// Requests a Paint event. Several areas are combined into one event, which arrives after all other
    /// events.
    virtual void Invalidate(const Area& area) = 0;
    /// Shows the part `source` of the frame at `target`. The window stores its whole picture, so later calls
    /// may contain only changes.
    virtual bool ShowFrameArea(const Frame& frame, const Area& source, Point target) = 0;
    /// Size of the window's picture in real pixels. This is the size that ShowFullResolutionPicture expects.
    virtual Size SizeInRealPixels() const = 0;
    /// Resolution of the monitor that shows the window, in real pixels.
    virtual Size MonitorResolution() const = 0;
    virtual bool ShowFullResolutionPicture(const Frame& whole) = 0;
    /// True if showing a picture waits for the next refresh of the monitor.
    virtual bool WaitsForMonitorRefresh() const = 0;
};

} // namespace ambrel::platform
