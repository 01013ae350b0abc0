#pragma once

#include <string>

namespace ambrel::platform {

/// Remembers that a disk is mounted in this folder, if there is one. Later, IsDiskRemoved can tell that the
/// disk is missing. Nothing should then be written into the empty folder, because the files would be hidden
/// as soon as the disk is mounted again.
void RememberMountedDisk(const std::string& nativeFolder);
/// True if the folder was remembered by RememberMountedDisk and its disk is not mounted now. `nativePath` is
/// a file in the folder, or the folder itself with a slash at the end.
bool IsDiskRemoved(const std::string& nativePath);

} // namespace ambrel::platform
