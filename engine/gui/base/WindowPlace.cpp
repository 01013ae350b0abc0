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

bool WindowPlace::IsInReach() const {
    const platform::Area title{area.x, area.y, area.width, Grip};
    return std::ranges::any_of(platform::Desktop::Current().Monitors(),
                               [&](const platform::Monitor& monitor) {
                                   const platform::Area seen = title.Intersected(monitor.area);
                                   return seen.width >= Grip && seen.height >= Grip / 2;
                               });
}

std::optional<WindowPlace> WindowPlace::Remembered() {
    const char* prefix = Host().windowSettings;
    if (!prefix || !OpenRegistryRoot(0, MakerKey)) return std::nullopt;
    WString values[5];
    constexpr const char* Names[] = {"X", "Y", "Width", "Height", "Maximised"};
    for (int i = 0; i < 5; ++i)
        if (!GetRegistryValue(WString(prefix) + Names[i], values[i])) return std::nullopt;
    return WindowPlace{{values[0].ToInt(), values[1].ToInt(), values[2].ToInt(), values[3].ToInt()},
                       values[4].ToBool()};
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
        {"Height", client.height, 50},
    };
    for (const auto& [name, value, above] : values)
        if (value > above) SetRegistryValue(WString(prefix) + name, WString(value));
}

} // namespace ambrel
