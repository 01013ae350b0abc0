#pragma once

#include "engine/host/Geometry.h"

namespace ambrel {

class Bitmap;
class FX;

/// Draws a time ruler with marks for seconds and a groove in the middle.
struct TimeRuler {
    /// Empty space in pixels at the left and right end of the ruler.
    static constexpr int Margin = 8;

    /// Size of the ruler in pixels.
    double width = 0;
    double height = 0;
    /// Number of seconds that are visible without zoom.
    double seconds = 0;
    double zoom = 1;
    /// Horizontal position of time 0, as a fraction of the ruler's width. Changes when the ruler is scrolled.
    double scroll = 0;

    double RulerWidthWithoutMargins() const { return width - 2 * Margin; }
    double PixelsPerSecond() const;
    /// Returns the horizontal position of time 0 in pixels.
    double TimeZeroX() const { return Margin + RulerWidthWithoutMargins() * scroll; }

    /// Draws the ruler. `look` contains the colours.
    void Draw(Bitmap& bitmap, const FX& look) const;
    /// Draws a vertical mark at x, above and below the groove of the ruler. The mark is two pixels wide.
    void DrawMark(Bitmap& bitmap, double x, const Colour& first, const Colour& second, int length = 0) const;
};

} // namespace ambrel
