#include "platform/desktop/Desktop.h"

#include "platform/desktop/MissingDisplay.h"
#include "platform/desktop/ScriptedDesktop.h"

#include <algorithm>
#include <cstdlib>
#include <exception>
#include <string_view>

namespace ambrel::platform {

namespace {

Desktop* desktopInUse = nullptr;

std::string missingDisplay;

std::unique_ptr<Desktop> OpenDesktop() {
    missingDisplay = "neither DISPLAY nor WAYLAND_DISPLAY is set";
    if (Desktop::HasDisplay()) {
        try {
            auto desktop = MakeSdlDesktop();
            missingDisplay.clear();
            return desktop;
        } catch (const std::exception& failure) {
            missingDisplay = failure.what();
        }
    }
    auto desktop = std::make_unique<ScriptedDesktop>();
    desktop->UseDialogs(MakeUnattendedDialogs());
    return desktop;
}

} // namespace

Monitor Desktop::MonitorOf(const Area& area) {
    const std::vector<Monitor> monitors = Monitors();
    const auto share = [&](const Monitor& monitor) {
        const Area common = monitor.area.Intersected(area);
        return int64_t{common.width} * common.height;
    };
    return *std::ranges::max_element(monitors, {}, share);
}

Desktop& Desktop::Current() {
    if (desktopInUse) return *desktopInUse;
    static const std::unique_ptr<Desktop> desktop = OpenDesktop();
    return *desktop;
}

std::string ReasonForMissingDisplay() {
    const char* driver = std::getenv("SDL_VIDEODRIVER");
    Desktop::Current(); // the first call opens the display and sets missingDisplay if that fails
    return driver && driver == std::string_view("dummy") ? std::string() : missingDisplay;
}

DesktopInUse::DesktopInUse(Desktop& desktop) : previous_(desktopInUse) {
    desktopInUse = &desktop;
}
DesktopInUse::~DesktopInUse() {
    desktopInUse = previous_;
}

} // namespace ambrel::platform
