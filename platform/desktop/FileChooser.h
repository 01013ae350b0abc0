#pragma once

#include "platform/desktop/Dialogs.h"

#include <functional>

namespace ambrel::platform {

/// Shows the desktop's file chooser and waits for the answer. Meanwhile, `idle` is called repeatedly. If it
/// returns false, the chooser closes without an answer. The chooser stays in front of the window `owner`,
/// which is named as in "x11:2a00007". `owner` may be empty.
FileAnswer ChooseFile(const FileQuestion& question, const std::string& owner,
                      const std::function<bool()>& idle);

/// Returns the path of a "file://" address, or an empty text for other addresses.
std::string PathFromUri(const std::string& uri);

} // namespace ambrel::platform
