#pragma once

#include <cstdint>
#include <optional>

namespace ambrel {

/// Returns when the user last used the mouse or keyboard, in milliseconds on the program's clock. This is the
/// time of the input itself, even if a busy program handles it later.
int64_t LastInputTime();
/// Returns the time when a mouse button was last pressed, or nothing before the first press.
std::optional<int64_t> LastPressTime();
/// True if the last press of the mouse belongs to a double click, and came too soon after the first press for
/// the user to see its effect. Buttons that delete something must ignore it.
bool IsHastyPress();
void ResetLastInputTime();

/// Leaves all further input events in the queue until the next pass of the main loop. Must be called if the
/// current event takes effect only in the next pass, e.g. through QueueDeferredCall(). Otherwise, the next
/// event would be handled too early.
void DelayInputToNextPass();

} // namespace ambrel
