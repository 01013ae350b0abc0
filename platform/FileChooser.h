#pragma once

#include "platform/Dialogs.h"

#include <functional>

namespace ambrel::platform {

/// Asks through the desktop's own file chooser. `idle` is called again and again while the user chooses; once
/// it answers false, the chooser closes without an answer. It stands in front of `owner`, a window by the name
/// that desktops share, such as "x11:2a00007"; empty when it has none.
FileAnswer ChooseFile(const FileQuestion& question, const std::string& owner,
                      const std::function<bool()>& idle);

/// The path that a "file://" address names; empty for others.
std::string PathFromUri(const std::string& uri);

} // namespace ambrel::platform
