#pragma once

#include "engine/display/text/TextDocument.h"
#include "engine/display/text/Utf16.h"

namespace ambrel {

/// A character on its way across a line: what measuring, finding and drawing all see alike.
struct PlacedGlyph {
    int index;          ///< in its line
    char32_t character; ///< As shown: in a password another than the document's.
    int x;              ///< Of the pen.
    int next;           ///< Of the pen after it.
    const TextStyle& style;
    FontEntry& font;
    const GlyphData& data; ///< Of a tab and what is never seen an empty one, without rows.
};

/// A soft hyphen is seen where a line is broken behind it.
inline bool EndsInHyphen(const TextLine& line, int end) {
    return end > 0 && end < static_cast<int>(line.glyphs.size()) &&
           line.glyphs[end - 1].character == SoftHyphen && line.glyphs[end].character != U' ';
}

/// Returns where the text after a tab begins; `x` is where the text before it ends. Both count from the
/// line's start. If hardly any room is left before the tab stop, the tab is as wide as a blank.
inline int AfterTab(const TabStops& stops, const TextStyle& style, int x) {
    const int next = stops.Next(x), room = next - x;
    const int blank = style.Font().GetCharacterData(U' ').Advance() + style.spacing;
    return room > 0 && room * 4 < blank ? x + blank : next;
}

/// Moves the pen along the characters of a line from `first` to `end`, shows each to `visit` and returns
/// where the pen ends. A `visit` that answers false ends the walk.
template <typename Visit>
int WalkLine(const TextDocument& document, const TextLine& line, int first, int end, int start,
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
        const bool isUnseen = IsUnseen(shown);
        const GlyphData& data = isTab || isUnseen ? nothing : font->GetCharacterData(shown);
        // Nothing may stick out of the text on the left.
        if (i == first && data.a < 0) x -= data.a;
        const int next = isTab      ? start + AfterTab(document.tabStops, *style, x - start)
                         : isUnseen ? x
                                    : x + data.Advance() + style->spacing;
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
