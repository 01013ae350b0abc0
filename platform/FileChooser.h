#pragma once

#include "platform/Dialogs.h"

#include <functional>

namespace ambrel::platform {

/// Asks through the desktop's own file chooser. `idle` is called again and again while the user chooses; once
/// it answers false, the chooser closes without an answer.
FileAnswer ChooseFile(const FileQuestion& question, const std::function<bool()>& idle);

/// The path that a "file://" address names; empty for others.
std::string PathFromUri(const std::string& uri);

} // namespace ambrel::platform
