#pragma once

#include "engine/host/WString.h"

#include <cstdint>
#include <optional>
#include <vector>

namespace ambrel {

/// Nothing for a file that is missing, or that cannot be read to its end: a disc has scratches, or another
/// program is writing it at this moment. The log says so.
std::optional<std::vector<uint8_t>> ReadWholeFile(const WString& name);
/// The same for its first bytes, of which there may be fewer. The file may be larger than the memory.
std::optional<std::vector<uint8_t>> ReadFileStart(const WString& name, uint64_t most);

} // namespace ambrel
