#include "engine/gui/base/WindowPlace.h"

#include "engine/gui/base/Screen.h"
#include "engine/host/HostProfile.h"
#include "engine/host/Registry.h"
#include "platform/Desktop.h"

#include <algorithm>

namespace ambrel {

namespace {
constexpr int Grip = 40; // what must stay on the desktop for the user to take hold of
}

WindowPlace WindowPlace::Remembered() {
    WindowPlace place;
    const char* prefix = Host().windowSettings;
    if (!prefix || !OpenRegistryRoot(0, MakerKey)) return place;
    const struct {
        const char* name;
        std::optional<int>& value;
    } values[] = {{"X", place.x}, {"Y", place.y}, {"Width", place.width}, {"Height", place.height}};
    WString text;
    for (const auto& [name, value] : values)
        if (GetRegistryValue(WString(prefix) + name, text)) value = text.ToInt();
    place.maximised = GetRegistryValue(WString(prefix) + "Maximised", text) && text.ToBool();
    if (GetRegistryValue(WString(prefix) + "FullScreen", text)) place.fullScreen = text.ToBool();
    return place;
}

void WindowPlace::RememberFullScreen(bool fullScreen) {
    if (const char* prefix = Host().windowSettings)
        SetRegistryValue(WString(prefix) + "FullScreen", fullScreen ? "true" : "false");
}

void WindowPlace::GiveSize(DisplaySettings& settings) const {
    if (width.value_or(0) > 0) settings.modeWidth = settings.screenWidth = *width;
    if (height.value_or(0) > 0) settings.modeHeight = settings.screenHeight = *height + roomBelow;
    settings.maximised = maximised;
}

std::optional<platform::Point> WindowPlace::Corner() const {
    if (!x || !y) return std::nullopt;
    const platform::Area title{*x, *y, width.value_or(Screen::LeastWidth), Grip};
    const auto isInReach = [&](const platform::Monitor& monitor) {
        const platform::Area seen = title.Intersected(monitor.area);
        return seen.width >= Grip && seen.height >= Grip / 2;
    };
    if (std::ranges::none_of(platform::Desktop::Current().Monitors(), isInReach)) return std::nullopt;
    return platform::Point{*x, *y};
}

void WindowPlace::Remember(const Screen& screen) {
    const char* prefix = Host().windowSettings;
    if (!prefix || !screen.Window() || screen.Mode() != ScreenMode::Windowed) return;
    const platform::Window& window = *screen.Window();
    SetRegistryValue(WString(prefix) + "Maximised", window.IsMaximised() ? "true" : "false");
    if (window.IsMaximised()) return;
    const platform::Area client = window.Client();
    const struct {
        const char* name;
        int value;
        int above;
    } values[] = {
        {"X", client.x, Grip - client.width},
        {"Y", client.y, Grip - client.height},
        {"Width", client.width, 100},
        {"Height", client.height - roomBelow, 50},
    };
    for (const auto& [name, value, above] : values)
        if (value > above) SetRegistryValue(WString(prefix) + name, WString(value));
}

} // namespace ambrel
