#pragma once

#include "engine/host/WString.h"

#include <cstdint>
#include <optional>
#include <vector>

namespace ambrel {

/// Nothing for a file that is missing, or that cannot be read to its end: a disc has scratches, or another
/// program is writing it at this moment. The log says so.
std::optional<std::vector<uint8_t>> ReadWholeFile(const WString& name);

} // namespace ambrel
