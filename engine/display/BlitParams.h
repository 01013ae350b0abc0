#pragma once

#include "engine/host/Geometry.h"

#include <cstdint>

namespace ambrel {

class Bitmap;

/// Flags for Bitmap::Blit and Bitmap::FillRect.
enum BlitMode : uint32_t {
    BLIT_COPY = 0,
    BLIT_SRCKEY = 0x01, ///< source pixels of the colour srcKey are transparent
    BLIT_ALPHA = 0x02,  ///< draw the source, or its shadow, with a constant opacity
    BLIT_SHADOW = 0x40, ///< draw the shadow of the source instead of the source itself
    /// Draw a transition: the source is only visible where `alphaMap` is brighter than `fadePosition`, from 0
    /// (black) to 1 (white).
    BLIT_ALPHAMAP = 0x80,
    BLIT_BACKDROP = 0x100, ///< with BLIT_ALPHAMAP: soft transition that blends the source with a backdrop
};

/// Parameters of the drawing modes in BlitMode.
struct BlitParams {
    int alpha = 255;
    Colour srcKey{};
    int shadowAlpha = 0;
    Colour shadowColour{};
    /// Grey picture that controls a transition between two pictures. It has 8 bits per pixel and is at least
    /// as large as the area drawn.
    const Bitmap* alphaMap = nullptr;
    const Bitmap* backdrop = nullptr;
    /// Progress of a transition between two pictures: 0 at its start, 1 at its end.
    double fadePosition = 0;
    double backdropOffsetX = 0;
    double backdropOffsetY = 0;
};

} // namespace ambrel
