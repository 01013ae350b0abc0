#include "engine/display/text/TextPadding.h"

#include "engine/display/text/TextLayout.h"

#include <algorithm>

namespace ambrel {

namespace {

constexpr char32_t Blank = 0xA0; // where no line can be broken
constexpr int FontSize = 1;      // nobody writes in it
constexpr int MostSpacing = 255; // that markup can write

bool IsPadding(const TextGlyph& glyph) {
    return glyph.character == Blank && glyph.style->font->Size() == FontSize;
}

} // namespace

void PadToWidth(TextDocument& document, int width) {
    const TextLayout layout(document);
    if (width <= layout.Width()) return;
    const auto& lines = layout.Lines();
    const auto widest = std::ranges::max_element(lines, {}, &LineLayout::width);
    TextLine& line = document.lines[widest - lines.begin()];
    // In a text without letters, an ordinary blank keeps their look.
    if (line.glyphs.empty()) line.glyphs.push_back({Blank, line.endStyle});

    TextStyle style = *line.glyphs.back().style;
    style.font = FontList::FindOrCreateFont(style.font->Face(), FontSize);
    style.bold = style.italic = style.underline = style.strike = style.outline = style.shadow = false;
    const int own = style.Font().GetCharacterData(Blank).Advance();
    for (int room = width - TextLayout(document).Width(); room > 0; room -= MostSpacing) {
        style.spacing = static_cast<int16_t>(std::min(room, MostSpacing) - own);
        line.glyphs.push_back({Blank, ShareStyle(style)});
    }
}

int TakePadding(TextDocument& document) {
    const auto isPadded = [](const TextLine& line) {
        return !line.glyphs.empty() && IsPadding(line.glyphs.back());
    };
    const auto line = std::ranges::find_if(document.lines, isPadded);
    if (line == document.lines.end()) return 0;
    const int width = TextLayout(document).Width();
    std::erase_if(line->glyphs, IsPadding);
    if (line->glyphs.size() == 1 && line->glyphs[0].character == Blank) {
        line->endStyle = line->glyphs[0].style;
        line->glyphs.clear();
    }
    return width;
}

} // namespace ambrel
