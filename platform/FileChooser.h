#pragma once

#include "platform/Dialogs.h"

#include <functional>

namespace ambrel::platform {

/// Asks through the desktop's own file chooser. `idle` is called again and again while the user chooses.
FileAnswer ChooseFile(const FileQuestion& question, const std::function<void()>& idle);

/// The path that a "file://" address names; empty for others.
std::string PathFromUri(const std::string& uri);

} // namespace ambrel::platform
