#pragma once

#include "engine/host/WString.h"

#include <cstdint>
#include <optional>
#include <vector>

namespace ambrel {

/// Returns the contents of a file. Returns nothing and writes to the log if the file is missing or cannot be
/// read completely.
std::optional<std::vector<uint8_t>> ReadWholeFile(const WString& name);
/// Returns the first `most` bytes of a file, or all if it is shorter. Use this for files that may be larger
/// than the memory.
std::optional<std::vector<uint8_t>> ReadFileStart(const WString& name, uint64_t most);

} // namespace ambrel
