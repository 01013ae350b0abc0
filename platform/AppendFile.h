#pragma once

#include <chrono>
#include <string>
#include <string_view>

namespace ambrel::platform {

/// Opens a file for what is added at its end, and keeps it from all others who open it so until it is closed.
/// Whoever may write into its folder may write a file that this makes. Answers a negative error number of the
/// system when it cannot: -EWOULDBLOCK when another program has kept the file locked all the time that this
/// one would wait.
int OpenToAppend(const std::string& nativePath, std::chrono::milliseconds patience);

/// Puts an entry at a file's end, in one piece: what several processes append stands one behind the other,
/// and nothing remains of an entry that found no room. Where the file ends in a text that nothing separates
/// from the next one, `separator` comes first. Both are UTF-8, but are stored as the file is. Answers 0, or
/// an error number of the system: see OpenToAppend.
int AppendEntry(const std::string& nativePath, std::string_view entry, std::string_view separator,
                std::chrono::milliseconds patience = std::chrono::seconds(2));

} // namespace ambrel::platform
