#pragma once

#include <cstdint>

namespace ambrel {

/// The pass in which the user last moved the mouse or pressed anything, in the time of FrameStartTime.
int64_t LastInputTime();
void ForgetInputTime();

/// For an event whose work is left to the client handler: what the user did after it arrives only when that
/// is done.
void LetInputWait();

} // namespace ambrel
