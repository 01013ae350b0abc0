#pragma once

#include <string>

namespace ambrel::platform {

/// A disk may be mounted right in the folder where somebody works. Without it, the folder is still there, but
/// what is written into it is hidden as soon as the disk is back. Whoever goes on there remembers it.
void RememberMount(const std::string& nativeFolder);
/// Whether a folder that was remembered with its disk is without it now: that of a file, or one that ends
/// with a slash.
bool HasLostDisk(const std::string& nativePath);

} // namespace ambrel::platform
