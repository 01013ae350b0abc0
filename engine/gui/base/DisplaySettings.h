#pragma once

#include <cstdint>

namespace ambrel {

enum class ScreenMode : uint8_t {
    Custom,  ///< full screen, in a size of its own
    Desktop, ///< the whole desktop, without a frame
    Windowed,
    Surfaced ///< part of a window that another owner has opened
};

/// Describes one screen. Sizes are in pixels of the screen, whatever the monitor's resolution.
struct DisplaySettings {
    /// 0 leaves a window as large as it is, and gives a full screen the monitor's own size.
    int modeWidth = 800;
    int modeHeight = 600;
    ScreenMode mode = ScreenMode::Custom;
    int depth = 16;
    /// 0 takes the size of the mode.
    int screenWidth = 0;
    int screenHeight = 0;
    int bufferCount = 1;
    int x = 0;
    int y = 0;
    int monitor = 0;
    bool safeMode = true;
    /// Of the window to which a full screen goes back, as long as the user has never sized it.
    int framedWidth = 800;
    int framedHeight = 600;
};

} // namespace ambrel
