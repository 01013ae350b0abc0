#pragma once

#include "engine/host/WString.h"

namespace ambrel {

/// The check value of password keys and of the script module index: polynomial 0x04C11DB7, highest bit
/// first, except that a zero index also gives the polynomial. Packed folders use zlib's CRC-32 instead.
uint32_t CRC32(uint32_t crc, const void* bytes, int32_t count);
/// Takes the low byte of each unit.
uint32_t CRC32Wide(uint32_t crc, const char16_t* units, int32_t count);

} // namespace ambrel
