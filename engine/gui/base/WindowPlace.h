#pragma once

#include "platform/Geometry.h"

#include <optional>

namespace ambrel {

class Screen;

/// Where the user left the main window. Programs whose profile names no such settings remember nothing.
struct WindowPlace {
    platform::Area area; ///< of the picture: before a window opens, nobody knows the width of its frame
    bool maximised = false;

    /// Enough of the title bar lies on a monitor for the user to take hold of it.
    bool IsInReach() const;

    static std::optional<WindowPlace> Remembered();
    /// A place that hangs off the desktop, or a window too small to be found again, leaves what was
    /// remembered before; a full screen does so, too.
    static void Remember(const Screen& screen);
};

} // namespace ambrel
