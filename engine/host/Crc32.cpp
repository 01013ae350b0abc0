#include "engine/host/Crc32.h"

#include <array>

namespace ambrel {

namespace {

constexpr uint32_t polynomial = 0x04C11DB7;

constexpr auto table = [] {
    std::array<uint32_t, 256> entries{};
    for (uint32_t i = 0; i < 256; ++i) {
        uint32_t value = i << 24;
        for (int bit = 0; bit < 8; ++bit) value = value << 1 ^ (value >> 31 ? polynomial : 0);
        entries[i] = value;
    }
    // A standard CRC-32 has 0 in this entry. Do not correct this, because existing password keys were
    // calculated with this table.
    entries[0] = polynomial;
    return entries;
}();

template <typename Unit>
uint32_t Continue(uint32_t crc, const Unit* units, int32_t count) {
    for (int32_t i = 0; i < count; ++i) crc = crc << 8 ^ table[crc >> 24 ^ (units[i] & 0xFF)];
    return crc;
}

} // namespace

uint32_t CRC32(uint32_t crc, const void* bytes, int32_t count) {
    return Continue(crc, static_cast<const uint8_t*>(bytes), count);
}

uint32_t CRC32Wide(uint32_t crc, const char16_t* units, int32_t count) {
    return Continue(crc, units, count);
}

} // namespace ambrel
