/*
 * Applies a presentation's screen options to the program's window and converts pointer
 * preferences. ApplyScreenOptions() asks FitsOnMonitor() whether the window has room, then either
 * switches the screen through ChangeMode() or adjusts the present window. The size functions
 * dereference the screen of the global `vscreen`, so it must exist before they are called.
 */
#include "engine/presentation/ScreenOptions.h"

#include "engine/gui/base/WindowPlace.h"
#include "engine/gui/base/screen/Screen.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/presentation/EditorPrefs.h"

namespace ambrel {

namespace {

void ChangeMode(platform::Size size, ScreenMode mode) {
    DisplaySettings settings = vscreen.GetScreen()->Settings();
    settings.mode = mode;
    settings.modeWidth = settings.screenWidth = size.width;
    settings.modeHeight = settings.screenHeight = size.height;
    // Read the pointer before the change and set it again afterwards, so that the new screen shows
    // the same one.
    const int pointer = CurrentMousePointer();
    vscreen.ChangeScreen(0, settings);
    VeltroGUI::SetCursor(pointer);
}

} // namespace

PointerSettings PointerSettingsOf(const EditorPrefs& prefs) {
    // With alphaMouse set, 128 is passed on as 128, but 255 counts as opaque and becomes 0.
    const bool isTranslucent = prefs.alphaMouse && prefs.mouseAlphaValue < 255;
    return {.systemInWindow = prefs.useHardwareMouse,
            .systemInFullScreen = prefs.useHardwareMouseFullScreen,
            .drawInWindow = prefs.useSoftwareMouse,
            .drawInFullScreen = prefs.useSoftwareMouseFullScreen,
            .alpha = isTranslucent ? prefs.mouseAlphaValue : 0};
}

void ApplyScreenOptions(const PresentationProperties& properties, platform::Size window) {
    const Screen* screen = vscreen.GetScreen();
    if (!screen) {
        return;
    }
    const bool hasRoom = FitsOnMonitor(window);
    if (vscreen.IsScreenMode(ScreenMode::Custom)) {
        if (properties.forceWindowed && hasRoom) {
            ChangeMode(window, ScreenMode::Windowed);
        }
    } else if (properties.forceFullScreen || !hasRoom) {
        ChangeMode(FullScreenSizeFor({properties.canvasWidth, properties.canvasHeight}), ScreenMode::Custom);
    } else if (vscreen.IsScreenMode(ScreenMode::Windowed) && screen->Window()) {
        screen->Window()->SetWindowFrameVisible(!properties.hidePlayWindowFrame);
        ResizeWindowWithinMonitor(*screen->Window(), window, true);
        screen->Window()->Show();
    }
}

bool FitsOnMonitor(platform::Size window) {
    const platform::Size room = LargestWindowSize(*vscreen.GetScreen()->Window());
    return window.width <= room.width && window.height <= room.height;
}

platform::Size FullScreenSizeFor(platform::Size canvas) {
    const platform::Size size{canvas.width, canvas.height + WindowPlace::roomBelow};
    const platform::Size monitor = vscreen.GetScreen()->Window()->MonitorResolution();
    // If one side is too large, both sides are replaced. On a 1920 x 1080 monitor, a size of 1280
    // x 1100 becomes 1920 x 1080, not 1280 x 1080.
    return size.width > monitor.width || size.height > monitor.height ? monitor : size;
}

} // namespace ambrel
