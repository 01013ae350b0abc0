#pragma once

#include <string>

namespace ambrel::platform {

/// Returns the reason why there is no display, for an error message. Empty if there is a display, or if the
/// user has chosen to run without a display by SDL_VIDEODRIVER=dummy.
std::string ReasonForMissingDisplay();

} // namespace ambrel::platform
