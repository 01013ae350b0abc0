#include "engine/display/text/TextDocument.h"

#include "engine/display/text/Utf16.h"

#include <algorithm>

namespace ambrel {

namespace {

constexpr int LastDefaultStop = 480;

/// Returns a function that replaces a style with the result of `change`. Neighbouring characters often share
/// a style, so they also share the new one.
template <typename Change>
auto StyleChanger(Change change) {
    return [change, before = StylePtr(), after = StylePtr()](StylePtr& style) mutable {
        if (style != before) {
            before = style;
            after = GetSharedStyle(change(*style));
        }
        style = after;
    };
}

} // namespace

TabStops::TabStops() {
    for (int x = 0; x <= LastDefaultStop; x += TextStep) stops_.push_back(x);
}

int TabStops::Next(int x) const {
    if (stops_.empty()) return x;
    int last = 0;
    for (int stop : stops_) {
        if (stop > x) return stop;
        last = std::max(last, stop);
    }
    return last + ((x - last) / step_ + 1) * step_;
}

TextDocument::TextDocument(StylePtr style) {
    lines.push_back({{}, std::move(style), TextAlignment::Left});
}

TextPosition TextDocument::End() const {
    return {static_cast<int>(lines.size()) - 1, static_cast<int>(lines.back().glyphs.size())};
}

TextPosition TextDocument::Clamped(TextPosition position) const {
    if (position.line < 0) return {};
    if (position.line >= static_cast<int>(lines.size())) return End();
    return {position.line,
            std::clamp(position.column, 0, static_cast<int>(lines[position.line].glyphs.size()))};
}

TextPosition TextDocument::Next(TextPosition at) const {
    if (at.column < static_cast<int>(lines[at.line].glyphs.size())) return {at.line, at.column + 1};
    return at.line + 1 < static_cast<int>(lines.size()) ? TextPosition{at.line + 1, 0} : at;
}

TextPosition TextDocument::Previous(TextPosition at) const {
    if (at.column > 0) return {at.line, at.column - 1};
    return at.line > 0 ? TextPosition{at.line - 1, static_cast<int>(lines[at.line - 1].glyphs.size())} : at;
}

const StylePtr& TextDocument::StyleAt(TextPosition at) const {
    const TextLine& line = lines[at.line];
    if (line.glyphs.empty()) return line.endStyle;
    return line.glyphs[std::min<size_t>(at.column, line.glyphs.size() - 1)].style;
}

TextPosition TextDocument::Insert(TextPosition at, TextGlyph glyph) {
    std::vector<TextGlyph>& glyphs = lines[at.line].glyphs;
    glyphs.insert(glyphs.begin() + at.column, std::move(glyph));
    return {at.line, at.column + 1};
}

TextPosition TextDocument::Insert(TextPosition at, const TextDocument& text) {
    if (text.IsEmpty()) return at;
    const auto& added = text.lines;
    std::vector<TextGlyph>& first = lines[at.line].glyphs;
    std::vector<TextGlyph> tail(first.begin() + at.column, first.end());
    first.resize(at.column);
    first.insert(first.end(), added[0].glyphs.begin(), added[0].glyphs.end());
    if (first.empty()) lines[at.line].endStyle = added[0].endStyle;
    const TextAlignment alignment = lines[at.line].alignment;
    lines.insert(lines.begin() + at.line + 1, added.begin() + 1, added.end());

    const int last = at.line + static_cast<int>(added.size()) - 1;
    lines[last].alignment = alignment;
    std::vector<TextGlyph>& end = lines[last].glyphs;
    const int column = static_cast<int>(end.size());
    end.insert(end.end(), tail.begin(), tail.end());
    return {last, column};
}

TextPosition TextDocument::SplitLine(TextPosition at) {
    const StylePtr style = StyleAt(at);
    TextLine rest = lines[at.line];
    rest.glyphs.erase(rest.glyphs.begin(), rest.glyphs.begin() + at.column);
    rest.endStyle = lines[at.line].endStyle = style;
    lines[at.line].glyphs.resize(at.column);
    lines.insert(lines.begin() + at.line + 1, std::move(rest));
    return {at.line + 1, 0};
}

void TextDocument::Erase(TextPosition from, TextPosition to) {
    const StylePtr style = StyleAt(from);
    std::vector<TextGlyph>& kept = lines[from.line].glyphs;
    const std::vector<TextGlyph>& last = lines[to.line].glyphs;
    std::vector<TextGlyph> tail(last.begin() + to.column, last.end());
    kept.resize(from.column);
    kept.insert(kept.end(), tail.begin(), tail.end());
    lines[from.line].endStyle = style;
    lines.erase(lines.begin() + from.line + 1, lines.begin() + to.line + 1);
}

TextDocument TextDocument::Copy(TextPosition from, TextPosition to) const {
    TextDocument copy(StyleAt(from));
    copy.backColour = backColour;
    copy.tabStops = tabStops;
    copy.lines.assign(lines.begin() + from.line, lines.begin() + to.line + 1);
    copy.lines.back().glyphs.resize(to.column);
    copy.lines[0].glyphs.erase(copy.lines[0].glyphs.begin(), copy.lines[0].glyphs.begin() + from.column);
    return copy;
}

void TextDocument::Apply(TextPosition from, TextPosition to, const GlyphInfo& info) {
    auto restyle =
        StyleChanger([&info](const TextStyle& style) { return info.CopyWithChangedAttributes(style); });
    for (int index = from.line; index <= to.line; index++) {
        TextLine& line = lines[index];
        if (info.changed & GI_ALIGNMENT) line.alignment = info.alignment;
        const size_t first = index == from.line ? from.column : 0;
        const size_t last = index == to.line ? to.column : line.glyphs.size();
        for (size_t i = first; i < last; i++) restyle(line.glyphs[i].style);
        if (line.glyphs.empty()) restyle(line.endStyle);
    }
}

void TextDocument::ScaleLetters(double factor) {
    auto scale = StyleChanger([factor](const TextStyle& style) { return ScaledStyle(style, factor); });
    for (TextLine& line : lines) {
        for (TextGlyph& glyph : line.glyphs) scale(glyph.style);
        scale(line.endStyle);
    }
}

WString TextDocument::PlainText() const {
    std::u16string text;
    for (const TextLine& line : lines) {
        if (&line != &lines[0]) text += u'\n';
        for (const TextGlyph& glyph : line.glyphs) AppendUtf16(text, glyph.character);
    }
    return text;
}

size_t TextDocument::CharacterCount() const {
    size_t count = lines.size() - 1;
    for (const TextLine& line : lines) count += line.glyphs.size();
    return count;
}

bool TextDocument::HasObjectTexture() const {
    const auto isFilled = [](const TextGlyph& glyph) { return !glyph.style->textureName.IsEmpty(); };
    return std::ranges::any_of(
        lines, [&](const TextLine& line) { return std::ranges::any_of(line.glyphs, isFilled); });
}

} // namespace ambrel
