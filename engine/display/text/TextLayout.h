#pragma once

#include "engine/display/text/TextDocument.h"

#include <algorithm>

namespace ambrel {

/// Position and size of a line on the screen, in pixels, relative to the top left corner of the text. The
/// positions of baseline, underline and strikethrough are relative to the top of the line.
struct LineLayout {
    /// First character of this line. If a long line of the text is wrapped, it fills several lines on the
    /// screen.
    TextPosition first;
    int end = 0; ///< Column after the last visible character. Spaces at a line break are not visible.
    int x = 0;   ///< Horizontal position of the first character. Depends on the alignment.
    int y = 0;
    int width = 0;
    int height = 0;
    int baseline = 0; ///< Position of the baseline, measured from the top of the line.
    int underlineY = 0;
    int underlineThickness = 0;
    int strikeY = 0;
    int strikeThickness = 0;
};

struct LineBreak {
    int end;  ///< Column after the last visible character before the line break.
    int next; ///< Column of the first character in the next line. Spaces between the lines are skipped.
};
/// Finds the place at which a line must be broken, so that the part from column `first` on fits into `width`.
/// Only breaks within a word if the word alone is too long. Spaces at the end of the line may exceed the
/// width.
LineBreak FindLineBreak(const TextDocument& document, const TextLine& line, int first, int width,
                        char32_t password = 0);

/// Calculates the positions of all characters of a text on the screen.
class TextLayout {
public:
    struct Options {
        /// Lines are centred or aligned to the right within this width. 0 means the width of the widest line.
        int width = 0;
        int wrap = 0; ///< Width at which lines are wrapped; 0 for no wrapping.
        /// If not 0, this character is shown instead of every character of a password.
        char32_t password = 0;
        /// Positions at which a wrapped text is broken into lines, even if a line is then too long. If null,
        /// the positions are calculated.
        const std::vector<TextPosition>* breaks = nullptr;
    };

    TextLayout(const TextDocument& document, const Options& options);
    explicit TextLayout(const TextDocument& document) : TextLayout(document, Options()) {}

    /// Changes the width in which lines are centred or aligned to the right.
    void SetAlignmentWidth(const TextDocument& document, int width);

    const std::vector<LineLayout>& Lines() const { return lines_; }
    int Width() const { return width_; }   ///< Width of the text including shadows.
    int Height() const { return height_; } ///< Height of the text including shadows.
    /// Returns how far letters extend above the first line (e.g. accents) or below the last line, whichever
    /// is larger.
    int TextOverhangHeight() const { return std::max({0, above_, below_}); }
    char32_t GetPasswordCharacter() const { return options_.password; }

    // In these functions, the number of a line is its index in Lines(). `document` must be the text that was
    // passed to the constructor.

    int LineIndexOfPosition(TextPosition position) const;
    /// Returns the last position in the text that belongs to this line on the screen.
    TextPosition EndOfLine(int line) const;
    /// Returns the horizontal position of a character.
    int CharacterX(const TextDocument& document, TextPosition position) const;
    /// Returns the horizontal positions of all characters of a line.
    std::vector<int> CharacterPositions(const TextDocument& document, int line) const;
    /// Returns the position between two characters that is nearest to a point. The point may be outside the
    /// text.
    TextPosition NearestTextPosition(const TextDocument& document, int x, int y) const;
    int LineIndexAtY(int y) const;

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

/// Returns a copy of the text in which wrapped lines are split: each line on the screen becomes a line of the
/// text.
TextDocument WithWrappedLinesSplit(const TextDocument& document, const TextLayout& layout);

/// Calculates the size of a text that is drawn by Bitmap::Text. The text may contain markup.
void MeasureFormattedText(const WString& text, int& width, int& height, const WString& face = {},
                          int size = 0);

} // namespace ambrel
