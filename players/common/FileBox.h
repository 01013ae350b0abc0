#pragma once

#include "platform/Dialogs.h"

#include <optional>

namespace ambrel {

/// Lets the user choose a file on desktops without a chooser: in a requester or, where the program's window
/// has no room for it, in a window of its own. That one is shown by this same program, started anew.
platform::FileAnswer AskForFileInRoom(const platform::FileQuestion& question);

/// The exit code of a program that was started for this question alone; nothing for any other.
std::optional<int> ServeAsFileBox(int count, char** words);

} // namespace ambrel
