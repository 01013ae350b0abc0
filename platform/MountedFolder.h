#pragma once

#include <string>

namespace ambrel::platform {

/// Remembers this folder if a disk is mounted there. If the disk is removed, the folder still exists, but
/// files written into it would be hidden as soon as the disk is mounted again. Called for folders in which
/// the user works.
void RememberMountedDisk(const std::string& nativeFolder);
/// True if the folder was remembered by RememberMountedDisk and its disk is not mounted now. `nativePath` is
/// a file in the folder, or the folder itself with a slash at the end.
bool IsDiskRemoved(const std::string& nativePath);

} // namespace ambrel::platform
