#pragma once

#include <string>
#include <vector>

namespace ambrel::platform {

/// Returns folders that contain unrelated files of the user: home directory, desktop, downloads and temporary
/// files, as paths of this machine.
std::vector<std::string> SharedFolders();

} // namespace ambrel::platform
