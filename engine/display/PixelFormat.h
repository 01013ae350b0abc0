#pragma once

#include "engine/host/Geometry.h"

#include <cstdint>

namespace ambrel {

/// Tells which bits of a pixel contain red, green and blue. With the usual masks for 24 and 32 bits, the
/// bytes in memory have the order blue, green, red.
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

    /// Returns the standard format for this number of bits per pixel. 8 bits are grey. 16 bits consist of 5
    /// bits for red, 6 for green and 5 for blue. With 24 and 32 bits, the first byte is blue.
    static const PixelFormat& StandardFormatForBits(int bits);

    /// Returns a code for the number of bits for red, green and blue: 1 for 5-6-5, 2 for 5-5-5, 3 for 8-8-8,
    /// 4 for 8-8-8 with alpha, 0 for others.
    int GetFormatCode() const;
    /// True if pixels can be copied between the two formats without conversion. Ignores the alpha channel.
    bool HasSameLayout(const PixelFormat& other) const;
    bool IsBlueFirst() const { return redMask > blueMask; }

    /// Converts a colour to a pixel value. If a channel has fewer than 8 bits, the lowest bits of the colour
    /// are cut off. The alpha value is not stored.
    uint32_t ColourToPixel(const Colour& colour) const;
    /// Converts a pixel value to an opaque colour. If a channel has fewer than 8 bits, the missing low bits
    /// are 0.
    Colour PixelToColour(uint32_t pixel) const;

    friend bool operator==(const PixelFormat&, const PixelFormat&) = default;
};

/// Returns the position of the lowest bit that is set in `mask`. Sets `bits` to the number of bits.
int CalcShiftAndBits(uint32_t mask, int& bits);

} // namespace ambrel
