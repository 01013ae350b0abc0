#pragma once

namespace ambrel {

/// Heard when the user is to look at a question. Silent until a program with sound hangs its own in.
inline void (*alertSound)() = [] {};

} // namespace ambrel
