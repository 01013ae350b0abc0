#pragma once

#include <cstdint>

namespace ambrel {

/// Color changes that the author has chosen for a picture: gray scale and a transparent color. Pixels have
/// the form 0xCCRRGGBB, where CC is the opacity.
struct PixelFilter {
    bool greyScale = false;
    /// Tolerance for the transparent color `key`. A pixel becomes transparent if each color channel (or its
    /// gray level) differs from `key` by less than this number. 1 means exactly this color, 0 means no
    /// transparent color.
    int keyReach = 0;
    uint32_t key = 0; ///< transparent color as 0x00RRGGBB

    bool HasNoEffect() const { return !greyScale && keyReach == 0; }
    void Apply(uint32_t* row, int count) const;

    friend bool operator==(const PixelFilter&, const PixelFilter&) = default;
};

} // namespace ambrel
