#pragma once

#include "platform/Geometry.h"

#include <cstdint>
#include <string>

namespace ambrel::platform {

/// How the colours lie in a pixel: 16 bits (5-6-5 or 5-5-5), 24, or 32 of which the fourth byte is ignored.
struct PixelLayout {
    int bitsPerPixel = 32;
    uint32_t red = 0xFF0000;
    uint32_t green = 0x00FF00;
    uint32_t blue = 0x0000FF;
    friend constexpr bool operator==(const PixelLayout&, const PixelLayout&) = default;
};

/// A finished picture in memory, top row first.
struct Frame {
    const uint8_t* pixels = nullptr;
    int width = 0;
    int height = 0;
    int pitch = 0;
    PixelLayout layout;
};

/// Turns a part of one row into 0x00RRGGBB values.
void ReadPixels(const Frame& frame, int x, int y, int count, uint32_t* out);

struct WindowOptions {
    std::string title{};
    Size size{800, 600};
    /// Where the client area's corner goes; the desktop chooses when there is none.
    Point position{};
    bool hasPosition = false;
    bool framed = true;
    bool resizable = true;
    bool topmost = false;
    bool hidden = false;
};

/// A window of the desktop. Sizes and positions are those of its client area, in logical pixels: on a
/// screen of high resolution each of them covers several real ones.
class Window {
public:
    virtual ~Window() = default;

    virtual uint32_t Id() const = 0;
    virtual Area Client() const = 0;
    /// What it covers of the desktop, with the frame that the desktop draws around it.
    virtual Area Outer() const = 0;
    /// Where its client area lies, or will lie again, when it is neither maximised nor on a full screen.
    virtual Area Framed() const = 0;
    /// Some desktops keep to themselves where their windows stand.
    virtual bool IsPlaceKnown() const { return true; }
    virtual void MoveTo(Point position) = 0;
    virtual void SetSize(Size size) = 0;
    virtual void SetMinimumSize(Size size) = 0;
    virtual void Show() = 0;
    virtual void Hide() = 0;
    virtual void Raise() = 0;
    virtual void Minimise() = 0;
    /// Its user has put it out of sight.
    virtual bool IsMinimised() const = 0;
    virtual void Maximise(bool maximised) = 0;
    virtual bool IsMaximised() const = 0;

    virtual void SetTitle(const std::string& title) = 0;
    virtual void SetIcon(const Frame& picture) = 0;
    virtual void SetFramed(bool framed) = 0;
    virtual void SetTopmost(bool topmost) = 0;

    /// Covers the monitor on which it stands and shows pictures of the given size as large as they fit,
    /// between black bars. The monitor's own resolution is never touched. Client() is then (0, 0) and that
    /// size.
    virtual void EnterFullScreen(Size size) = 0;
    /// The desktop gives the window its place and its frame back.
    virtual void LeaveFullScreen() = 0;
    /// As the desktop says, which has keys of its own for it. Every change comes with a Resize event.
    virtual bool IsFullScreen() const = 0;

    /// Keeps pointer events coming while the pointer is outside.
    virtual void CapturePointer(bool captured) = 0;
    /// Puts the pointer on a pixel of the picture. Some desktops leave it where it is.
    virtual void PlacePointer(Point position) = 0;
    /// Where text is being entered; empty while none is. Input methods show their choices there, and get no
    /// keys anywhere else.
    virtual void SetTextArea(const Area& area) = 0;

    /// Asks for a Paint event. Areas gather until all other events are out.
    virtual void Invalidate(const Area& area) = 0;
    /// Shows `source` of the frame at `target`. The window keeps its whole picture, so later calls may
    /// bring only what changed.
    virtual bool Present(const Frame& frame, const Area& source, Point target) = 0;
    /// How many real pixels the whole picture covers, and a picture that has as many.
    virtual Size FineSize() const = 0;
    virtual bool PresentFine(const Frame& whole) = 0;
    /// Whether Present waits for the monitor's next refresh.
    virtual bool IsPacedByDisplay() const = 0;
};

} // namespace ambrel::platform
