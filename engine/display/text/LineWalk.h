#pragma once

#include "engine/display/text/TextDocument.h"
#include "engine/display/text/Utf16.h"

namespace ambrel {

/// A character and its position in a line of text. The same positions are used for measuring the text, for
/// drawing it, and for finding the character at which the user has clicked.
struct PlacedGlyph {
    int index;          ///< index of the character in its line
    char32_t character; ///< character on the screen, e.g. a dot in a password
    int x;              ///< horizontal position of the character
    int next;           ///< horizontal position of the next character
    const TextStyle& style;
    FontEntry& font;
    const GlyphData& data; ///< empty for tabs and invisible characters
};

/// True if the line is broken after a soft hyphen. A soft hyphen is only visible at the end of a line.
inline bool EndsInHyphen(const TextLine& line, int end) {
    return end > 0 && end < static_cast<int>(line.glyphs.size()) &&
           line.glyphs[end - 1].character == SoftHyphen && line.glyphs[end].character != U' ';
}

/// Returns where the text after a tab begins: at the next tab stop. If that is too close, the tab is as wide
/// as a blank. `x` is the end of the text before the tab. Positions are measured from the start of the line.
inline int PositionAfterTab(const TabStops& stops, const TextStyle& style, int x) {
    const int next = stops.Next(x), room = next - x;
    const int blank = style.Font().GetCharacterData(U' ').WidthToNextCharacter() + style.spacing;
    return room > 0 && room * 4 < blank ? x + blank : next;
}

/// Calls `visit` for each character of a line from `first` to `end`, with the position of the character.
/// Stops if `visit` returns false. Returns the position after the last character.
template <typename Visit>
int VisitLineGlyphs(const TextDocument& document, const TextLine& line, int first, int end, int start,
                    char32_t password, Visit visit) {
    static const GlyphData nothing{0, 0, 0, 0, 0, {}, {}};
    int x = start;
    const TextStyle* style = nullptr;
    FontEntry* font = nullptr;
    for (int i = first; i < end; i++) {
        const TextGlyph& glyph = line.glyphs[i];
        if (glyph.style.get() != style) {
            style = glyph.style.get();
            font = &style->Font();
        }
        const bool isTab = glyph.character == U'\t';
        const char32_t shown = password && !isTab                        ? password
                               : i == end - 1 && EndsInHyphen(line, end) ? U'-'
                                                                         : glyph.character;
        const bool isUnseen = IsInvisibleCharacter(shown);
        const GlyphData& data = isTab || isUnseen ? nothing : font->GetCharacterData(shown);
        // The first character may extend to the left of its position. Move it to the right, so that it is not
        // cut off.
        if (i == first && data.a < 0) x -= data.a;
        const int next = isTab      ? start + PositionAfterTab(document.tabStops, *style, x - start)
                         : isUnseen ? x
                                    : x + data.WidthToNextCharacter() + style->spacing;
        const PlacedGlyph placed{i, shown, x, next, *style, *font, data};
        if constexpr (std::is_same_v<decltype(visit(placed)), bool>) {
            if (!visit(placed)) break;
        } else {
            visit(placed);
        }
        x = next;
    }
    return x;
}

} // namespace ambrel
