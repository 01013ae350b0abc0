#include "engine/display/PixelFilter.h"

#include <cstdlib>

namespace ambrel {

void PixelFilter::Apply(uint32_t* row, int count) const {
    const auto part = [](uint32_t pixel, int shift) { return static_cast<int>(pixel >> shift & 0xFF); };
    const auto grey = [&](uint32_t pixel) { return (part(pixel, 16) + part(pixel, 8) + part(pixel, 0)) / 3; };
    const int red = part(key, 16), green = part(key, 8), blue = part(key, 0);
    // This calculation has no branches, so that the compiler can use vector instructions.
    const auto isFar = [this](int a, int b) { return static_cast<uint32_t>(std::abs(a - b) >= keyReach); };
    const auto isFarFromKey = [&](int r, int g, int b) {
        return isFar(r, red) | isFar(g, green) | isFar(b, blue);
    };
    if (keyReach > 0)
        for (int i = 0; i < count; ++i)
            row[i] &= 0 - (isFarFromKey(part(row[i], 16), part(row[i], 8), part(row[i], 0)) &
                           (isFarFromKey(grey(row[i]), grey(row[i]), grey(row[i])) | !greyScale));
    if (greyScale)
        for (int i = 0; i < count; ++i)
            row[i] = (row[i] & 0xFF000000) | static_cast<uint32_t>(grey(row[i])) * 0x010101;
}

} // namespace ambrel
