#pragma once

#include <cstdint>

namespace ambrel {

/// Colour changes that the author has chosen for a picture: grey scale and a transparent colour. Pixels have
/// the form 0xCCRRGGBB, where CC is the opacity.
struct PixelFilter {
    bool greyScale = false;
    /// Tolerance for the transparent colour `key`. A pixel is transparent if each of its colour channels
    /// differs from `key` by less than this number. 1 means exactly this colour, 0 no transparent colour.
    /// With `greyScale`, a pixel is also transparent if its grey level matches.
    int keyReach = 0;
    uint32_t key = 0; ///< transparent colour as 0x00RRGGBB

    bool HasNoEffect() const { return !greyScale && keyReach == 0; }
    void Apply(uint32_t* row, int count) const;

    friend bool operator==(const PixelFilter&, const PixelFilter&) = default;
};

} // namespace ambrel
