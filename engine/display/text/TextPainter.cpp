#include "engine/display/text/TextPainter.h"

#include "engine/display/Bitmap.h"
#include "engine/display/text/LineWalk.h"
#include "engine/display/text/TextMarkup.h"

#include <optional>

namespace ambrel {

namespace {

/// Mixes two colours. `coverage` is the weight of `source`, from 0 to 64. Calculates several colour channels
/// at once, so each channel needs eight unused bits above it.
inline uint32_t MixTwoPixels(uint32_t dest, uint32_t source, uint32_t coverage) {
    return (dest * (64 - coverage) + source * coverage) >> 6;
}

struct Pixel32 {
    static constexpr int Size = 4;
    static uint32_t Value(const PixelFormat&, const Colour& colour) { return colour.argb; }
    static void Fill(uint8_t* at, int count, uint32_t value) {
        std::fill_n(reinterpret_cast<uint32_t*>(at), count, value);
    }
    static void Blend(const PixelFormat&, uint8_t* at, const Colour& colour, int coverage) {
        constexpr uint32_t RedBlue = 0xFF00FF, Green = 0xFF00;
        uint32_t& pixel = *reinterpret_cast<uint32_t*>(at);
        pixel = (pixel & 0xFF000000) |
                (MixTwoPixels(pixel & RedBlue, colour.argb & RedBlue, coverage) & RedBlue) |
                (MixTwoPixels(pixel & Green, colour.argb & Green, coverage) & Green);
    }
};

struct Pixel24 {
    static constexpr int Size = 3;
    static uint32_t Value(const PixelFormat& format, const Colour& colour) {
        return format.IsBlueFirst() ? colour.argb : colour.Red() | colour.Green() << 8 | colour.Blue() << 16;
    }
    static void Fill(uint8_t* at, int count, uint32_t value) {
        for (; count > 0; count--, at += Size) {
            at[0] = uint8_t(value);
            at[1] = uint8_t(value >> 8);
            at[2] = uint8_t(value >> 16);
        }
    }
    static void Blend(const PixelFormat& format, uint8_t* at, const Colour& colour, int coverage) {
        const uint32_t value = Value(format, colour);
        for (int i = 0; i < Size; i++) at[i] = uint8_t(MixTwoPixels(at[i], value >> 8 * i & 0xFF, coverage));
    }
};

struct Pixel16 {
    static constexpr int Size = 2;
    static uint32_t Value(const PixelFormat& format, const Colour& colour) {
        return format.ColourToPixel(colour);
    }
    static void Fill(uint8_t* at, int count, uint32_t value) {
        std::fill_n(reinterpret_cast<uint16_t*>(at), count, uint16_t(value));
    }
    static void Blend(const PixelFormat& format, uint8_t* at, const Colour& colour, int coverage) {
        auto& pixel = *reinterpret_cast<uint16_t*>(at);
        const Colour dest = format.PixelToColour(pixel);
        pixel = uint16_t(format.ColourToPixel(Colour(MixTwoPixels(dest.Red(), colour.Red(), coverage),
                                                     MixTwoPixels(dest.Green(), colour.Green(), coverage),
                                                     MixTwoPixels(dest.Blue(), colour.Blue(), coverage))));
    }
};

/// A picture that fills letters. It is stretched or repeated over the whole text, not over each letter.
class Texture {
public:
    Texture(Bitmap& picture, const TextStyle& style, const PixelRect& area)
        : picture_(picture), lock_(picture), repeatX_(style.textureX), repeatY_(style.textureY), area_(area) {
    }

    explicit operator bool() const { return bool(lock_); }

    Colour At(int x, int y) const {
        return picture_.GetPixelColour(Place(x - area_.left, area_.Width(), picture_.GetWidth(), repeatX_),
                                       Place(y - area_.top, area_.Height(), picture_.GetHeight(), repeatY_));
    }

private:
    static int Place(int at, int extent, int size, bool repeat) {
        return repeat ? (at % size + size) % size : std::clamp(at * size / extent, 0, size - 1);
    }

    Bitmap& picture_;
    BitmapLock lock_;
    bool repeatX_, repeatY_;
    PixelRect area_;
};

struct Ink {
    Colour colour;
    const Texture* texture = nullptr;

    Colour At(int x, int y) const { return texture ? texture->At(x, y) : colour; }
};

template <typename Pixel>
class Painter {
public:
    Painter(Bitmap& bitmap, const TextPaint& paint)
        : bitmap_(bitmap), format_(bitmap.GetPixelFormat()), clip_(bitmap.GetClipPixels()), paint_(paint) {}

    void Draw(int x, int y, const TextDocument& document, const TextLayout& layout) {
        // Draw the shadows of all letters first. Otherwise, a shadow could cover the previous letter.
        if (HasShadows(document))
            EachGlyph(x, y, document, layout, [this](const auto&... glyph) { DrawShadow(glyph...); });
        EachGlyph(x, y, document, layout, [this](const auto&... glyph) { DrawGlyph(glyph...); });
    }

private:
    struct Place {
        const TextLine& line;
        const LineLayout& layout;
        int lineY;
        int y; ///< Top of the character, including the empty space above it.
    };

    static bool HasShadows(const TextDocument& document) {
        const TextStyle* last = nullptr;
        for (const TextLine& line : document.lines)
            for (const TextGlyph& glyph : line.glyphs)
                if (glyph.style.get() != last && (last = glyph.style.get())->shadow) return true;
        return false;
    }

    template <typename Visit>
    void EachGlyph(int x, int y, const TextDocument& document, const TextLayout& layout, Visit visit) {
        for (const LineLayout& placed : layout.Lines()) {
            const TextLine& line = document.lines[placed.first.line];
            const int top = y + placed.y;
            if (top - Overhang >= clip_.bottom || top + placed.height + Overhang <= clip_.top) continue;
            const auto show = [&](const PlacedGlyph& glyph) {
                if (glyph.x - Overhang < clip_.right && glyph.next + Overhang > clip_.left)
                    visit(glyph, Place{line, placed, top, top + placed.baseline - glyph.font.ascent});
            };
            VisitLineGlyphs(document, line, placed.first.column, placed.end, x + placed.x,
                            layout.GetPasswordCharacter(), show);
        }
    }

    void DrawShadow(const PlacedGlyph& glyph, const Place& place) {
        const TextStyle& style = glyph.style;
        if (style.shadow)
            DrawLayer(glyph, place, glyph.data,
                      {{style.shadowColour}, style.shadowX, style.shadowY, RimOf(style), true});
    }

    void DrawGlyph(const PlacedGlyph& glyph, const Place& place) {
        const TextStyle& style = glyph.style;
        const Ink ink{paint_.textColour ? *paint_.textColour : style.textColour, TextureOf(style)};
        if (style.outline)
            DrawLayer(glyph, place, glyph.data, {{style.outlineColour}, 0, 0, RimOf(style), style.antialias});
        const bool hasInner = style.outline && glyph.data.rows > 0;
        const GlyphData& body =
            hasInner ? style.FontWithoutOutline().GetCharacterData(glyph.character) : glyph.data;
        DrawLayer(glyph, place, body, {ink, 0, 0, 0, style.antialias});
    }

    static int RimOf(const TextStyle& style) { return style.outline ? style.outlineWidth : 0; }

    /// A part of a character that is drawn in one colour: its shadow, its outline, or the letter itself.
    /// Underline and strikethrough are drawn with each part.
    struct Layer {
        Ink ink;
        int dx, dy;
        int rim; ///< Number of pixels by which this part is larger than the letter on each side.
        bool smooth;
    };

    void DrawLayer(const PlacedGlyph& glyph, const Place& place, const GlyphData& data, const Layer& layer) {
        const int x = glyph.x + layer.dx + RimOf(glyph.style) - layer.rim, y = place.y + layer.dy;
        Fill(x, y, data, layer.ink);
        if (layer.smooth)
            Blend(x, y, data, layer.ink);
        else
            FillHalfCovered(x, y, data, layer.ink);

        const TextStyle& style = glyph.style;
        const LineLayout& line = place.layout;
        const int top = place.lineY + layer.dy;
        if (style.underline)
            DrawBar(glyph, place, &TextStyle::underline, top + line.underlineY + style.underlineOffset,
                    line.underlineThickness, layer);
        if (style.strike)
            DrawBar(glyph, place, &TextStyle::strike, top + line.strikeY + style.strikeOffset,
                    line.strikeThickness, layer);
    }

    /// Draws the part of an underline or strikethrough that belongs to one character. If letters have an
    /// outline, it also surrounds the underline.
    void DrawBar(const PlacedGlyph& glyph, const Place& place, bool TextStyle::*decoration, int y,
                 int thickness, const Layer& layer) {
        const auto joined = [&](int neighbour) {
            return neighbour >= place.layout.first.column && neighbour < place.layout.end &&
                   (*place.line.glyphs[neighbour].style).*decoration;
        };
        const int left = joined(glyph.index - 1) ? 0 : RimOf(glyph.style);
        const int right = joined(glyph.index + 1) ? 0 : RimOf(glyph.style);
        const int first = glyph.x + layer.dx + left, end = glyph.next + layer.dx - right;
        for (int row = -layer.rim; row < thickness + layer.rim; row++) {
            const int beyond = row < 0 ? -row : std::max(0, row - thickness + 1);
            const int slant = layer.rim - beyond;
            FillRow(first - std::min(left, slant), end + std::min(right, slant), y + row, layer.ink);
        }
    }

    /// Returns the picture that fills the letters of this style, or null. The picture stays locked until a
    /// letter with another style is drawn.
    const Texture* TextureOf(const TextStyle& style) {
        if (!style.texture) return nullptr;
        if (&style != texturedStyle_) {
            texturedStyle_ = &style;
            texture_.reset();
            Bitmap* picture = style.textureBitmap.get();
            if (!picture && TextureSource::Find) picture = TextureSource::Find(style.textureName);
            const PixelRect whole{0, 0, bitmap_.GetWidth(), bitmap_.GetHeight()};
            if (picture && picture->HasSurface())
                texture_.emplace(*picture, style, paint_.textureArea.IsEmpty() ? whole : paint_.textureArea);
        }
        return texture_ && *texture_ ? &*texture_ : nullptr;
    }

    uint8_t* At(int x, int y) {
        return bitmap_.GetPixels() + ptrdiff_t(y) * bitmap_.GetPitch() + x * Pixel::Size;
    }

    void FillRow(int first, int end, int y, const Ink& ink) {
        first = std::max(first, clip_.left);
        end = std::min(end, clip_.right);
        if (first >= end || y < clip_.top || y >= clip_.bottom) return;
        if (!ink.texture) return Pixel::Fill(At(first, y), end - first, Pixel::Value(format_, ink.colour));
        for (int x = first; x < end; x++)
            Pixel::Fill(At(x, y), 1, Pixel::Value(format_, ink.texture->At(x, y)));
    }

    void Fill(int x, int y, const GlyphData& glyph, const Ink& ink) {
        x += glyph.a;
        y += glyph.top;
        for (const GlyphData::Run& run : glyph.solidRuns)
            FillRow(x + run.first, x + run.last + 1, y + run.row, ink);
    }

    /// Draws the edge of a letter without anti-aliasing: fills all pixels that are at least half covered.
    /// Otherwise, thin strokes of small letters would disappear.
    void FillHalfCovered(int x, int y, const GlyphData& glyph, const Ink& ink) {
        constexpr int Half = 32;
        x += glyph.a;
        y += glyph.top;
        for (const GlyphData::Edge& edge : glyph.edges)
            if (edge.coverage >= Half) FillRow(x + edge.column, x + edge.column + 1, y + edge.row, ink);
    }

    void Blend(int x, int y, const GlyphData& glyph, const Ink& ink) {
        x += glyph.a;
        y += glyph.top;
        const PixelRect box{x, y, x + glyph.b, y + glyph.rows};
        const bool whole = box.Intersected(clip_) == box;
        if (whole && !ink.texture) {
            uint8_t* const origin = At(x, y);
            const ptrdiff_t pitch = bitmap_.GetPitch();
            for (const GlyphData::Edge& edge : glyph.edges)
                Pixel::Blend(format_, origin + edge.row * pitch + edge.column * Pixel::Size, ink.colour,
                             edge.coverage);
            return;
        }
        for (const GlyphData::Edge& edge : glyph.edges) {
            const int px = x + edge.column, py = y + edge.row;
            if (px >= clip_.left && px < clip_.right && py >= clip_.top && py < clip_.bottom)
                Pixel::Blend(format_, At(px, py), ink.At(px, py), edge.coverage);
        }
    }

    /// Letters and shadows can extend beyond their place in the text by this number of pixels at most.
    static constexpr int Overhang = 300;

    Bitmap& bitmap_;
    const PixelFormat& format_;
    const PixelRect clip_;
    const TextPaint& paint_;
    const TextStyle* texturedStyle_ = nullptr;
    std::optional<Texture> texture_;
};

} // namespace

void DrawText(Bitmap& bitmap, int x, int y, const TextDocument& document, const TextLayout& layout,
              const TextPaint& paint) {
    const BitmapLock lock(bitmap);
    if (!lock) return;
    switch (bitmap.GetBytesPerPixel()) {
    case 4: return Painter<Pixel32>(bitmap, paint).Draw(x, y, document, layout);
    case 3: return Painter<Pixel24>(bitmap, paint).Draw(x, y, document, layout);
    case 2: return Painter<Pixel16>(bitmap, paint).Draw(x, y, document, layout);
    }
}

} // namespace ambrel
