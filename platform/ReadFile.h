#pragma once

#include <functional>
#include <optional>
#include <string>

namespace ambrel::platform {

/// Function that is called if a file or folder exists but cannot be read, e.g. because a network disk does
/// not respond or permission is missing. It gets the errno value and may throw.
using IfUnreadable = std::function<void(int error)>;

/// Ignores unreadable files. Use this only to show something. A caller that writes afterwards would overwrite
/// data that it could not read.
inline void TreatAsEmpty(int /*error*/) {}

/// Returns the contents of a file, or nothing if the file does not exist.
std::optional<std::string> ReadFile(const std::string& nativePath, const IfUnreadable& ifUnreadable);

} // namespace ambrel::platform
