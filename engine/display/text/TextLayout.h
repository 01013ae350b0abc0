#pragma once

#include "engine/display/text/TextDocument.h"

#include <algorithm>

namespace ambrel {

/// Where one line and its decorations lie. Pixels from the top left of the text.
struct LineLayout {
    TextPosition first; ///< Its characters: a line of the document that is broken takes several of these.
    int end = 0;        ///< The column behind the last one. Blanks at a break are left out.
    int x = 0;          ///< Of the pen at the line's start, alignment included.
    int y = 0;
    int width = 0;
    int height = 0;
    int baseline = 0; ///< From the line's top.
    int underlineY = 0;
    int underlineThickness = 0;
    int strikeY = 0;
    int strikeThickness = 0;
};

struct LineBreak {
    int end;  ///< Of what is seen before the break.
    int next; ///< Where the text goes on: behind the blanks, if it is broken at some.
};
/// Breaks a line, from one of its columns on, so that it fits the width: between words, or within a word that
/// is too long. Blanks at the end may be left out.
LineBreak BreakLine(const TextDocument& document, const TextLine& line, int first, int width,
                    char32_t password = 0);

/// Places the characters of a document.
class TextLayout {
public:
    struct Options {
        int width = 0;         ///< What centred and right-aligned lines refer to; 0: the widest line.
        int wrap = 0;          ///< Longer lines are broken; 0: lines end only where the text breaks them.
        char32_t password = 0; ///< Shown in place of every character.
        /// Where wrapped lines are broken, even if they are too long then; null: where they have to be.
        const std::vector<TextPosition>* breaks = nullptr;
    };

    TextLayout(const TextDocument& document, const Options& options);
    explicit TextLayout(const TextDocument& document) : TextLayout(document, Options()) {}

    /// What centred and right-aligned lines refer to is another width now.
    void SetWidth(const TextDocument& document, int width);

    const std::vector<LineLayout>& Lines() const { return lines_; }
    int Width() const { return width_; }   ///< Shadows included.
    int Height() const { return height_; } ///< Shadows included.
    /// How far letters with high accents reach above the first line, or low ones below the last.
    int Overhang() const { return std::max({0, above_, below_}); }
    char32_t Password() const { return options_.password; }

    // Lines are counted as in Lines(). The document must be the one laid out.

    int LineOf(TextPosition position) const;
    /// The last position that belongs to the line.
    TextPosition EndOf(int line) const;
    /// The pen's place at a position.
    int GlyphX(const TextDocument& document, TextPosition position) const;
    /// The same for every position of a line.
    std::vector<int> PenPositions(const TextDocument& document, int line) const;
    /// The position whose left edge is nearest; outside the text the nearest one in it.
    TextPosition FindGlyph(const TextDocument& document, int x, int y) const;
    int LineAt(int y) const;

private:
    void Align(const TextDocument& document);

    Options options_;
    std::vector<LineLayout> lines_;
    int width_ = 0;
    int height_ = 0;
    int shadowLeft_ = 0;
    int above_ = 0;
    int below_ = 0;
};

/// The document with a line for each that the layout shows.
TextDocument LinesAsSeen(const TextDocument& document, const TextLayout& layout);

/// The size a marked-up text takes when Bitmap::Text draws it in that font.
void MeasureFormattedText(const WString& text, int& width, int& height, const WString& face = {},
                          int size = 0);

} // namespace ambrel
