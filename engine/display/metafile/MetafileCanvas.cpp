#include "engine/display/metafile/MetafileCanvas.h"

#include "engine/display/metafile/DibReader.h"
#include "engine/display/text/TextLayout.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <numbers>

namespace ambrel {

namespace {

/// Codes for drawing a picture with transparent parts. Such a picture is drawn in two steps: first a mask
/// clears the background, then the colours are combined with it.
enum Operation : uint32_t { SourceAnd = 0x008800C6, SourcePaint = 0x00EE0086, SourceInvert = 0x00660046 };

/// True if a hatch pattern has a line at this pixel. The lines are eight pixels apart.
bool IsHatched(int hatch, int x, int y) {
    switch (hatch) {
    case MetafileBrush::Across: return y % 8 == 0;
    case MetafileBrush::Down: return x % 8 == 0;
    case MetafileBrush::Falling: return (x - y) % 8 == 0;
    case MetafileBrush::Rising: return (x + y) % 8 == 0;
    case MetafileBrush::Cross: return x % 8 == 0 || y % 8 == 0;
    case MetafileBrush::DiagonalCross: return (x - y) % 8 == 0 || (x + y) % 8 == 0;
    default: return true;
    }
}

WString Markup(const WString& text, const MetafileFont& font, int points, const Colour& colour) {
    char code[16];
    std::snprintf(code, sizeof(code), "|C%02X%02X%02X", colour.Red(), colour.Green(), colour.Blue());
    WString markup(code);
    if (font.bold)
        // Use a bold font instead of thickening the letters.
        markup << "|FX'" << font.face << "'" << points << ":7:4:";
    if (font.italic) markup << "|I";
    if (font.underline) markup << "|U";
    if (font.strike) markup << "|K";
    WString escaped = text;
    escaped.ReplaceAll(u"|", u"||");
    return markup += escaped;
}

} // namespace

MetafileCanvas::MetafileCanvas(Bitmap& bitmap, const Rect& area, const Rect& device)
    : bitmap_(bitmap), area_(area), device_(device) {
    state.clip = bitmap.GetClipPixels().Intersected({static_cast<int>(area.x), static_cast<int>(area.y),
                                                     static_cast<int>(area.x + area.width),
                                                     static_cast<int>(area.y + area.height)});
}

void MetafileCanvas::Restore(int level) {
    const auto count = static_cast<int>(saved_.size());
    const int index = level < 0 ? count + level : level - 1;
    if (index < 0 || index >= count) return;
    state = saved_[index];
    saved_.resize(index);
}

void MetafileCanvas::Create(MetafileObject object) {
    const auto free = std::find_if(objects_.begin(), objects_.end(), [](const MetafileObject& o) {
        return std::holds_alternative<std::monostate>(o);
    });
    if (free == objects_.end())
        objects_.push_back(std::move(object));
    else
        *free = std::move(object);
}

void MetafileCanvas::StoreObjectAt(size_t index, MetafileObject object) {
    if (index >= 65536) return;
    if (index >= objects_.size()) objects_.resize(index + 1);
    objects_[index] = std::move(object);
}

void MetafileCanvas::Select(size_t index) {
    if (index < objects_.size()) Select(objects_[index]);
}

void MetafileCanvas::Select(const MetafileObject& object) {
    if (const auto* pen = std::get_if<MetafilePen>(&object)) state.pen = *pen;
    if (const auto* brush = std::get_if<MetafileBrush>(&object)) state.brush = *brush;
    if (const auto* font = std::get_if<MetafileFont>(&object)) state.font = *font;
}

void MetafileCanvas::Delete(size_t index) {
    if (index < objects_.size()) objects_[index] = {};
}

ShapePoint MetafileCanvas::LogicalToPixels(ShapePoint p) const {
    const State& s = state;
    const double x = s.xx * p.x + s.xy * p.y + s.dx;
    const double y = s.yx * p.x + s.yy * p.y + s.dy;
    const double deviceX =
        (x - s.windowOrigin.x) * s.viewportExtent.x / s.windowExtent.x + s.viewportOrigin.x;
    const double deviceY =
        (y - s.windowOrigin.y) * s.viewportExtent.y / s.windowExtent.y + s.viewportOrigin.y;
    // Limit the numbers, because they are converted to integers later, which would overflow.
    const auto limited = [](double value) { return std::isfinite(value) ? std::clamp(value, -1e6, 1e6) : 0; };
    return {limited(area_.x + (deviceX - device_.x) * area_.width / device_.width),
            limited(area_.y + (deviceY - device_.y) * area_.height / device_.height)};
}

Shape MetafileCanvas::LogicalToPixels(const Shape& shape) const {
    Shape pixels = shape;
    for (Figure& figure : pixels)
        for (ShapePoint& point : figure.points) point = LogicalToPixels(point);
    return pixels;
}

Rect MetafileCanvas::LogicalAreaToPixels(const Rect& logical) const {
    const ShapePoint a = LogicalToPixels({logical.x, logical.y});
    const ShapePoint b = LogicalToPixels({logical.x + logical.width, logical.y + logical.height});
    return {std::floor(std::min(a.x, b.x)), std::floor(std::min(a.y, b.y)), std::ceil(std::fabs(b.x - a.x)),
            std::ceil(std::fabs(b.y - a.y))};
}

/// Returns the number of pixels per logical unit, horizontally and vertically.
ShapePoint MetafileCanvas::PixelsPerLogicalUnit() const {
    const ShapePoint a = LogicalToPixels({0, 0});
    const ShapePoint b = LogicalToPixels({100, 0});
    const ShapePoint c = LogicalToPixels({0, 100});
    return {std::hypot(b.x - a.x, b.y - a.y) / 100, std::hypot(c.x - a.x, c.y - a.y) / 100};
}

void MetafileCanvas::FillSpans(const Shape& pixels, bool winding, const Colour& colour, int hatch) {
    const uint32_t value = bitmap_.ColourToPixel(colour);
    ForEachSpan(pixels, winding, state.clip, [&](int y, int first, int end) {
        for (int x = first; x < end; ++x)
            if (IsHatched(hatch, x, y)) bitmap_.SetPixel(x, y, value);
    });
}

void MetafileCanvas::Draw(const Shape& shape) {
    Shape closed = shape;
    std::erase_if(closed, [](const Figure& figure) { return !figure.closed; });
    FillShape(closed);
    Outline(shape);
}

void MetafileCanvas::FillShape(const Shape& shape) {
    if (state.brush.visible)
        FillSpans(LogicalToPixels(shape), state.winding, state.brush.colour, state.brush.hatch);
}

void MetafileCanvas::Outline(const Shape& shape) {
    if (!state.pen.visible) return;
    const Shape pixels = LogicalToPixels(shape);
    const double width = state.pen.width * Scale();
    if (width > 1.5) {
        FillSpans(ThickLineOutline(pixels, width), true, state.pen.colour, MetafileBrush::Plain);
        return;
    }
    ClipGuard clip(bitmap_, Rect(state.clip.left, state.clip.top, state.clip.Width(), state.clip.Height()));
    for (const Figure& figure : pixels) {
        const size_t count = figure.points.size();
        for (size_t i = 0; i + !figure.closed < count; ++i) {
            const ShapePoint a = figure.points[i];
            const ShapePoint b = figure.points[(i + 1) % count];
            bitmap_.DrawLine(a.x, a.y, b.x, b.y, state.pen.colour);
        }
    }
}

void MetafileCanvas::FillRect(const Rect& area, const Colour& colour) {
    ClipGuard clip(bitmap_, Rect(state.clip.left, state.clip.top, state.clip.Width(), state.clip.Height()));
    bitmap_.FillRect(LogicalAreaToPixels(area), colour);
}

void MetafileCanvas::LimitDrawingToArea(const Rect& area) {
    const Rect pixels = LogicalAreaToPixels(area);
    state.clip =
        state.clip.Intersected({static_cast<int>(pixels.x), static_cast<int>(pixels.y),
                                static_cast<int>(pixels.Right()) + 1, static_cast<int>(pixels.Bottom()) + 1});
}

void MetafileCanvas::DrawText(ShapePoint at, const WString& text) {
    constexpr uint32_t MovesPosition = 1;
    constexpr uint32_t Right = 2;
    constexpr uint32_t Centre = 6;
    constexpr uint32_t Bottom = 8;
    constexpr uint32_t Baseline = 24;
    if (text.IsEmpty()) return;
    if (state.textAlign & MovesPosition) at = state.position;
    const MetafileFont& font = state.font;
    // Horizontal and vertical scale of the drawing. If they differ, the text is drawn for the smaller one and
    // then stretched.
    const ShapePoint scales = PixelsPerLogicalUnit();
    const double scale = std::min(scales.x, scales.y);
    if (!(scale > 0)) return;
    const ShapePoint stretch{scales.x / scale, scales.y / scale};
    const double pixels = std::fabs(font.height) * scale * (font.height > 0 ? 0.85 : 1);
    const int points = std::clamp(static_cast<int>(pixels * 72 / 96 + 0.5), 1, 500);
    const WString markup = Markup(text, font, points, state.textColour);
    int width = 0;
    int height = 0;
    MeasureFormattedText(markup, width, height, font.face, points);

    const ShapePoint start = LogicalToPixels(at);
    const uint32_t sideways = state.textAlign & Centre;
    const uint32_t upwards = state.textAlign & Baseline;
    // Distance from the given point to the upper left corner of the text. It depends on the alignment of the
    // text.
    const double left = sideways == Centre ? -width / 2.0 : sideways == Right ? -width : 0;
    const double top = upwards == Baseline ? -height * 0.8 : upwards == Bottom ? -height : 0;
    if (font.angle != 0 || stretch.x > 1.01 || stretch.y > 1.01) {
        DrawTransformedText(start, Rect(left, top, width, height), stretch, markup, points);
    } else {
        const double x = start.x + left;
        const double y = start.y + top;
        ClipGuard clip(bitmap_,
                       Rect(state.clip.left, state.clip.top, state.clip.Width(), state.clip.Height()));
        if (state.opaqueText) bitmap_.FillRect(Rect(x, y, width, height), state.backColour);
        bitmap_.Text(static_cast<int>(x), static_cast<int>(y), markup, font.face, points);
    }
    if (state.textAlign & MovesPosition) state.position.x += width / scale;
}

/// Draws a text that is rotated or stretched: draws it horizontally first, then copies it pixel by pixel.
/// `at` is the centre of the rotation. `box` is the area of the text relative to `at`.
void MetafileCanvas::DrawTransformedText(ShapePoint at, const Rect& box, ShapePoint stretch,
                                         const WString& markup, int points) {
    const int width = static_cast<int>(box.width), height = static_cast<int>(box.height);
    Bitmap text;
    if (width < 1 || height < 1 || !text.Create({.width = width, .height = height})) return;
    text.DrawWithTransparency([&] {
        if (state.opaqueText) text.FillRect(Rect(0, 0, width, height), state.backColour);
        text.Text(0, 0, markup, state.font.face, points);
    });
    const BitmapLock lock(text);
    const auto coverage = [&](int x, int y) {
        if (x < 0 || y < 0 || x >= width || y >= height) return 0;
        return text.HasPixelOpacity() ? int(text.GetPixelOpacityRow(y)[x]) : 255;
    };
    const double angle = state.font.angle / 1800 * std::numbers::pi;
    const double across = std::cos(angle), down = std::sin(angle);
    const double reach = std::hypot(box.width, box.height) * std::max(stretch.x, stretch.y);
    const PixelRect area =
        state.clip.Intersected({static_cast<int>(at.x - reach), static_cast<int>(at.y - reach),
                                static_cast<int>(at.x + reach) + 1, static_cast<int>(at.y + reach) + 1});
    for (int y = area.top; y < area.bottom; ++y)
        for (int x = area.left; x < area.right; ++x) {
            // Position in the horizontal text that belongs to this pixel. It usually lies between four pixels
            // of the text, so their values are mixed.
            const double dx = (x + 0.5 - at.x) / stretch.x, dy = (y + 0.5 - at.y) / stretch.y;
            const double u = dx * across - dy * down - box.x - 0.5;
            const double v = dx * down + dy * across - box.y - 0.5;
            const int left = static_cast<int>(std::floor(u)), top = static_cast<int>(std::floor(v));
            const double partX = u - left, partY = v - top;
            const double covered =
                ((coverage(left, top) * (1 - partX) + coverage(left + 1, top) * partX) * (1 - partY) +
                 (coverage(left, top + 1) * (1 - partX) + coverage(left + 1, top + 1) * partX) * partY) /
                255;
            if (covered <= 0) continue;
            const Colour ink = state.opaqueText
                                   ? text.GetPixelColour(static_cast<int>(u + 0.5), static_cast<int>(v + 0.5))
                                   : state.textColour;
            const Colour below = bitmap_.GetPixelColour(x, y);
            const auto mixed = [&](int a, int b) { return static_cast<int>(b + (a - b) * covered + 0.5); };
            bitmap_.SetPixelColour(x, y,
                                   Colour(mixed(ink.Red(), below.Red()), mixed(ink.Green(), below.Green()),
                                          mixed(ink.Blue(), below.Blue())));
        }
}

void MetafileCanvas::DrawPicture(const Rect& dest, const Rect& source, std::span<const uint8_t> header,
                                 std::span<const uint8_t> pixels, uint32_t operation) {
    Bitmap picture;
    if (!ReadDib(header, pixels, picture)) return;
    const Rect area = LogicalAreaToPixels(dest);
    if (area.width < 1 || area.height < 1 || area.width > Surface::MaxSize || area.height > Surface::MaxSize)
        return;
    ClipGuard clip(bitmap_, Rect(state.clip.left, state.clip.top, state.clip.Width(), state.clip.Height()));
    if (operation != SourceAnd && operation != SourcePaint && operation != SourceInvert) {
        bitmap_.CopyConverted(picture, source, area, true);
        return;
    }
    const Rect from =
        source.width > 0 && source.height > 0 ? source : Rect(0, 0, picture.GetWidth(), picture.GetHeight());
    const PixelRect seen = bitmap_.GetClipPixels().Intersected(
        {static_cast<int>(area.x), static_cast<int>(area.y), static_cast<int>(area.Right()) + 1,
         static_cast<int>(area.Bottom()) + 1});
    BitmapLock lock(picture);
    for (int y = seen.top; y < seen.bottom; ++y)
        for (int x = seen.left; x < seen.right; ++x) {
            const uint32_t pixel =
                picture.GetPixel(static_cast<int>(from.x + (x - area.x) * from.width / area.width),
                                 static_cast<int>(from.y + (y - area.y) * from.height / area.height));
            const uint32_t old = bitmap_.GetPixelColour(x, y).argb;
            bitmap_.SetPixelColour(x, y,
                                   Colour::FromArgb(operation == SourceAnd     ? pixel & old
                                                    : operation == SourcePaint ? pixel | old
                                                                               : pixel ^ old));
        }
}

} // namespace ambrel
