#pragma once

#include "engine/display/text/TextFormat.h"
#include "engine/host/Geometry.h"

namespace ambrel {

class Bitmap;

/// Formatting of a character. Neighbouring characters with equal formatting often share one constant object.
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
    bool textureX = false; ///< Repeat the texture horizontally instead of stretching it.
    bool textureY = false;

    /// Number of pixels by which bold letters are thicker. If it is 0, this depends on the font size.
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

    std::shared_ptr<Bitmap> textureBitmap; ///< Picture from a file that fills the letters.
    WString textureName; ///< Name of the object in a scene whose current picture fills the letters.

    friend bool operator==(const TextStyle&, const TextStyle&) = default;

    /// Returns the number of pixels by which the letters are thicker than normal ones; 0 if they are not
    /// bold.
    uint8_t BoldPixels() const;
    FontEntry& Font() const {
        return font->GetFont({italic, outline ? outlineWidth : uint8_t(0), BoldPixels()});
    }
    /// Returns the font without the outline around the letters.
    FontEntry& FontWithoutOutline() const { return font->GetFont({italic, 0, BoldPixels()}); }
};

using StylePtr = std::shared_ptr<const TextStyle>;

/// Returns an object with this formatting that several characters can share. Settings without effect are
/// reset, so that styles with the same look are equal. Numbers are limited to what markup can store.
StylePtr GetSharedStyle(TextStyle style);

/// Returns a style in which all lengths are multiplied by `factor`, e.g. the font size.
TextStyle ScaledStyle(TextStyle style, double factor);

/// Returns the largest useful width of the outline around letters. A wider outline would fill them.
uint8_t LargestOutlineWidth(int fontSize);

enum class TextAlignment { Left, Centre, Right };

/// Flags for the attributes of a text style.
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
    GI_ALIGNMENT = 1u << 31, ///< Alignment of whole lines; not part of a TextStyle.
    GI_ALL = GI_ALIGNMENT - 1,
};

/// A set of formatting attributes, e.g. those that the user has changed for the selected text.
struct GlyphInfo {
    TextStyle style;
    Colour backColour;
    TextAlignment alignment = TextAlignment::Left;
    uint32_t changed = 0; ///< Flags (GlyphAttribute) of the attributes that are applied to a text.

    /// Copies all attributes of `other`. Afterwards, `changed` contains flags for those that had another
    /// value before.
    void Merge(const TextStyle& other);
    /// Returns a copy of `style` in which the changed attributes are replaced.
    TextStyle CopyWithChangedAttributes(const TextStyle& style) const;
};

/// Returns flags (GlyphAttribute) for the attributes in which two styles differ.
uint32_t DifferingStyleAttributes(const TextStyle& a, const TextStyle& b);

} // namespace ambrel
