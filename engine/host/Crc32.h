#pragma once

#include "engine/host/WString.h"

namespace ambrel {

/// Calculates the checksum used for password keys and in the names of published files and data folders. It is
/// not the usual CRC-32: the highest bit comes first, and entry 0 of the lookup table is the polynomial
/// 0x04C11DB7.
uint32_t CRC32(uint32_t crc, const void* bytes, int32_t count);
/// Calculates the checksum of a text. Uses only the low byte of each 16-bit character.
uint32_t CRC32Wide(uint32_t crc, const char16_t* units, int32_t count);

} // namespace ambrel
