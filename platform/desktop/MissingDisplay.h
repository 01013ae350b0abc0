#pragma once

#include <stdexcept>
#include <string>

namespace ambrel::platform {

/// Returns the reason why there is no display, for an error message. Empty if there is a display, or if the
/// user has chosen to run without a display by SDL_VIDEODRIVER=dummy.
std::string ReasonForMissingDisplay();

/// Thrown when a window is opened on a display with an unsupported colour depth, e.g. with 256 colours.
struct UnsupportedColourDepth : std::runtime_error {
    using std::runtime_error::runtime_error;
};

} // namespace ambrel::platform
