#pragma once

#include "platform/Geometry.h"

#include <optional>

namespace ambrel::platform {
class Window;
}

namespace ambrel {

class Screen;

/// Position and size of the main window as saved in the settings. Values that were never saved are unset.
struct WindowPlace {
    // Position and size without the window frame
    std::optional<int> x, y;
    std::optional<int> width, height;
    bool maximised = false;
    /// True if the user has last switched to the full screen, false if the user has last switched back to a
    /// window.
    std::optional<bool> fullScreen;

    /// Height in pixels of the controls at the bottom of the window. Not included in the saved height of the
    /// window.
    static int& roomBelow;

    /// Returns the saved position and size, adjusted to the current monitors.
    static WindowPlace LoadSavedPlace();
    /// Saves the size of the window, and its position unless the program itself has chosen it. Of a maximised
    /// window, only saves that it is maximised. Does nothing if the window is a full screen.
    static void Remember(const Screen& screen);
    static void SaveFullScreenMode(bool fullScreen);

    /// Returns the saved size of the window plus `roomBelow`. Returns `unset` if the user has never changed
    /// the size.
    platform::Size SavedWindowSizeOr(platform::Size unset) const;
};

/// Returns a position for a new window. If another window is already at the position in `wanted`, moves the
/// new one to the lower right, provided that there is room.
platform::Point FindFreeWindowPosition(const platform::Area& wanted);
/// Returns the largest possible size of a window without its frame, on the monitor that shows `window`.
platform::Size LargestWindowSize(const platform::Window& window);
/// Changes the size of a window, limited by the size of its monitor. The window is only moved if a part of it
/// would not be visible, or if `centred` is true. Maximised windows and full screens do not change.
void ResizeWindowWithinMonitor(platform::Window& window, platform::Size size, bool centred = false);

} // namespace ambrel
