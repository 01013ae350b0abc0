#pragma once

#include "platform/desktop/Dialogs.h"

#include <functional>
#include <optional>

namespace ambrel::platform {

/// Shows a desktop message box in a separate process and returns the number of the chosen button. Meanwhile,
/// `goOn` is called repeatedly, e.g. to redraw windows. If it returns false, the box closes and counts as
/// cancelled. Returns nothing if the desktop cannot show boxes.
std::optional<int> ShowMessageBox(const Question& question, const std::function<bool()>& goOn);

/// Shows a message that stays on the screen after this program has crashed. May be called in a signal
/// handler.
void ShowBoxAfterCrash(const char* title, const char* text);

} // namespace ambrel::platform
