#include "engine/presentation/ScreenOptions.h"

#include "engine/gui/base/Pointers.h"
#include "engine/gui/base/Screen.h"
#include "engine/gui/base/VirtualScreen.h"
#include "platform/Desktop.h"

#include <algorithm>

namespace ambrel {

namespace {

void ChangeMode(platform::Size size, ScreenMode mode) {
    DisplaySettings settings = vscreen.GetScreen()->Settings();
    settings.mode = mode;
    settings.modeWidth = settings.screenWidth = size.width;
    settings.modeHeight = settings.screenHeight = size.height;
    settings.maximised = false;
    const int pointer = CurrentPointer();
    vscreen.ChangeScreen(0, settings);
    VeltroGUI::SetCursor(pointer);
}

} // namespace

void ApplyScreenOptions(const PresentationProperties& properties, platform::Size window) {
    const Screen* screen = vscreen.GetScreen();
    if (!screen) {
        return;
    }
    if (vscreen.IsScreenMode(ScreenMode::Custom)) {
        if (properties.forceWindowed) {
            ChangeMode(window, ScreenMode::Windowed);
        }
    } else if (properties.forceFullScreen) {
        ChangeMode({properties.canvasWidth, properties.canvasHeight}, ScreenMode::Custom);
    } else if (vscreen.IsScreenMode(ScreenMode::Windowed) && screen->Window()) {
        screen->Window()->SetFramed(!properties.hidePlayWindowFrame);
        FitWindow(window, true);
        screen->Window()->Show();
    }
}

void FitWindow(platform::Size size, bool centred) {
    const Screen* screen = vscreen.GetScreen();
    platform::Window* window =
        screen && vscreen.IsScreenMode(ScreenMode::Windowed) ? screen->Window() : nullptr;
    if (!window || window->IsMaximised()) {
        return;
    }
    window->SetSize(size);
    const auto monitors = platform::Desktop::Current().Monitors();
    if (centred && !monitors.empty()) {
        const platform::Area& area = monitors.front().area;
        // The title bar stays in reach when the picture is larger than the monitor.
        window->MoveTo({area.x + std::max((area.width - size.width) / 2, 0),
                        area.y + std::max((area.height - size.height) / 2, 0)});
    }
}

} // namespace ambrel
