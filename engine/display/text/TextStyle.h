#pragma once

#include "engine/display/text/TextFormat.h"
#include "engine/host/Geometry.h"

namespace ambrel {

class Bitmap;

/// How a character looks. Characters share one immutable style as long as nothing changes between them.
struct TextStyle {
    TextFormatPtr font;

    bool bold = false;
    bool italic = false;
    bool underline = false;
    bool strike = false;
    bool antialias = true;
    bool outline = false;
    bool shadow = false;
    bool texture = false;
    bool textureX = false; ///< Repeat the texture from left to right instead of stretching it.
    bool textureY = false;

    uint8_t boldLevel = 1;
    uint8_t outlineWidth = 1;
    int8_t shadowX = 1;
    int8_t shadowY = 1;
    int16_t underlineOffset = 0;
    int16_t strikeOffset = 0;
    int16_t spacing = 0;

    Colour textColour{255, 255, 255};
    Colour outlineColour{255, 0, 0};
    Colour shadowColour{100, 100, 100};

    std::shared_ptr<Bitmap> textureBitmap; ///< From a file. Knows its own file name.
    WString textureName;                   ///< Of an actor whose picture is asked for at each drawing.

    friend bool operator==(const TextStyle&, const TextStyle&) = default;

    FontEntry& Font() const {
        return font->GetFont({italic, outline ? outlineWidth : uint8_t(0), bold ? boldLevel : uint8_t(0)});
    }
    /// The same letters without their outline.
    FontEntry& InnerFont() const { return font->GetFont({italic, 0, bold ? boldLevel : uint8_t(0)}); }
};

using StylePtr = std::shared_ptr<const TextStyle>;

/// A style for characters to share. What belongs to a switched-off attribute goes back to its default, and
/// numbers into the range that markup can write: so equal looks are equal styles.
StylePtr ShareStyle(TextStyle style);

/// More would fill the letters of a font of that size.
uint8_t WidestOutline(int fontSize);

enum class TextAlignment { Left, Centre, Right };

/// One bit for each attribute of a style: what a GlyphInfo carries, and what the markup has to say anew.
enum GlyphAttribute : uint32_t {
    GI_TEXT_COLOUR = 1 << 0,
    GI_BACK_COLOUR = 1 << 1,
    GI_FACE = 1 << 2,
    GI_FONT_SIZE = 1 << 3,
    GI_WEIGHT = 1 << 4,
    GI_CHARSET = 1 << 5,
    GI_SPACING = 1 << 6,
    GI_BOLD = 1 << 7,
    GI_BOLD_LEVEL = 1 << 8,
    GI_UNDERLINE = 1 << 9,
    GI_UNDERLINE_OFFSET = 1 << 10,
    GI_ITALIC = 1 << 11,
    GI_STRIKE = 1 << 12,
    GI_STRIKE_OFFSET = 1 << 13,
    GI_ANTIALIAS = 1 << 14,
    GI_SHADOW = 1 << 15,
    GI_SHADOW_X = 1 << 16,
    GI_SHADOW_Y = 1 << 17,
    GI_SHADOW_COLOUR = 1 << 18,
    GI_OUTLINE = 1 << 19,
    GI_OUTLINE_WIDTH = 1 << 20,
    GI_OUTLINE_COLOUR = 1 << 21,
    GI_TEXTURE_FLAG = 1 << 22,
    GI_TEXTURE = 1 << 23,
    GI_TEXTURE_NAME = 1 << 24,
    GI_TEXTURE_X = 1 << 25,
    GI_TEXTURE_Y = 1 << 26,
    GI_FONT = GI_FACE | GI_FONT_SIZE | GI_WEIGHT | GI_CHARSET,
    GI_ALL = (1 << 27) - 1,
    GI_ALIGNMENT = 1 << 27, ///< Of whole lines, so it is no part of a style.
};

/// Attributes on their way between texts, markup and the bars that edit them.
struct GlyphInfo {
    TextStyle style;
    Colour backColour;
    TextAlignment alignment = TextAlignment::Left;
    uint32_t changed = 0; ///< The GlyphAttribute bits that count when the record is applied.

    /// Takes over the other style; `changed` becomes the attributes in which they differed.
    void Merge(const TextStyle& other);
    /// `style` with the changed attributes replaced.
    TextStyle Applied(const TextStyle& style) const;
};

/// The attributes in which two styles differ.
uint32_t Differences(const TextStyle& a, const TextStyle& b);

} // namespace ambrel
