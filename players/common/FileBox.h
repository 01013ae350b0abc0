#pragma once

#include "platform/desktop/Dialogs.h"

#include <optional>

namespace ambrel {

/// Shows the program's own dialog for choosing files, for desktops without such a dialog. If the program's
/// window is too small for it, starts the program a second time to show the dialog in a separate window.
platform::FileAnswer ShowOwnFileDialog(const platform::FileQuestion& question);

/// If ShowOwnFileDialog() has started this program, shows the file dialog and returns the exit code.
/// Otherwise, returns nothing.
std::optional<int> RunAsFileDialog(int count, char** words);

} // namespace ambrel
