#include "engine/presentation/ScreenOptions.h"

#include "engine/gui/base/Pointers.h"
#include "engine/gui/base/Screen.h"
#include "engine/gui/base/VirtualScreen.h"
#include "platform/Desktop.h"

#include <algorithm>

namespace ambrel {

namespace {

void ChangeMode(const PresentationProperties& properties, ScreenMode mode) {
    DisplaySettings settings = vscreen.GetScreen()->Settings();
    settings.mode = mode;
    settings.modeWidth = settings.screenWidth = properties.canvasWidth;
    settings.modeHeight = settings.screenHeight = properties.canvasHeight;
    settings.maximised = false;
    const int pointer = CurrentPointer();
    vscreen.ChangeScreen(0, settings);
    VeltroGUI::SetCursor(pointer);
}

} // namespace

void ApplyScreenOptions(const PresentationProperties& properties) {
    const Screen* screen = vscreen.GetScreen();
    if (!screen) {
        return;
    }
    if (vscreen.IsScreenMode(ScreenMode::Custom)) {
        if (properties.forceWindowed) {
            ChangeMode(properties, ScreenMode::Windowed);
        }
    } else if (properties.forceFullScreen) {
        ChangeMode(properties, ScreenMode::Custom);
    } else if (vscreen.IsScreenMode(ScreenMode::Windowed) && screen->Window()) {
        screen->Window()->SetFramed(!properties.hidePlayWindowFrame);
        FitWindowToCanvas(properties, true);
        screen->Window()->Show();
    }
}

void FitWindowToCanvas(const PresentationProperties& properties, bool centred) {
    const Screen* screen = vscreen.GetScreen();
    platform::Window* window =
        screen && vscreen.IsScreenMode(ScreenMode::Windowed) ? screen->Window() : nullptr;
    if (!window) {
        return;
    }
    window->SetSize({properties.canvasWidth, properties.canvasHeight});
    const auto monitors = platform::Desktop::Current().Monitors();
    if (centred && !monitors.empty()) {
        const platform::Area& area = monitors.front().area;
        // The title bar stays in reach when the canvas is larger than the monitor.
        window->MoveTo({area.x + std::max((area.width - properties.canvasWidth) / 2, 0),
                        area.y + std::max((area.height - properties.canvasHeight) / 2, 0)});
    }
}

} // namespace ambrel
