#pragma once

#include "engine/display/text/TextStyle.h"

#include <compare>
#include <span>

namespace ambrel {

struct TextGlyph {
    char32_t character = 0; ///< '\t' is a tab that goes to the next tab stop.
    StylePtr style;

    friend bool operator==(const TextGlyph& a, const TextGlyph& b) {
        return a.character == b.character && (a.style == b.style || *a.style == *b.style);
    }
};

struct TextLine {
    std::vector<TextGlyph> glyphs;
    StylePtr endStyle; ///< Counts while the line is empty: what it measures and what typing there takes.
    TextAlignment alignment = TextAlignment::Left;

    friend bool operator==(const TextLine& a, const TextLine& b) {
        return a.alignment == b.alignment && a.glyphs == b.glyphs &&
               (!a.glyphs.empty() || *a.endStyle == *b.endStyle);
    }
};

/// A place between two characters.
struct TextPosition {
    int line = 0;
    int column = 0;
    friend auto operator<=>(const TextPosition&, const TextPosition&) = default;
};

/// Positions of the tab stops in pixels. Beyond the last one they go on in equal steps.
class TabStops {
public:
    static constexpr int TextStep = 32;

    TabStops();
    explicit TabStops(std::vector<int> stops, int step = TextStep) : stops_(std::move(stops)), step_(step) {}

    /// The first stop beyond x; x itself when the list was emptied.
    int Next(int x) const;
    const std::vector<int>& Stops() const { return stops_; }
    friend bool operator==(const TabStops&, const TabStops&) = default;

private:
    std::vector<int> stops_;
    int step_ = TextStep;
};

/// Lines of styled characters: what the markup writes down, the layout places and the editor changes.
/// It has at least one line, and every position handed to it lies inside it.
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
    /// One character on or back, across line ends; unchanged at either end of the text.
    TextPosition Next(TextPosition position) const;
    TextPosition Previous(TextPosition position) const;

    /// The style typed text takes here: that of the character at the position, past the line's last
    /// character that one's.
    const StylePtr& StyleAt(TextPosition position) const;

    /// Each returns the position after what it inserted.
    TextPosition Insert(TextPosition at, TextGlyph glyph);
    TextPosition Insert(TextPosition at, const TextDocument& text);
    TextPosition SplitLine(TextPosition at);
    void Erase(TextPosition from, TextPosition to);
    TextDocument Copy(TextPosition from, TextPosition to) const;

    /// Applies the changed attributes from one position up to the other, the alignment to every line touched.
    /// With from == to only the line's alignment changes and, in an empty line, its end.
    void Apply(TextPosition from, TextPosition to, const GlyphInfo& info);

    /// The characters alone, lines parted by '\n'.
    WString PlainText() const;
    size_t CharacterCount() const;
};

} // namespace ambrel
