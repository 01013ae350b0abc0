#include "engine/display/text/TextLayout.h"

#include "engine/display/text/LineWalk.h"
#include "engine/display/text/TextMarkup.h"

#include <algorithm>

namespace ambrel {

namespace {

/// Collects what the styles of one line ask of its height.
class LineHeight {
public:
    explicit LineHeight(LineLayout& line) : line_(line) {}

    void Add(const TextStyle& style, const FontEntry& font) {
        const int rim = style.outline ? style.outlineWidth : 0;
        line_.baseline = std::max(line_.baseline, font.ascent + rim);
        below_ = std::max(below_, font.height - font.ascent + 1 + rim);
    }

    /// Bars lie by the lowest letter's rule, so that one bar runs through a word of several sizes.
    void AddBars(const TextStyle& style, const FontEntry& font) {
        const int top = line_.baseline - font.ascent;
        if (style.underline) {
            line_.underlineY = std::max(line_.underlineY, top + font.underlineY);
            line_.underlineThickness = std::max(line_.underlineThickness, font.underlineThickness);
        }
        if (style.strike) {
            line_.strikeY = std::max(line_.strikeY, top + font.strikeoutY);
            line_.strikeThickness = std::max(line_.strikeThickness, font.strikeoutThickness);
        }
    }

    void MakeRoomForBars(const TextStyle& style) {
        const int rim = style.outline ? style.outlineWidth : 0;
        if (style.underline)
            bars_ =
                std::max(bars_, style.underlineOffset + line_.underlineY + line_.underlineThickness + rim);
        if (style.strike)
            bars_ = std::max(bars_, style.strikeOffset + line_.strikeY + line_.strikeThickness + rim);
    }

    void Finish() { line_.height = std::max(line_.baseline + below_, bars_); }

private:
    LineLayout& line_;
    int below_ = 0;
    int bars_ = 0;
};

template <typename Visit>
void EachStyle(const TextLine& line, Visit visit) {
    const TextStyle* last = nullptr;
    for (const TextGlyph& glyph : line.glyphs)
        if (glyph.character != U'\t' && glyph.style.get() != last) visit(*(last = glyph.style.get()));
    if (!last) visit(line.glyphs.empty() ? *line.endStyle : *line.glyphs[0].style);
}

void MeasureHeight(const TextLine& line, LineLayout& layout) {
    LineHeight height(layout);
    EachStyle(line, [&](const TextStyle& style) { height.Add(style, style.Font()); });
    if (!line.glyphs.empty()) {
        EachStyle(line, [&](const TextStyle& style) { height.AddBars(style, style.Font()); });
        EachStyle(line, [&](const TextStyle& style) { height.MakeRoomForBars(style); });
    }
    height.Finish();
}

} // namespace

TextLayout::TextLayout(const TextDocument& document, const Options& options) : options_(options) {
    int shadowLeft = 0, shadowTop = 0;
    lines_.reserve(document.lines.size());
    for (const TextLine& line : document.lines) {
        LineLayout& placed = lines_.emplace_back();
        MeasureHeight(line, placed);
        int inkEnd = 0, shadowBottom = 0;
        const int penEnd = WalkLine(document, line, 0, options.password, [&](const PlacedGlyph& glyph) {
            int end = glyph.x + glyph.data.a + glyph.data.b;
            if (glyph.style.shadow) {
                if (glyph.index == 0) shadowLeft = std::max<int>(shadowLeft, -glyph.style.shadowX);
                if (lines_.size() == 1) shadowTop = std::max<int>(shadowTop, -glyph.style.shadowY);
                shadowBottom = std::max<int>(shadowBottom, glyph.style.shadowY);
                end += std::max<int>(glyph.style.shadowX, 0);
            }
            inkEnd = std::max(inkEnd, end);
        });
        placed.width = std::max(penEnd, inkEnd);
        placed.y = lines_.size() > 1 ? lines_[lines_.size() - 2].y + lines_[lines_.size() - 2].height : 0;
        width_ = std::max(width_, placed.width);
        height_ = std::max(height_, placed.y + placed.height + shadowBottom);
    }
    width_ += shadowLeft;
    height_ += shadowTop;

    const int box = options.width > 0 ? options.width : width_;
    for (size_t i = 0; i < lines_.size(); i++) {
        const int room = box - lines_[i].width - shadowLeft;
        lines_[i].x = shadowLeft + room * static_cast<int>(document.lines[i].alignment) / 2;
        lines_[i].y += shadowTop;
    }
}

std::vector<int> TextLayout::PenPositions(const TextDocument& document, int line) const {
    std::vector<int> positions;
    positions.reserve(document.lines[line].glyphs.size() + 1);
    const int end = WalkLine(document, document.lines[line], lines_[line].x, options_.password,
                             [&](const PlacedGlyph& glyph) { positions.push_back(glyph.x); });
    positions.push_back(end);
    return positions;
}

int TextLayout::LineAt(int y) const {
    const auto below = std::find_if(lines_.begin(), lines_.end(),
                                    [y](const LineLayout& line) { return y < line.y + line.height; });
    return static_cast<int>(std::min<size_t>(below - lines_.begin(), lines_.size() - 1));
}

TextPosition TextLayout::FindGlyph(const TextDocument& document, int x, int y) const {
    const int line = LineAt(y);
    const std::vector<int> pens = PenPositions(document, line);
    size_t column = 0;
    while (column + 1 < pens.size() && 2 * x >= pens[column] + pens[column + 1]) column++;
    return {line, static_cast<int>(column)};
}

void MeasureFormattedText(const WString& text, int& width, int& height, const WString& face, int size) {
    const TextLayout layout(ReadCaption(text, face, size));
    width = layout.Width();
    height = layout.Height();
}

} // namespace ambrel
