#pragma once

#include <cstdint>
#include <optional>

namespace ambrel {

/// When the user last moved the mouse or pressed anything, in milliseconds of the current clock. A busy
/// program hears of it later.
int64_t LastInputTime();
/// The same for buttons of the mouse; unset before the first press.
std::optional<int64_t> LastPressTime();
void ForgetInputTime();

/// For an event whose work is left to the client handler: what the user did after it arrives only when that
/// is done.
void LetInputWait();

} // namespace ambrel
