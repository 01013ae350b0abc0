#pragma once

#include <string>

namespace ambrel {

/// Renames the log if it is too long, by appending "0" to its name. The next write then starts a new log.
/// Otherwise, the log could fill the disk if a show runs for months and writes errors every second.
void RotateLog(const std::string& nativePath);

} // namespace ambrel
