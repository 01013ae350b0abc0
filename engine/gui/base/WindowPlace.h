#pragma once

#include "platform/Geometry.h"

#include <optional>

namespace ambrel {

class Screen;
struct DisplaySettings;

/// Where the user left the main window; what was never stored is missing. Programs whose profile names no such
/// settings remember nothing.
struct WindowPlace {
    // Of the picture, without the frame.
    std::optional<int> x, y;
    std::optional<int> width, height;
    bool maximised = false;
    /// The user left the window for the full screen, or came back. The editor has a preference for this.
    std::optional<bool> fullScreen;

    /// What the program shows at the lower edge of its window, below the picture that is remembered.
    static inline int roomBelow = 0;

    static WindowPlace Remembered();
    /// A place that hangs off the desktop, or a window too small to be found again, leaves what was
    /// remembered before; a full screen does so, too.
    static void Remember(const Screen& screen);
    static void RememberFullScreen(bool fullScreen);

    void GiveSize(DisplaySettings& settings) const;
    /// Nothing for a window that was never moved, or when too little of its title bar would lie on a monitor
    /// for the user to take hold of it.
    std::optional<platform::Point> Corner() const;
};

} // namespace ambrel
