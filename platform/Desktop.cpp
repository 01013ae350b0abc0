#include "platform/Desktop.h"

#include "platform/ScriptedDesktop.h"

#include <algorithm>
#include <cstdio>
#include <exception>

namespace ambrel::platform {

namespace {

Desktop* desktopInUse = nullptr;

std::unique_ptr<Desktop> OpenDesktop() {
    if (Desktop::HasDisplay()) {
        try {
            return MakeSdlDesktop();
        } catch (const std::exception& failure) {
            std::fprintf(stderr, "The display cannot be used: %s\n", failure.what());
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

DesktopInUse::DesktopInUse(Desktop& desktop) : previous_(desktopInUse) {
    desktopInUse = &desktop;
}
DesktopInUse::~DesktopInUse() {
    desktopInUse = previous_;
}

} // namespace ambrel::platform
