#pragma once

#include "engine/host/WString.h"

#include <array>
#include <map>
#include <memory>
#include <unordered_map>
#include <vector>

namespace ambrel {

namespace platform {
class FontFace;
}

/// The picture of a character in one style. Only pixels that are not empty are stored: opaque ones as
/// horizontal runs, and partly transparent ones at the edges one by one.
struct GlyphData {
    struct Run {
        int16_t row, first, last; ///< first and last column of a run of opaque pixels
    };
    struct Edge {
        int16_t row, column;
        int16_t coverage; ///< opacity of the pixel from 1 to 63; 64 would be opaque
    };

    int a = 0;   ///< distance from the drawing position to the first column
    int b = 3;   ///< number of columns of the character
    int c = 0;   ///< distance from the last column to the drawing position of the next character
    int top = 0; ///< distance from the top of the line to the first row
    int rows = 1;
    std::vector<Run> solidRuns;
    std::vector<Edge> edges;

    int WidthToNextCharacter() const { return a + b + c; }
};

/// Formatting that changes the shape of letters.
struct FontStyle {
    bool italic = false;
    uint8_t outline = 0; ///< width of the outline in pixels
    uint8_t bold = 0;    ///< number of pixels by which bold letters are wider

    friend auto operator<=>(const FontStyle&, const FontStyle&) = default;
};

/// A font in one style. Contains its measurements in pixels from the top of a line, and the pictures of
/// characters drawn so far.
class FontEntry {
public:
    explicit FontEntry(std::unique_ptr<platform::FontFace> font, int height);
    /// Creates a bold or outlined version of `base`.
    FontEntry(FontEntry& base, const FontStyle& style);
    ~FontEntry();

    int height = 0;
    int ascent = 0;
    int underlineY = 0;
    int underlineThickness = 1;
    int strikeoutY = 0;
    int strikeoutThickness = 1;

    const GlyphData& GetCharacterData(char32_t character) {
        return character < plain_.size() && plain_[character] ? *plain_[character] : Build(character);
    }

private:
    const GlyphData& Build(char32_t character);

    FontEntry* base_ = nullptr;
    FontStyle style_;
    std::unique_ptr<platform::FontFace> font_;
    std::array<const GlyphData*, 256> plain_{};
    std::unordered_map<char32_t, GlyphData> glyphs_;
};

/// A font in one size and weight. Contains all its styles used so far, e.g. italic. FontList creates and
/// shares these objects.
class TextFormat {
public:
    TextFormat(WString face, int size, int weight, int charset);
    ~TextFormat();

    const WString& Face() const { return face_; }
    int Size() const { return size_; }
    int Weight() const { return weight_; }
    int Charset() const { return charset_; }

    FontEntry& GetFont(const FontStyle& style);

private:
    WString face_;
    int size_;
    int weight_;
    int charset_;
    std::map<FontStyle, std::unique_ptr<FontEntry>> fonts_;
};

using TextFormatPtr = std::shared_ptr<TextFormat>;

/// All fonts that were used so far. The list can be cleared at any time, because texts keep the fonts that
/// they need.
class FontList {
public:
    /// Weight of normal text, on a scale of font weights from 1 to 10. If an invalid weight or character set
    /// is requested, the default value is used.
    static constexpr int NormalWeight = 4;
    static constexpr int DefaultCharset = 4;
    /// Limit for font sizes. A single letter of this size already fills the screen.
    static constexpr int LargestSize = 1024;

    /// Font and size of texts that do not specify them.
    static const WString DefaultFace;
    static constexpr int DefaultSize = 9;

    /// Returns a shared font. If `face` is empty or `size` is below 1, the default font or size is used.
    /// Never returns null.
    static TextFormatPtr FindOrCreateFont(const WString& face, int size, int weight = NormalWeight,
                                          int charset = DefaultCharset);
    static void FreeAll();
};

} // namespace ambrel
