#pragma once

#include "platform/Geometry.h"

#include <optional>

namespace ambrel::platform {
class Window;
}

namespace ambrel {

class Screen;

/// Where the user left the main window; what was never stored is missing. Programs whose profile names no
/// such settings remember nothing.
struct WindowPlace {
    // Of the picture, without the frame.
    std::optional<int> x, y;
    std::optional<int> width, height;
    bool maximised = false;
    /// The user left the window for the full screen, or came back. The editor has a preference for this.
    std::optional<bool> fullScreen;

    /// What the program shows at the lower edge of its window, below the picture that is remembered.
    static int& roomBelow;

    /// As far as it suits today's monitors.
    static WindowPlace Remembered();
    /// A place that hangs off the desktop or that its user has not chosen, or a window too small to be found
    /// again, leaves what was remembered before; a full screen does so, too.
    static void Remember(const Screen& screen);
    static void RememberFullScreen(bool fullScreen);

    /// Of the window, with what it shows below the picture; `unset` where the user has never sized it.
    platform::Size SizeOr(platform::Size unset) const;
};

/// Where a new window may open so that it does not hide another one of the same place: a little further down
/// and to the right, as long as there is room.
platform::Point FreePlace(const platform::Area& wanted);
/// How large the client area of a window can be on its monitor.
platform::Size RoomFor(const platform::Window& window);
/// Gives a framed window this size, or what its monitor has room for. It stays where it is unless it has to
/// move to be seen; `centred` puts it in the middle of the main monitor. One that the user has maximised
/// stays so.
void FitWindow(platform::Window& window, platform::Size size, bool centred = false);

} // namespace ambrel
