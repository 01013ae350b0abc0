#include "engine/display/text/WrittenLines.h"

#include "engine/display/text/WordBreaks.h"

#include <algorithm>

namespace ambrel {

namespace {

constexpr char32_t Blank = 0xA0; // non-breaking space
// Font size of spaces that mark the width of a text box. They are recognised by this size, because nobody
// uses it for text.
constexpr int FontSize = 1;
constexpr int MostSpacing = 255; // largest letter spacing that formatting codes support

bool IsPadding(const TextGlyph& glyph) {
    return glyph.character == Blank && glyph.style->font->Size() == FontSize;
}

/// Returns a space that is `width` pixels wide. Such spaces are added to a line to store the width of its
/// text box.
TextGlyph Padding(TextStyle style, int width) {
    style.font = FontList::FindOrCreateFont(style.font->Face(), FontSize);
    style.bold = style.italic = style.underline = style.strike = style.outline = style.shadow = false;
    style.spacing = static_cast<int16_t>(width - style.Font().GetCharacterData(Blank).WidthToNextCharacter());
    return {Blank, GetSharedStyle(style)};
}

void PadToWidth(TextDocument& document, int width) {
    if (width <= 0) return;
    const TextLayout layout(document);
    if (width <= layout.Width()) return;
    const auto& lines = layout.Lines();
    const auto widest = std::ranges::max_element(lines, {}, &LineLayout::width);
    TextLine& line = document.lines[widest - lines.begin()];
    // If the text is empty, first add a space with its font and size. They would be lost otherwise, because
    // the spaces added below are tiny.
    if (line.glyphs.empty()) line.glyphs.push_back({Blank, line.endStyle});

    const TextStyle style = *line.glyphs.back().style;
    // Add spaces until the line is as wide as the text box. Measure it again after each round, because the
    // last letter may extend into the first space.
    for (int room; (room = width - TextLayout(document).Width()) > 0;)
        for (; room > 0; room -= MostSpacing)
            line.glyphs.push_back(Padding(style, std::min(room, MostSpacing)));
}

/// True if the line ends with a tiny space without width. In older files, such a space at the end of the last
/// line means that the text is wrapped automatically. In other lines, it means that the line was broken
/// within a word.
bool EndsInFlowMark(const TextLine& line) {
    return !line.glyphs.empty() && IsPadding(line.glyphs.back()) && line.glyphs.back().style->spacing <= 0;
}

} // namespace

TextDocument SplitLinesForSaving(const TextDocument& document, const TextLayout& layout, int width) {
    TextDocument written = WithWrappedLinesSplit(document, layout);
    const std::vector<LineLayout>& placed = layout.Lines();
    for (size_t line = 0; line < placed.size(); ++line) {
        const std::vector<TextGlyph>& whole = document.lines[placed[line].first.line].glyphs;
        const bool goesOn = line + 1 < placed.size() && placed[line + 1].first.column > 0;
        const auto next = goesOn ? whole.begin() + placed[line + 1].first.column : whole.end();
        std::vector<TextGlyph>& glyphs = written.lines[line].glyphs;
        glyphs.insert(glyphs.end(), whole.begin() + placed[line].end, next);
    }
    PadToWidth(written, width);
    return written;
}

std::vector<int> FindWrappedLines(const TextLayout& layout) {
    std::vector<int> wrapped;
    for (size_t line = 1; line < layout.Lines().size(); ++line)
        if (layout.Lines()[line].first.column > 0) wrapped.push_back(static_cast<int>(line) - 1);
    return wrapped;
}

bool RemoveLinePaddingSpaces(TextDocument& document) {
    bool found = false;
    for (TextLine& line : document.lines) {
        if (std::erase_if(line.glyphs, IsPadding) == 0) continue;
        found = true;
        if (line.glyphs.size() != 1 || line.glyphs[0].character != Blank) continue;
        line.endStyle = line.glyphs[0].style;
        line.glyphs.clear();
    }
    return found;
}

std::vector<TextPosition> JoinWrappedLines(TextDocument& document, const std::vector<int>& wrapped) {
    std::vector<TextPosition> breaks;
    std::vector<TextLine> paragraphs;
    auto next = wrapped.begin();
    for (int line = 0; line < static_cast<int>(document.lines.size()); ++line) {
        next = std::find_if(next, wrapped.end(), [line](int other) { return other >= line - 1; });
        TextLine& added = document.lines[line];
        if (line == 0 || next == wrapped.end() || *next != line - 1) {
            paragraphs.push_back(std::move(added));
            continue;
        }
        std::vector<TextGlyph>& glyphs = paragraphs.back().glyphs;
        breaks.push_back({static_cast<int>(paragraphs.size()) - 1, static_cast<int>(glyphs.size())});
        glyphs.insert(glyphs.end(), added.glyphs.begin(), added.glyphs.end());
    }
    document.lines = std::move(paragraphs);
    return breaks;
}

MarkedBox ExtractTextBox(TextDocument& document) {
    std::vector<TextLine>& lines = document.lines;
    if (!EndsInFlowMark(lines.back())) {
        const TextDocument marked = document;
        return {RemoveLinePaddingSpaces(document) ? TextLayout(marked).Width() : 0, {}};
    }
    const int last = static_cast<int>(lines.size()) - 1;
    std::vector<int> wrapped;
    TextDocument seen = document;
    for (int line = 0; line <= last; ++line) {
        std::vector<TextGlyph>& glyphs = seen.lines[line].glyphs;
        const size_t written = glyphs.size();
        if (EndsInFlowMark(seen.lines[line])) glyphs.pop_back();
        while (!glyphs.empty() && IsLineBreakBlank(glyphs.back().character)) glyphs.pop_back();
        if (line < last && glyphs.size() < written) wrapped.push_back(line);
    }
    const bool endsInEmptyLine = last > 0 && seen.lines[last].glyphs.empty();
    RemoveLinePaddingSpaces(document);
    // The last line is empty, and its style was lost because it contained only a tiny space. Use the style of
    // the previous line.
    if (endsInEmptyLine) lines[last].endStyle = document.StyleAt({last - 1, 0});
    return {TextLayout(seen).Width(), JoinWrappedLines(document, wrapped)};
}

} // namespace ambrel
