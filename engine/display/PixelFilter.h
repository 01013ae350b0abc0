#pragma once

#include <cstdint>

namespace ambrel {

/// What an author changes of a picture's colours, for rows of 0xCCRRGGBB pixels: CC is how much each covers.
struct PixelFilter {
    bool greyScale = false;
    /// A pixel is open where all its channels, or its grey, are nearer than this to the key's. 1 is the key
    /// itself, 0 opens nothing.
    int keyReach = 0;
    uint32_t key = 0; ///< 0x00RRGGBB

    bool IsNone() const { return !greyScale && keyReach == 0; }
    void Apply(uint32_t* row, int count) const;

    friend bool operator==(const PixelFilter&, const PixelFilter&) = default;
};

} // namespace ambrel
