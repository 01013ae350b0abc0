#include "plugins/pictureport/PackBits.h"

#include <algorithm>
#include <cstring>

namespace ambrel {

namespace {

uint32_t Number(std::span<const uint8_t> bytes, size_t at, int size) {
    uint32_t value = 0;
    for (int i = 0; i < size; ++i) value = value << 8 | (at + i < bytes.size() ? bytes[at + i] : 0);
    return value;
}

/// Decompresses a row of pixels. If data are missing, the rest of the row stays 0.
void UnpackRow(std::span<const uint8_t> packed, std::span<uint8_t> out) {
    size_t at = 0, to = 0;
    while (at < packed.size() && to < out.size()) {
        const int code = static_cast<int8_t>(packed[at++]);
        if (code == -128) continue;
        const size_t count = std::min<size_t>(code < 0 ? 1 - code : code + 1, out.size() - to);
        if (code < 0) {
            if (at < packed.size()) std::fill_n(out.begin() + to, count, packed[at++]);
        } else {
            const size_t there = std::min(count, packed.size() - at);
            std::copy_n(packed.begin() + at, there, out.begin() + to);
            at += there;
        }
        to += count;
    }
}

} // namespace

std::vector<uint8_t> UnpackPhotoshop(std::span<const uint8_t> bytes) {
    constexpr size_t HeaderSize = 26;
    constexpr uint8_t start[] = {'8', 'B', 'P', 'S', 0, 1};
    if (bytes.size() < HeaderSize || std::memcmp(bytes.data(), start, sizeof(start)) != 0) return {};
    const size_t rows = size_t{Number(bytes, 12, 2)} * Number(bytes, 14, 4);
    const size_t rowSize = (size_t{Number(bytes, 18, 4)} * Number(bytes, 22, 2) + 7) / 8;
    size_t at = HeaderSize;
    for (int section = 0; section < 3; ++section) at += 4 + size_t{Number(bytes, at, 4)};
    constexpr uint32_t Packed = 1;
    const size_t lengths = at + 2;
    // Two compressed bytes contain at most 128 bytes. Refuse files that claim more, before allocating memory.
    if (Number(bytes, at, 2) != Packed || lengths + 2 * rows > bytes.size() || rowSize > bytes.size() * 64 ||
        rows * rowSize > bytes.size() * 64)
        return {};
    std::vector<uint8_t> plain(bytes.begin(), bytes.begin() + lengths);
    plain[at + 1] = 0;
    plain.resize(lengths + rows * rowSize);
    size_t from = lengths + 2 * rows;
    for (size_t row = 0; row < rows && from < bytes.size(); ++row) {
        const size_t length = std::min<size_t>(Number(bytes, lengths + 2 * row, 2), bytes.size() - from);
        UnpackRow(bytes.subspan(from, length), std::span(plain).subspan(lengths + row * rowSize, rowSize));
        from += length;
    }
    return plain;
}

} // namespace ambrel
