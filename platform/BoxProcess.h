#pragma once

#include "platform/Dialogs.h"

#include <functional>
#include <optional>

namespace ambrel::platform {

/// Shows a box of the desktop in a process of its own, so that this one goes on meanwhile. `goOn` is called
/// again and again; once it answers false, the box closes and counts as cancelled. Nothing where the desktop
/// shows none.
std::optional<int> ShowBox(const Question& question, const std::function<bool()>& goOn);

/// Leaves a box behind for the user of a program that is crashing. Safe in a signal.
void LeaveBox(const char* title, const char* text);

} // namespace ambrel::platform
