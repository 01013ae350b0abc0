#include "platform/Desktop.h"

#include "platform/ScriptedDesktop.h"

#include <cstdio>
#include <cstdlib>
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

bool Desktop::HasDisplay() {
    const auto isSet = [](const char* variable) {
        const char* value = std::getenv(variable);
        return value && *value;
    };
    return isSet("DISPLAY") || isSet("WAYLAND_DISPLAY");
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
