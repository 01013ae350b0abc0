#include "platform/Desktop.h"
#include "platform/Dialogs.h"

#include <cstdlib>

// Apart from the desktop itself: plug-ins that only ask this need not carry it.
namespace ambrel::platform {

namespace {

bool IsSet(const char* variable) {
    const char* value = std::getenv(variable);
    return value && *value;
}

} // namespace

bool Desktop::HasDisplay() {
    return IsSet("DISPLAY") || IsSet("WAYLAND_DISPLAY");
}

bool IsSomebodyThere() {
    return Desktop::HasDisplay() && !IsSet("CI") && !IsSet("AMBREL_UNATTENDED");
}

} // namespace ambrel::platform
