#include "engine/display/PngFilters.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>

namespace ambrel {

namespace {

enum Filter { None, Sub, Up, Average, Paeth };

/// The channels of one pixel side by side, so that the chain from pixel to pixel is worked on for all of
/// them at once.
using Lanes = int16_t __attribute__((vector_size(16)));

template <int Size>
Lanes Load(const uint8_t* at) {
    uint8_t bytes[8] = {};
    std::memcpy(bytes, at, Size);
    return Lanes{bytes[0], bytes[1], bytes[2], bytes[3], bytes[4], bytes[5], bytes[6], bytes[7]};
}

template <int Size>
void Store(uint8_t* at, Lanes lanes) {
    for (int i = 0; i < Size; ++i) at[i] = static_cast<uint8_t>(lanes[i]);
}

Lanes Absolute(Lanes x) {
    const Lanes sign = x >> 15;
    return (x ^ sign) - sign;
}

Lanes Choose(Lanes mask, Lanes yes, Lanes no) {
    return (yes & mask) | (no & ~mask);
}

Lanes PredictPaeth(Lanes left, Lanes above, Lanes corner) {
    const Lanes fromLeft = above - corner;
    const Lanes fromAbove = left - corner;
    const Lanes toLeft = Absolute(fromLeft);
    const Lanes toAbove = Absolute(fromAbove);
    const Lanes toCorner = Absolute(fromLeft + fromAbove);
    const Lanes other = Choose(toAbove <= toCorner, above, corner);
    return Choose((toLeft <= toAbove) & (toLeft <= toCorner), left, other);
}

template <int Size>
void UnfilterChained(int filter, const uint8_t* row, const uint8_t* above, uint8_t* out, size_t size) {
    const Lanes byte = Lanes{} + 0xFF;
    Lanes left = {};
    Lanes corner = {};
    for (size_t i = 0; i + Size <= size; i += Size) {
        const Lanes raw = Load<Size>(row + i);
        const Lanes up = Load<Size>(above + i);
        const Lanes guess = filter == Sub       ? left
                            : filter == Average ? (left + up) >> 1
                                                : PredictPaeth(left, up, corner);
        left = (raw + guess) & byte;
        corner = up;
        Store<Size>(out + i, left);
    }
}

} // namespace

bool UnfilterRow(int filter, const uint8_t* row, const uint8_t* above, uint8_t* out, size_t size,
                 int pixelSize) {
    switch (filter) {
    case None: std::memcpy(out, row, size); return true;
    case Up:
        for (size_t i = 0; i < size; ++i) out[i] = row[i] + above[i];
        return true;
    case Sub:
    case Average:
    case Paeth: break;
    default: return false;
    }
    switch (pixelSize) {
    case 1: UnfilterChained<1>(filter, row, above, out, size); break;
    case 2: UnfilterChained<2>(filter, row, above, out, size); break;
    case 3: UnfilterChained<3>(filter, row, above, out, size); break;
    case 4: UnfilterChained<4>(filter, row, above, out, size); break;
    case 6: UnfilterChained<6>(filter, row, above, out, size); break;
    default: UnfilterChained<8>(filter, row, above, out, size); break;
    }
    return true;
}

} // namespace ambrel
