#pragma once

#include "engine/host/WString.h"

#include <chrono>

namespace ambrel {

/// Returns the time limit for message boxes that open while a presentation plays. In players, it is a minute,
/// so that an unattended show continues. In the editor, it is 0: the box waits forever.
std::chrono::milliseconds MessageTimeLimitWhilePlaying();
/// Shows a message about an error in the playing presentation. The same message is shown only once while the
/// presentation plays, because the error may occur many times a second.
void ShowMessageOnce(const WString& title, const WString& text);
/// Allows all messages to be shown again.
void ForgetShownMessages();

} // namespace ambrel
