#pragma once

#include "engine/gui/base/FileRequester.h"

namespace ambrel {

/// Asks when there is such a file. The desktop's own box does not always ask, and knows nothing of an
/// extension that is added to the name.
bool MayReplaceFile(const WString& name);
/// One question for all of them, which are there.
bool MayReplaceFiles(const std::vector<WString>& names);
/// Lets the user name a file to write. Empty when he cancels, or keeps the file that has the name.
WString FileToWrite(FileRequest request);

} // namespace ambrel
