#include "engine/display/Bank.h"
#include "engine/display/Bitmap.h"

#include <cmath>
#include <cstring>
#include <span>

namespace ambrel {

namespace {

/// Colour of a line in a frame. It is either a fixed colour or one of the four colours of the FrameStyle,
/// which can be made brighter or darker.
struct Ink {
    constexpr Ink(int shade, float factor = 1) : shade(shade), factor(factor) {}
    constexpr Ink(Colour fixed) : shade(0), factor(1), fixed(fixed) {}

    Colour Of(const FrameStyle& style) const {
        const Colour colours[] = {fixed, style.colour1, style.colour2, style.colour3, style.colour4};
        return factor == 1 ? colours[shade] : colours[shade].Scaled(factor);
    }

    int shade;
    float factor;
    Colour fixed;
};

/// A line of a frame. A negative `x` or `y` is the distance from the right or bottom side. The length of the
/// line is the width or height of the frame plus `length`.
struct Edge {
    enum class Kind { Across, Down, Dot } kind;
    int x;
    int y;
    int length;
    Ink ink;
    /// Only for lines that are interrupted by a caption: the length of the part to the left of the caption is
    /// `gapStart` minus this number. 0 for all other lines.
    int gap = 0;
};

constexpr Edge Across(int x, int y, int length, Ink ink, int gap = 0) {
    return {Edge::Kind::Across, x, y, length, ink, gap};
}
constexpr Edge Down(int x, int y, int length, Ink ink) {
    return {Edge::Kind::Down, x, y, length, ink};
}
constexpr Edge Dot(int x, int y, Ink ink) {
    return {Edge::Kind::Dot, x, y, 0, ink};
}

constexpr Edge Outline[] = {Across(0, 0, -1, 1, 1), Down(0, 0, -1, 1), Down(-1, 0, -1, 1),
                            Across(0, -1, 0, 1)};
constexpr Edge Flat[] = {Across(0, 0, -1, 1, 1), Down(0, 0, -1, 1), Down(-1, 0, -1, 1), Across(0, -1, -1, 1)};
constexpr Edge Embossed[] = {Across(0, 0, -1, 4, 1), Down(0, 0, -1, 4), Down(-1, 0, -1, 2),
                             Across(0, -1, 0, 2)};
constexpr Edge Recessed[] = {Across(0, 0, -1, 2, 1), Down(0, 0, -1, 2), Down(-1, 0, -1, 4),
                             Across(0, -1, 0, 4)};
constexpr Edge Raised3D[] = {
    Across(0, 0, -1, 4, 1), Across(1, 1, -2, 2, 1), Down(0, 0, -1, 4),    Down(1, 1, -2, 2),
    Down(-1, 0, -1, 2),     Down(-2, 1, -2, 4),     Across(0, -1, -2, 2), Across(1, -2, -3, 4),
};
constexpr Edge Sunk3D[] = {
    Across(0, 0, -1, 2, 1), Across(1, 1, -2, 4, 1), Down(0, 0, -1, 2),    Down(1, 1, -2, 4),
    Down(-1, 1, -1, 4),     Down(-2, 1, -2, 2),     Across(1, -1, -2, 4), Across(1, -2, -3, 2),
    Dot(-2, 1, 4),          Dot(1, -2, 4),
};
constexpr Edge Fancy1[] = {
    Across(0, 0, -1, 4, 1),
    Down(0, 0, -1, 4),
    Down(-1, 0, -1, 2),
    Across(0, -1, 0, 2),
    Dot(0, 0, Colour(210, 210, 240)),
    Dot(1, 0, {4, 1.15f}),
    Dot(2, 0, {4, 1.15f}),
    Dot(0, 1, {4, 1.15f}),
    Dot(3, 0, {4, 1.08f}),
    Dot(4, 0, {4, 1.08f}),
    Dot(5, 0, {4, 1.08f}),
    Dot(0, 2, {4, 1.08f}),
    Dot(0, 3, {4, 1.08f}),
    Dot(0, 4, {4, 1.08f}),
    Dot(1, 1, {4, 0.97f}),
    Dot(0, -1, {4, 0.8f}),
    Dot(-1, 0, {4, 0.8f}),
    Dot(-1, -1, {4, 0.4f}),
};
constexpr Edge Fancy2[] = {
    Across(0, 0, -1, 2, 1),
    Down(0, 0, -1, 2),
    Down(-1, 0, -1, 4),
    Across(0, -1, -1, 4),
    Dot(-2, -2, Colour(220, 220, 240)),
};
constexpr Edge Fancy3[] = {
    Across(0, 0, -1, 2, 1), Across(1, 1, -3, 1, 2), Dot(-2, 1, 2),      Down(0, 1, -1, 2),
    Down(1, 2, -4, 1),      Dot(1, -2, 2),          Down(-1, 0, -1, 4), Down(-2, 2, -3, 3),
    Across(2, -2, -3, 3),   Across(1, -1, -1, 4),
};
constexpr Colour Sky(84, 162, 219);
constexpr Colour Azure(64, 151, 214);
constexpr Colour Steel(39, 123, 183);
constexpr Colour Navy(29, 89, 132);
constexpr Colour Night(20, 63, 94);
constexpr Edge Fancy4[] = {
    Across(1, 1, -2, Sky, 1),
    Dot(1, 2, Sky),
    Dot(2, 2, Sky),
    Across(3, 2, -7, Azure, 3),
    Across(3, 3, -7, Navy, 3),
    Across(3, 4, -7, Night, 3),
    Across(1, -4, -2, Sky),
    Across(0, -3, -2, Azure),
    Across(0, -2, -1, Navy),
    Across(0, -1, 0, Night),
    Down(0, 1, -3, Azure),
    Down(1, 3, -6, Sky),
    Down(2, 3, -6, Steel),
    Down(3, 4, -7, Night),
    Down(-4, 1, -4, Sky),
    Down(-3, 1, -4, Sky),
    Down(-2, 1, -3, Steel),
    Down(-1, 1, -2, Night),
};
constexpr Edge Tab1[] = {Across(0, 0, -1, 4), Down(0, 0, -1, 4), Down(-1, 0, -1, 2), Across(0, -1, -1, 4)};
constexpr Edge Tab2[] = {Across(0, 0, -1, 4), Down(0, 0, 0, 4), Down(-1, 0, 0, 2)};

std::span<const Edge> EdgesOf(int type) {
    switch (type & 0xFF) {
    case FRM_FLAT: return Flat;
    case FRM_EMBOSSED: return Embossed;
    case FRM_RECESSED: return Recessed;
    case FRM_3DRAISED: return Raised3D;
    case FRM_3DSUNK: return Sunk3D;
    case FRM_FANCY1: return Fancy1;
    case FRM_FANCY2: return Fancy2;
    case FRM_FANCY3: return Fancy3;
    case FRM_FANCY4: return Fancy4;
    case FRM_TABCTRL1: return Tab1;
    case FRM_TABCTRL2: return Tab2;
    default: return {};
    }
}

void DrawEdges(Bitmap& bitmap, const Rect& frame, std::span<const Edge> edges, const FrameStyle& style,
               int gapStart, int gapEnd) {
    const bool hasGap = gapStart != 0 || gapEnd != 0;
    for (const Edge& edge : edges) {
        const double x = frame.x + edge.x + (edge.x < 0 ? frame.width : 0);
        const double y = frame.y + edge.y + (edge.y < 0 ? frame.height : 0);
        const Colour colour = edge.ink.Of(style);
        switch (edge.kind) {
        case Edge::Kind::Dot: bitmap.FillRect({x, y, 1, 1}, colour); break;
        case Edge::Kind::Down: bitmap.FillSpanY({x, y, 1, frame.height + edge.length}, colour); break;
        case Edge::Kind::Across:
            if (hasGap && edge.gap) {
                // Lengths of the line to the left and to the right of the caption. They are negative if the
                // caption is wider than the frame. The parts are then not drawn.
                const double left = double(gapStart) - edge.gap;
                const double right = frame.width + edge.x + edge.length - gapEnd;
                if (left > 0) bitmap.FillSpanX({x, y, left, 1}, colour);
                if (right > 0) bitmap.FillSpanX({frame.x + gapEnd, y, right, 1}, colour);
            } else {
                bitmap.FillSpanX({x, y, frame.width + edge.length, 1}, colour);
            }
            break;
        }
    }
}

/// Fills an area with a horizontal colour gradient. Draws the first visible row pixel by pixel and copies it
/// down.
void FillGradient(Bitmap& bitmap, const Rect& area, const Colour& first, const Colour& second) {
    Rect seen = area;
    if (!bitmap.ClipRect(seen)) return;
    const double red = (second.Red() - first.Red()) / area.width;
    const double green = (second.Green() - first.Green()) / area.width;
    const double blue = (second.Blue() - first.Blue()) / area.width;
    const int left = static_cast<int>(area.x);
    const int seenLeft = std::max(left, static_cast<int>(seen.x));
    for (int x = seenLeft; x <= area.Right() && x <= seen.Right(); ++x) {
        const int i = x - left;
        bitmap.FillRect(Rect(x, seen.y, 1, 1), Colour(static_cast<int>(first.Red() + red * i),
                                                      static_cast<int>(first.Green() + green * i),
                                                      static_cast<int>(first.Blue() + blue * i)));
    }
    const Rect row(seenLeft, static_cast<int>(seen.y), seen.Right() - seenLeft + 1, 1);
    for (int i = 1; i < static_cast<int>(seen.height); ++i)
        bitmap.Blit(bitmap, row, Rect(row.x, row.y + i, row.width, 1));
}

void FillFrame(Bitmap& bitmap, const Rect& area, const FrameStyle& style) {
    if (style.type & FRM_GRADIENT)
        FillGradient(bitmap, area, style.gradient1, style.gradient2);
    else if (!style.bank)
        bitmap.FillRect(area, style.type & FRM_BACKGROUND ? style.srcKey : style.backColour);
    else if (style.tiled)
        style.bank->TileItem(bitmap, style.bankRow, style.bankColumn, area);
    else
        style.bank->CopyItem(bitmap, style.bankRow, style.bankColumn, area);
}

} // namespace

void Bitmap::DrawFrame(const Rect& area, const FrameStyle& style, int gapStart, int gapEnd) {
    if (NearlyEqual(area.width, 0) || NearlyEqual(area.height, 0)) return;
    if (style.type & FRM_FILLED) FillFrame(*this, area, style);
    Rect frame = area;
    if (style.type & FRM_OUTLINED) {
        DrawEdges(*this, frame, Outline, style, gapStart, gapEnd);
        frame = Rect(area.x + 1, area.y + 1, area.width - 2, area.height - 2);
    }
    DrawEdges(*this, frame, EdgesOf(style.type), style, gapStart, gapEnd);
}

void Bitmap::FillChequered(const Rect& area, int cellWidth, int cellHeight, const Colour& first,
                           const Colour& second) {
    if (cellWidth < 1 || cellHeight < 1) return;
    const int left = static_cast<int>(area.x);
    const int top = static_cast<int>(area.y);
    // The area may be much larger than the bitmap, so draw only its visible part.
    const PixelRect seen = GetClipPixels();
    const auto firstSeen = [](int start, int edge, int cell) {
        return start < edge ? edge - (edge - start) % cell : start;
    };
    const double right = std::min<double>(area.x + area.width, seen.right);
    const double bottom = std::min<double>(area.y + area.height, seen.bottom);
    for (int y = firstSeen(top, seen.top, cellHeight); y < static_cast<int>(bottom); y += cellHeight)
        for (int x = firstSeen(left, seen.left, cellWidth); x < static_cast<int>(right); x += cellWidth) {
            const bool odd = ((x - left) / cellWidth + (y - top) / cellHeight) % 2 != 0;
            FillRect(Rect(x, y, cellWidth, cellHeight), odd ? second : first);
        }
}

void Bitmap::DrawCircle(int centreX, int centreY, int radius, const Colour& colour) {
    const double limit = radius * std::sin(static_cast<double>(0.785398163375f));
    const auto set = [&](double x, double y) {
        FillRect(Rect(static_cast<int>(x), static_cast<int>(y), 1, 1), colour);
    };
    for (int i = 0; i < limit; ++i) {
        const double d = std::sqrt(double(radius) * radius - double(i) * i);
        for (const int side : {i, -i}) {
            set(centreX - d, centreY + side);
            set(centreX + d, centreY + side);
            set(centreX + side, centreY - d);
            set(centreX + side, centreY + d);
        }
    }
}

void Bitmap::FillCircle(int centreX, int centreY, int radius, const Colour& colour) {
    const double limit = radius * std::sin(static_cast<double>(0.785398163375f));
    for (int i = 0; i < limit; ++i) {
        const double d = std::sqrt(double(radius) * radius - double(i) * i);
        FillSpanX(Rect(centreX - d, centreY + i, 2 * d, 1), colour);
        FillSpanX(Rect(centreX - d, centreY - i, 2 * d, 1), colour);
        FillSpanX(Rect(centreX - i, centreY - d, 2 * i, 1), colour);
        FillSpanX(Rect(centreX - i, centreY + d, 2 * i, 1), colour);
    }
}

} // namespace ambrel
