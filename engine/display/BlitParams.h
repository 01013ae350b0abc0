#pragma once

#include "engine/host/Geometry.h"

#include <cstdint>

namespace ambrel {

class Bitmap;

/// Bits of the mode word of Bitmap::Blit and Bitmap::FillRect.
enum BlitMode : uint32_t {
    BLIT_COPY = 0,
    BLIT_SRCKEY = 0x01,    ///< source pixels of the colour srcKey are transparent
    BLIT_ALPHA = 0x02,     ///< constant opacity; with BLIT_SHADOW, that of the shadow
    BLIT_SHADOW = 0x40,    ///< draw the shadow of the source instead of the source
    BLIT_ALPHAMAP = 0x80,  ///< show the source where the alpha map passes the fade position
    BLIT_BACKDROP = 0x100, ///< with BLIT_ALPHAMAP: blend softly from the source to the backdrop
};

/// What the modes read. The GUI's look record fills it.
struct BlitParams {
    int alpha = 255;
    Colour srcKey{};
    int shadowAlpha = 0;
    Colour shadowColour{};
    /// 8 bits a pixel, at least as large as the area it works on.
    const Bitmap* alphaMap = nullptr;
    const Bitmap* backdrop = nullptr;
    /// 0 at the start of a transition, 1 at its end.
    double fadePosition = 0;
    double backdropOffsetX = 0;
    double backdropOffsetY = 0;
};

} // namespace ambrel
