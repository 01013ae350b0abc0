#pragma once

#include <functional>
#include <optional>
#include <string>

namespace ambrel::platform {

/// Function that is called if a file or folder exists but cannot be read, e.g. because a network disk does
/// not respond or permission is missing. It gets the errno value and may throw.
using IfUnreadable = std::function<void(int error)>;

/// Treats a file or folder that cannot be read as empty. Only use this function for showing contents. A
/// caller that writes the file afterwards would overwrite the data that it could not read.
inline void TreatAsEmpty(int /*error*/) {}

/// Returns the contents of a file, or nothing if the file does not exist or cannot be read.
std::optional<std::string> ReadFile(const std::string& nativePath, const IfUnreadable& ifUnreadable);

} // namespace ambrel::platform
