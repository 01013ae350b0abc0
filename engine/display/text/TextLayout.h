#pragma once

#include "engine/display/text/TextDocument.h"

namespace ambrel {

/// Where one line and its decorations lie. Pixels from the top left of the text.
struct LineLayout {
    int x = 0; ///< Of the pen at the line's start, alignment included.
    int y = 0;
    int width = 0;
    int height = 0;
    int baseline = 0; ///< From the line's top.
    int underlineY = 0;
    int underlineThickness = 0;
    int strikeY = 0;
    int strikeThickness = 0;
};

/// Places the characters of a document. Lines end only where the text breaks them.
class TextLayout {
public:
    struct Options {
        int width = 0;         ///< What centred and right-aligned lines refer to; 0: the widest line.
        char32_t password = 0; ///< Shown in place of every character.
    };

    TextLayout(const TextDocument& document, const Options& options);
    explicit TextLayout(const TextDocument& document) : TextLayout(document, Options()) {}

    const std::vector<LineLayout>& Lines() const { return lines_; }
    int Width() const { return width_; }   ///< Shadows included.
    int Height() const { return height_; } ///< Shadows included.
    char32_t Password() const { return options_.password; }

    /// The pen's place at a position. The document must be the one laid out.
    int GlyphX(const TextDocument& document, TextPosition position) const {
        return PenPositions(document, position.line)[position.column];
    }
    /// The same for every position of a line.
    std::vector<int> PenPositions(const TextDocument& document, int line) const;
    /// The position whose left edge is nearest; outside the text the nearest one in it.
    TextPosition FindGlyph(const TextDocument& document, int x, int y) const;
    int LineAt(int y) const;

private:
    Options options_;
    std::vector<LineLayout> lines_;
    int width_ = 0;
    int height_ = 0;
};

/// The size a marked-up text takes when Bitmap::Text draws it in that font.
void MeasureFormattedText(const WString& text, int& width, int& height, const WString& face = {},
                          int size = 0);

} // namespace ambrel
