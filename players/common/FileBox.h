#pragma once

#include "platform/Dialogs.h"

#include <optional>

namespace ambrel {

/// Shows the program's own dialog for choosing files. It is used if the desktop has no such dialog. If the
/// program's window is too small, the program is started a second time to show the dialog in a separate
/// window.
platform::FileAnswer ShowOwnFileDialog(const platform::FileQuestion& question);

/// If the program was started only to show a file dialog, shows it and returns the exit code of the program.
/// Otherwise, returns nothing.
std::optional<int> RunAsFileDialog(int count, char** words);

} // namespace ambrel
