#include "platform/desktop/Desktop.h"
#include "platform/desktop/Dialogs.h"

#include <cstdlib>

// This file contains only IsUserPresent and HasDisplay. Plug-ins can use these functions without containing
// the much larger code for windows and message boxes.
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

bool IsUserPresent() {
    return Desktop::HasDisplay() && !IsSet("CI") && !IsSet("AMBREL_UNATTENDED");
}

} // namespace ambrel::platform
