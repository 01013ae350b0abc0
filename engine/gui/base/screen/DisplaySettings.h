#pragma once

#include <cstdint>

namespace ambrel {

enum class ScreenMode : uint8_t {
    /// Full screen with the resolution in DisplaySettings.
    Custom,
    /// Full screen with the resolution of the monitor.
    Desktop,
    Windowed,
    /// Drawn into a part of a window that belongs to another program.
    Surfaced
};

/// Settings for opening a screen. Sizes are in pixels of the screen's bitmap, which is scaled to the monitor.
struct DisplaySettings {
    /// Size of the window or full screen. With 0, a window keeps its size, and a full screen uses the
    /// monitor's resolution.
    int modeWidth = 800;
    int modeHeight = 600;
    ScreenMode mode = ScreenMode::Custom;
    int depth = 16;
    /// Size of the bitmap into which the screen is drawn. 0 means modeWidth and modeHeight.
    int screenWidth = 0;
    int screenHeight = 0;
    int bufferCount = 1;
    int x = 0;
    int y = 0;
    int monitor = 0;
    bool safeMode = true;
    /// Size of the window after the full screen is left, unless the user has changed the size of the window.
    int framedWidth = 800;
    int framedHeight = 600;
};

} // namespace ambrel
