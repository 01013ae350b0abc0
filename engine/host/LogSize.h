#pragma once

#include <string>

namespace ambrel {

/// Renames the log if it is too long, by appending "0" to its name, so that the next write starts a new one.
/// A show may run for months and write errors every second.
void RotateLog(const std::string& nativePath);

} // namespace ambrel
