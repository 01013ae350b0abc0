#pragma once

#include <cstdint>
#include <span>
#include <vector>

namespace ambrel {

/// The same PSD file without packing; empty when it is none, or is not packed. The decoder of libav mistakes
/// the byte that some programs end their rows with.
std::vector<uint8_t> UnpackPhotoshop(std::span<const uint8_t> bytes);

} // namespace ambrel
