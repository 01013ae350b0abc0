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
    bool maximised = false;
};

} // namespace ambrel
