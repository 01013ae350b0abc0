#pragma once

#include <functional>
#include <optional>
#include <string>

namespace ambrel::platform {

/// What becomes of a file or folder that is there, but cannot be read at this moment: a drive of the network
/// is away, a right is missing, too many files are open. Gets the system's error number, and may throw.
using IfUnreadable = std::function<void(int error)>;

/// For who only shows what is there. Whoever writes or deletes afterwards would replace what he has not seen.
inline void GoOnWithNothing(int /*error*/) {}

/// Nothing when no file is there.
std::optional<std::string> ReadFile(const std::string& nativePath, const IfUnreadable& ifUnreadable);

} // namespace ambrel::platform
