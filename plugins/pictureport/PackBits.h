#pragma once

#include <cstdint>
#include <span>
#include <vector>

namespace ambrel {

/// Removes the compression from a PSD file. Returns nothing if `bytes` is not a compressed PSD file. Needed
/// because the libav decoder misinterprets a byte that some programs write at the end of rows.
std::vector<uint8_t> UnpackPhotoshop(std::span<const uint8_t> bytes);

} // namespace ambrel
