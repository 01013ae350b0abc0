#pragma once

namespace ambrel {

/// Function that plays a sound when a message box opens by itself, or when the user clicks a message box
/// beside its buttons. Does nothing until a program with sound replaces it.
inline void (*alertSound)() = [] {};

} // namespace ambrel
