#pragma once

#include <cstdint>
#include <span>
#include <vector>

namespace ambrel {

/// Returns a PSD file without compression, or nothing if it is not a compressed PSD file. Needed because the
/// libav decoder misinterprets a byte that some programs write at the end of rows.
std::vector<uint8_t> UnpackPhotoshop(std::span<const uint8_t> bytes);

} // namespace ambrel
