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
    const platform::Area outer = window->Outer(), client = window->Client();
    const platform::Area area =
        centred ? platform::Desktop::Current().Monitors().front().area : MonitorOf(*window);
    const int left = client.x - outer.x, right = outer.width - client.width - left;
    const int top = client.y - outer.y, bottom = outer.height - client.height - top;
    // When the picture is larger than the monitor, the title bar stays in reach.
    const auto kept = [](int place, int least, int most) { return std::max(std::min(place, most), least); };
    const int x = centred ? area.x + (area.width - size.width) / 2 : client.x;
    const int y = centred ? area.y + (area.height - size.height) / 2 : client.y;
    window->MoveTo({kept(x, area.x + left, area.x + area.width - size.width - right),
                    kept(y, area.y + top, area.y + area.height - size.height - bottom)});
}

platform::Area MonitorOf(const platform::Window& window) {
    const std::vector<platform::Monitor> monitors = platform::Desktop::Current().Monitors();
    const platform::Area place = window.Client();
    const platform::Point centre{place.x + place.width / 2, place.y + place.height / 2};
    const auto found =
        std::ranges::find_if(monitors, [&](const auto& one) { return one.area.Contains(centre); });
    return found == monitors.end() ? monitors.front().area : found->area;
}

} // namespace ambrel
