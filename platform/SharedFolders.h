#pragma once

#include <string>
#include <vector>

namespace ambrel::platform {

/// Where people's files of all kinds lie side by side: their home, their desktop, what they have downloaded,
/// and temporary files. Names of this machine.
std::vector<std::string> SharedFolders();

} // namespace ambrel::platform
