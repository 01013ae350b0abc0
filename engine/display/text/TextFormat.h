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

/// The picture of one character in one style, kept as spans, so that drawing never looks at empty pixels.
struct GlyphData {
    struct Run {
        int16_t row, first, last; ///< Fully covered columns, both ends included.
    };
    struct Edge {
        int16_t row, column;
        int16_t coverage; ///< 1 to 63 of 64.
    };

    int a = 0;   ///< From the pen to the first column.
    int b = 3;   ///< Columns covered.
    int c = 0;   ///< From the last column to the next pen position.
    int top = 0; ///< From the top of the cell to the first row.
    int rows = 1;
    std::vector<Run> solidRuns;
    std::vector<Edge> edges;

    int Advance() const { return a + b + c; }
};

/// The parts of a text's style that change the shape of its letters.
struct FontStyle {
    bool italic = false;
    uint8_t outline = 0; ///< Pixels added on every side.
    uint8_t bold = 0;    ///< Pixels smeared to the right.

    friend auto operator<=>(const FontStyle&, const FontStyle&) = default;
};

/// A face in one style: its metrics in pixels from the top of the cell, and the characters drawn so far.
class FontEntry {
public:
    explicit FontEntry(std::unique_ptr<platform::FontFace> font, int height);
    /// The letters of another entry, made thicker.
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

/// One font face at one point size and weight, with every style of it used so far. FontList makes and
/// shares them.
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

/// All faces in use. A style keeps its face alive, so the list may be emptied at any time.
class FontList {
public:
    /// Weights run from 0 to 10, character sets from 0 to 16. In both, 0 and whatever lies outside mean 4,
    /// the ordinary one.
    static constexpr int NormalWeight = 4;
    static constexpr int DefaultCharset = 4;

    /// What texts use that name no face or size. Preferences may change them.
    static WString DefaultFace;
    static int DefaultSize;

    /// An empty face name or a size below 1 takes the defaults. Never null.
    static TextFormatPtr FindOrCreateFont(const WString& face, int size, int weight = NormalWeight,
                                          int charset = DefaultCharset);
    static void FreeAll();
};

} // namespace ambrel
