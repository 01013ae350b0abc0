#pragma once

#include <cstdint>

namespace ambrel {

/// The pass in which the user last moved the mouse or pressed anything, in the time of FrameStartTime.
int64_t LastInputTime();
void ForgetInputTime();

} // namespace ambrel
