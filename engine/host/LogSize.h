#pragma once

#include <string>

namespace ambrel {

/// A show may run for months and complain in each second of them: what is oldest makes room in its log. It
/// moves to a file whose name has a 0 behind it.
void KeepLogShort(const std::string& nativePath);

} // namespace ambrel
