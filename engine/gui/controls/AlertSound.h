#pragma once

namespace ambrel {

/// Function that plays a sound when a message box opens. Does nothing until a program with sound replaces it.
inline void (*alertSound)() = [] {};

} // namespace ambrel
