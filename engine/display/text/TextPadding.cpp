#include "engine/display/text/TextPadding.h"

#include <algorithm>

namespace ambrel {

namespace {

constexpr char32_t Blank = 0xA0; // where no line can be broken
constexpr int FontSize = 1;      // nobody writes in it
constexpr int MostSpacing = 255; // that markup can write

bool IsPadding(const TextGlyph& glyph) {
    return glyph.character == Blank && glyph.style->font->Size() == FontSize;
}

/// Such a blank, which makes the line wider by so many pixels.
TextGlyph Padding(TextStyle style, int width) {
    style.font = FontList::FindOrCreateFont(style.font->Face(), FontSize);
    style.bold = style.italic = style.underline = style.strike = style.outline = style.shadow = false;
    style.spacing = static_cast<int16_t>(width - style.Font().GetCharacterData(Blank).Advance());
    return {Blank, ShareStyle(style)};
}

/// At the end of a line: its last word goes on in the next one. At the end of the text: it is wrapped.
TextGlyph FlowMark(const TextLine& line) {
    return Padding(line.glyphs.empty() ? *line.endStyle : *line.glyphs.back().style, 0);
}

bool IsFlowMark(const TextGlyph& glyph) {
    return IsPadding(glyph) && glyph.style->spacing == -glyph.style->Font().GetCharacterData(Blank).Advance();
}

bool EndsInFlowMark(const TextLine& line) {
    return !line.glyphs.empty() && IsFlowMark(line.glyphs.back());
}

void DropBlanks(std::vector<TextGlyph>& glyphs) {
    while (!glyphs.empty() && IsLineBreakBlank(glyphs.back().character)) glyphs.pop_back();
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

    const TextStyle style = *line.glyphs.back().style;
    // The last letter may reach over the first of these blanks.
    for (int room; (room = width - TextLayout(document).Width()) > 0;)
        for (; room > 0; room -= MostSpacing)
            line.glyphs.push_back(Padding(style, std::min(room, MostSpacing)));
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

TextDocument FlowingLines(const TextDocument& document, const TextLayout& layout, int width) {
    const std::vector<LineLayout>& placed = layout.Lines();
    const auto goesOn = [&](size_t line) {
        return line + 1 < placed.size() && placed[line + 1].first.line == placed[line].first.line;
    };
    TextDocument seen = LinesAsSeen(document, layout);
    for (size_t line = 0; line + 1 < placed.size(); ++line)
        if (!goesOn(line)) DropBlanks(seen.lines[line].glyphs);
    PadToWidth(seen, width);
    for (size_t line = 0; line < placed.size(); ++line) {
        std::vector<TextGlyph>& glyphs = seen.lines[line].glyphs;
        const std::vector<TextGlyph>& whole = document.lines[placed[line].first.line].glyphs;
        const int next = goesOn(line) ? placed[line + 1].first.column : placed[line].end;
        if (next > placed[line].end)
            glyphs.insert(glyphs.end(), whole.begin() + placed[line].end, whole.begin() + next);
        else if (goesOn(line) || line + 1 == placed.size())
            glyphs.push_back(FlowMark(seen.lines[line]));
    }
    return seen;
}

int JoinFlowingLines(TextDocument& document) {
    if (!EndsInFlowMark(document.lines.back())) return 0;
    document.lines.back().glyphs.pop_back();

    struct Break {
        bool isTyped = true;
        std::vector<TextGlyph> blanks;
    };
    std::vector<Break> breaks(document.lines.size());
    for (size_t line = 0; line + 1 < document.lines.size(); ++line) {
        std::vector<TextGlyph>& glyphs = document.lines[line].glyphs;
        if (EndsInFlowMark(document.lines[line])) {
            breaks[line].isTyped = false;
            glyphs.pop_back();
            continue;
        }
        const std::vector<TextGlyph> whole = glyphs;
        DropBlanks(glyphs);
        breaks[line].blanks.assign(whole.begin() + glyphs.size(), whole.end());
        breaks[line].isTyped = breaks[line].blanks.empty();
    }
    const int padded = TakePadding(document);
    const int width = padded > 0 ? padded : TextLayout(document).Width();

    std::vector<TextLine> paragraphs;
    for (size_t line = 0; line < document.lines.size(); ++line) {
        TextLine& next = document.lines[line];
        if (line == 0 || breaks[line - 1].isTyped) {
            paragraphs.push_back(std::move(next));
            continue;
        }
        std::vector<TextGlyph>& glyphs = paragraphs.back().glyphs;
        const std::vector<TextGlyph>& blanks = breaks[line - 1].blanks;
        glyphs.insert(glyphs.end(), blanks.begin(), blanks.end());
        glyphs.insert(glyphs.end(), next.glyphs.begin(), next.glyphs.end());
    }
    document.lines = std::move(paragraphs);
    return width;
}

} // namespace ambrel
