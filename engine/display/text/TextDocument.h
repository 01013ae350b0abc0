#pragma once

#include "engine/display/text/TextStyle.h"

#include <compare>
#include <span>

namespace ambrel {

struct TextGlyph {
    char32_t character = 0; ///< '\t' moves to the next tab stop.
    StylePtr style;

    friend bool operator==(const TextGlyph& a, const TextGlyph& b) {
        return a.character == b.character && (a.style == b.style || *a.style == *b.style);
    }
};

struct TextLine {
    std::vector<TextGlyph> glyphs;
    /// Style of the line if it is empty. It determines the height of the line and the style of text that is
    /// typed into it.
    StylePtr endStyle;
    TextAlignment alignment = TextAlignment::Left;

    friend bool operator==(const TextLine& a, const TextLine& b) {
        return a.alignment == b.alignment && a.glyphs == b.glyphs &&
               (!a.glyphs.empty() || *a.endStyle == *b.endStyle);
    }
};

/// A position between two characters of a text.
struct TextPosition {
    int line = 0;
    int column = 0;
    friend auto operator<=>(const TextPosition&, const TextPosition&) = default;
};

/// Tab stops of a text in pixels. After the last one, further tab stops follow at equal distances.
class TabStops {
public:
    static constexpr int TextStep = 32;

    TabStops();
    explicit TabStops(std::vector<int> stops, int step = TextStep) : stops_(std::move(stops)), step_(step) {}

    /// Returns the first tab stop after x, or x if there are no tab stops.
    int Next(int x) const;
    const std::vector<int>& Stops() const { return stops_; }
    friend bool operator==(const TabStops&, const TabStops&) = default;

private:
    std::vector<int> stops_;
    int step_ = TextStep;
};

/// A formatted text: lines of characters with styles. There is always at least one line. Positions passed to
/// the functions must exist in the text.
class TextDocument {
public:
    explicit TextDocument(StylePtr style);

    std::vector<TextLine> lines;
    Colour backColour{0, 0, 0};
    TabStops tabStops;

    friend bool operator==(const TextDocument&, const TextDocument&) = default;

    bool IsEmpty() const { return lines.size() == 1 && lines[0].glyphs.empty(); }
    TextPosition End() const;
    TextPosition Clamped(TextPosition position) const;
    /// Return the position of the next or previous character, also in another line. At the end or start of
    /// the text, return the given position.
    TextPosition Next(TextPosition position) const;
    TextPosition Previous(TextPosition position) const;

    /// Returns the style that text gets if it is typed at this position. This is the style of the character
    /// after the position. At the end of a line, it is that of the last character.
    const StylePtr& StyleAt(TextPosition position) const;

    /// Insert text and return the position after it. SplitLine inserts a line break.
    TextPosition Insert(TextPosition at, TextGlyph glyph);
    TextPosition Insert(TextPosition at, const TextDocument& text);
    TextPosition SplitLine(TextPosition at);
    void Erase(TextPosition from, TextPosition to);
    TextDocument Copy(TextPosition from, TextPosition to) const;

    /// Applies the changed attributes of `info` to a part of the text. The alignment is applied to all lines
    /// that the part touches. If `from` equals `to`, only changes the alignment, and the style if the line is
    /// empty.
    void Apply(TextPosition from, TextPosition to, const GlyphInfo& info);

    /// Multiplies the font sizes, and all other lengths of the styles, by `factor`.
    void ScaleLetters(double factor);

    /// Returns the text without formatting. Lines are separated by '\n'.
    WString PlainText() const;
    size_t CharacterCount() const;
    /// True if letters are filled with the picture of an object in the scene.
    bool HasObjectTexture() const;
};

} // namespace ambrel
