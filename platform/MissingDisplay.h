#pragma once

#include <string>

namespace ambrel::platform {

/// Why nothing that the program shows would be seen. Empty where there is a display, and for whoever wants
/// none and says so as SDL has it: SDL_VIDEODRIVER=dummy.
std::string MissingDisplay();

} // namespace ambrel::platform
