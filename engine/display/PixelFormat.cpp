#include "engine/display/PixelFormat.h"

#include <bit>

namespace ambrel {

int CalcShiftAndBits(uint32_t mask, int& bits) {
    const int shift = mask ? std::countr_zero(mask) : 0;
    bits = std::countr_one(mask >> shift);
    return shift;
}

PixelFormat::PixelFormat(int bits, uint32_t red, uint32_t green, uint32_t blue, uint32_t alpha)
    : bitsPerPixel(bits), bytesPerPixel(bits / 8), redMask(red), greenMask(green), blueMask(blue),
      alphaMask(alpha) {
    redShift = CalcShiftAndBits(redMask, redBits);
    greenShift = CalcShiftAndBits(greenMask, greenBits);
    blueShift = CalcShiftAndBits(blueMask, blueBits);
    alphaShift = CalcShiftAndBits(alphaMask, alphaBits);
}

const PixelFormat& PixelFormat::StandardFormatForBits(int bits) {
    static const PixelFormat grey(8, 0, 0, 0);
    static const PixelFormat rgb565(16, 0xF800, 0x07E0, 0x001F);
    static const PixelFormat rgb24(24, 0xFF0000, 0x00FF00, 0x0000FF);
    static const PixelFormat rgb32(32, 0xFF0000, 0x00FF00, 0x0000FF, 0xFF000000);
    return bits == 8 ? grey : bits == 16 ? rgb565 : bits == 24 ? rgb24 : rgb32;
}

int PixelFormat::GetFormatCode() const {
    if (bitsPerPixel == 16 && blueMask == 0x001F) {
        if (redMask == 0xF800 && greenMask == 0x07E0) return 1;
        if (redMask == 0x7C00 && greenMask == 0x03E0) return 2;
    }
    if (redMask == 0xFF0000 && greenMask == 0x00FF00 && blueMask == 0x0000FF) return alphaMask ? 4 : 3;
    return 0;
}

bool PixelFormat::HasSameLayout(const PixelFormat& other) const {
    return bitsPerPixel == other.bitsPerPixel && redMask == other.redMask && greenMask == other.greenMask &&
           blueMask == other.blueMask;
}

namespace {

/// Moves an 8-bit colour value to the left or right, so that its highest bit is just below bit number `top`.
uint32_t ToTop(uint32_t channel, int top) {
    return top >= 8 ? channel << (top - 8) : channel >> (8 - top);
}

} // namespace

uint32_t PixelFormat::ColourToPixel(const Colour& colour) const {
    const uint32_t red = colour.Red();
    const uint32_t green = colour.Green();
    const uint32_t blue = colour.Blue();
    if (bitsPerPixel == 8) return (red + green + blue) / 3;
    if (bitsPerPixel == 16)
        return (ToTop(green, greenBits + greenShift) & greenMask) |
               (ToTop(red, redBits + redShift) & redMask) | (ToTop(blue, blueBits + blueShift) & blueMask);
    return green << greenShift | red << redShift | blue << blueShift;
}

Colour PixelFormat::PixelToColour(uint32_t pixel) const {
    if (bitsPerPixel == 8) return Colour(pixel, pixel, pixel);
    if (bitsPerPixel == 16)
        return Colour(((pixel & redMask) >> redShift) << (8 - redBits),
                      ((pixel & greenMask) >> greenShift) << (8 - greenBits),
                      ((pixel & blueMask) >> blueShift) << (8 - blueBits));
    return Colour(pixel >> redShift, pixel >> greenShift, pixel >> blueShift);
}

} // namespace ambrel
