#include "engine/display/files/PngFilters.h"

#include <cstring>

namespace ambrel {

namespace {

enum Filter { None, Sub, Up, Average, Paeth };

/// The bytes of a single pixel, which are calculated at the same time.
using Bytes = uint8_t __attribute__((vector_size(16)));
using Lanes = int16_t __attribute__((vector_size(16)));

/// Reads a pixel. To be fast, always reads 8 bytes, even if the pixel is smaller. The additional bytes belong
/// to the next pixels, or to the unused bytes after the row (RowSlack).
Bytes Load(const uint8_t* at) {
    using Words = uint64_t __attribute__((vector_size(16)));
    uint64_t word;
    std::memcpy(&word, at, sizeof(word));
    return reinterpret_cast<Bytes>(Words{word, 0});
}

void Store(uint8_t* at, Bytes bytes) {
    std::memcpy(at, &bytes, sizeof(uint64_t));
}

Lanes Widen(Bytes bytes) {
    return reinterpret_cast<Lanes>(
        __builtin_shufflevector(bytes, Bytes{}, 0, 16, 1, 17, 2, 18, 3, 19, 4, 20, 5, 21, 6, 22, 7, 23));
}

void StoreNarrow(uint8_t* at, Lanes lanes) {
    using Half = uint8_t __attribute__((vector_size(8)));
    const Half bytes = __builtin_convertvector(lanes, Half);
    std::memcpy(at, &bytes, sizeof(bytes));
}

/// Predicts a pixel with the Paeth filter of PNG: returns the one of its three neighbours that is nearest to
/// left + above - corner.
Lanes PredictPaeth(Lanes left, Lanes above, Lanes corner) {
    const Lanes turn = (corner * 3 - above) - left;
    const Lanes low = left < above ? left : above;
    const Lanes high = left < above ? above : left;
    const Lanes notLow = high > turn;
    const Lanes notHigh = turn > low;
    return (low & ~notLow) | ((high & ~notHigh) | (corner & notLow & notHigh));
}

template <int Size>
void UnfilterSub(const uint8_t* row, uint8_t* out, size_t size) {
    Bytes left = {};
    for (size_t i = 0; i < size; i += Size) {
        left += Load(row + i);
        Store(out + i, left);
    }
}

template <int Size>
void UnfilterAverage(const uint8_t* row, const uint8_t* above, uint8_t* out, size_t size) {
    Bytes left = {};
    for (size_t i = 0; i < size; i += Size) {
        const Bytes up = Load(above + i);
        left = Load(row + i) + ((left & up) + ((left ^ up) >> 1));
        Store(out + i, left);
    }
}

template <int Size>
void UnfilterPaeth(const uint8_t* row, const uint8_t* above, uint8_t* out, size_t size) {
    Lanes left = {};
    Lanes corner = {};
    for (size_t i = 0; i < size; i += Size) {
        const Lanes up = Widen(Load(above + i));
        left = (Widen(Load(row + i)) + PredictPaeth(left, up, corner)) & 0xFF;
        corner = up;
        StoreNarrow(out + i, left);
    }
}

template <int Size>
void UnfilterChained(int filter, const uint8_t* row, const uint8_t* above, uint8_t* out, size_t size) {
    if (filter == Sub)
        UnfilterSub<Size>(row, out, size);
    else if (filter == Average)
        UnfilterAverage<Size>(row, above, out, size);
    else
        UnfilterPaeth<Size>(row, above, out, size);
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
