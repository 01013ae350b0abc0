#pragma once

#include "engine/host/WString.h"

namespace ambrel {

/// Shows a message about an error in the playing presentation, but only once per play, because the error may
/// repeat many times a second.
void ShowMessageOnce(const WString& title, const WString& text);
/// Allows all messages to be shown again.
void ForgetShownMessages();

} // namespace ambrel
