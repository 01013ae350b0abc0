#pragma once

#include <chrono>
#include <string>
#include <string_view>

namespace ambrel::platform {

/// Opens a file for appending and locks it until it is closed. A missing file is created and can be written
/// by everyone who may write into its folder. Returns the file descriptor, or a negative errno value:
/// -EWOULDBLOCK if another program still holds the lock after `patience`.
int OpenToAppend(const std::string& nativePath, std::chrono::milliseconds patience);

/// Appends an entry to a text file, either completely or not at all. A missing file is created, but not if
/// the disk is full. Entries of several programs do not mix. If the file does not end with a line break or
/// `separator`, `separator` is written first. Both texts are UTF-8 and are converted to the encoding of the
/// file. Returns 0 or an errno value.
int AppendEntry(const std::string& nativePath, std::string_view entry, std::string_view separator,
                std::chrono::milliseconds patience = std::chrono::seconds(2));

} // namespace ambrel::platform
