#pragma once

#include "engine/host/Geometry.h"

namespace ambrel {

class Bitmap;
class FX;

/// A scale of seconds along a strip, with a groove in its middle.
struct TimeRuler {
    /// Free at either end of the strip.
    static constexpr int Margin = 8;

    double width = 0; ///< of the strip
    double height = 0;
    double seconds = 0; ///< what the strip shows at a zoom of 1
    double zoom = 1;
    double scroll = 0; ///< of time zero, in widths of the scale

    double Usable() const { return width - 2 * Margin; }
    double PixelsPerSecond() const;
    /// Where time zero lies.
    double Origin() const { return Margin + Usable() * scroll; }

    /// In the look's frame colours, on its transparent colour.
    void Draw(Bitmap& bitmap, const FX& look) const;
    /// A mark of two columns above and below the groove.
    void DrawMark(Bitmap& bitmap, double x, const Colour& first, const Colour& second, int length = 0) const;
};

} // namespace ambrel
