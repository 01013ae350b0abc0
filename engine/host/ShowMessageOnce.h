#pragma once

#include "engine/host/WString.h"

#include <chrono>

namespace ambrel {

/// Returns how long a message box that opens while a presentation plays should wait for an answer. In
/// players, the box closes after a minute, so that an unattended show continues. In the editor, it waits
/// forever: 0.
std::chrono::milliseconds MessageTimeLimitWhilePlaying();
/// Shows a message about an error in the playing presentation, but only once per play, because the error may
/// repeat many times a second.
void ShowMessageOnce(const WString& title, const WString& text);
/// Allows all messages to be shown again.
void ForgetShownMessages();

} // namespace ambrel
