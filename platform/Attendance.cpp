#include "platform/Desktop.h"
#include "platform/Dialogs.h"

#include <cstdlib>

// IsUserPresent and HasDisplay are in a separate file, so that plug-ins that use them need not contain the
// code of the whole desktop.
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
