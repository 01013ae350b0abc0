#pragma once

#include "engine/gui/base/FileRequester.h"

namespace ambrel {

/// Asks the user whether an existing file may be replaced. Returns true without asking if the file does not
/// exist.
///
/// Also needed after the desktop's file dialog, because this dialog does not always ask, and because the
/// program may add an extension to the chosen name.
bool AskToReplaceFile(const WString& name);
/// Asks the user once whether all these existing files may be replaced.
bool AskToReplaceFiles(const std::vector<WString>& names);
/// Asks the user for the name of a file to save. Returns an empty path if the user cancels or does not want
/// to replace an existing file.
WString AskForSavePath(FileRequest request);

} // namespace ambrel
