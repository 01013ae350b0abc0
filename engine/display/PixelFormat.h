#pragma once

#include "engine/host/Geometry.h"

#include <cstdint>

namespace ambrel {

/// How a pixel's bits hold its colour. 24- and 32-bit pixels are named by their value: the usual masks put
/// the bytes blue, green, red in memory.
struct PixelFormat {
    int bitsPerPixel = 0;
    int bytesPerPixel = 0;
    uint32_t redMask = 0;
    uint32_t greenMask = 0;
    uint32_t blueMask = 0;
    uint32_t alphaMask = 0;
    int redShift = 0;
    int greenShift = 0;
    int blueShift = 0;
    int alphaShift = 0;
    int redBits = 0;
    int greenBits = 0;
    int blueBits = 0;
    int alphaBits = 0;

    PixelFormat() = default;
    PixelFormat(int bits, uint32_t red, uint32_t green, uint32_t blue, uint32_t alpha = 0);

    /// The standard layout of a depth: grey for 8, 5-6-5 for 16, blue first for 24 and 32.
    static const PixelFormat& OfDepth(int bits);

    /// 1 for 5-6-5, 2 for 5-5-5, 3 for eight bits a channel, 4 for the same with alpha, else 0.
    int GetFormatCode() const;
    /// Whether pixels can be copied as they are; alpha plays no part.
    bool SameLayout(const PixelFormat& other) const;
    bool BlueFirst() const { return redMask > blueMask; }

    /// Channels are cut, not rounded, and alpha is dropped.
    uint32_t ColourToPixel(const Colour& colour) const;
    /// An opaque colour; the low bits of widened 16-bit channels are 0.
    Colour PixelToColour(uint32_t pixel) const;

    friend bool operator==(const PixelFormat&, const PixelFormat&) = default;
};

/// Position and number of a mask's bits.
int CalcShiftAndBits(uint32_t mask, int& bits);

} // namespace ambrel
