#include "engine/host/PictureTurn.h"

#include <cstring>

namespace ambrel {

PictureTurn::Line PictureTurn::LineInUprightPicture(int y, int width, int height) const {
    const bool backwards = tag == 2 || tag == 3 || tag == 7 || tag == 8;
    const bool upwards = tag == 3 || tag == 4 || tag == 6 || tag == 7;
    const ptrdiff_t row = upwards ? height - 1 - y : y;
    const ptrdiff_t first = backwards ? width - 1 : 0;
    const ptrdiff_t step = backwards ? -1 : 1;
    if (SwapsWidthAndHeight()) return {first * height + row, step * height};
    return {row * width + first, step};
}

PictureTurn PictureTurn::FromExif(std::span<const uint8_t> bytes) {
    constexpr uint8_t name[] = {'E', 'x', 'i', 'f', 0, 0};
    if (bytes.size() > sizeof(name) && std::memcmp(bytes.data(), name, sizeof(name)) == 0)
        bytes = bytes.subspan(sizeof(name));
    const bool littleEndian = !bytes.empty() && bytes[0] == 'I';
    const auto number = [&](size_t at, size_t size) {
        size_t value = 0;
        for (size_t i = 0; i < size && at + size <= bytes.size(); ++i)
            value |= size_t{bytes[at + i]} << 8 * (littleEndian ? i : size - 1 - i);
        return value;
    };
    constexpr size_t entrySize = 12, orientation = 0x0112;
    const size_t entries = number(4, 4);
    for (size_t i = 0, count = number(entries, 2); i < count; ++i) {
        const size_t entry = entries + 2 + i * entrySize;
        if (number(entry, 2) == orientation) return {static_cast<int>(number(entry + 8, 2))};
    }
    return {};
}

} // namespace ambrel
