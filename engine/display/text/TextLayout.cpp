/*
 * Turns a formatted text into lines placed on the screen, and converts between text positions and
 * pixels in both directions. The constructor goes through the lines of the document, finds out
 * where each screen line ends, measures it and stacks it under the one before; Align then sets the
 * horizontal positions. The layout keeps numbers, not the document. Functions that need glyphs
 * therefore take the document again and walk the line with the same VisitLineGlyphs that measured
 * it, so that both agree.
 */
#include "engine/display/text/TextLayout.h"

#include "engine/display/text/LineWalk.h"
#include "engine/display/text/TextMarkup.h"
#include "engine/display/text/WordBreaks.h"

#include <algorithm>

namespace ambrel {

namespace {

/// Calculates the height of a line, and where its underline and strikethrough are drawn. Takes all styles
/// into account that occur in the line.
class LineHeight {
public:
    explicit LineHeight(LineLayout& line) : line_(line) {}

    // Extends the space above and below the baseline separately, so that fonts of different sizes
    // stand on one baseline. With ascent 12, height 15 and an outline of 2, the baseline is at
    // least 14 and below_ at least 15 - 12 + 1 + 2 = 6.
    void Add(const TextStyle& style, const FontEntry& font) {
        const int rim = style.outline ? style.outlineWidth : 0;
        line_.baseline = std::max(line_.baseline, font.ascent + rim);
        below_ = std::max(below_, font.height - font.ascent + 1 + rim);
    }

    /// Calculates the positions of underline and strikethrough. If font sizes differ, uses the lowest
    /// position and the largest thickness, so that the line is straight.
    void AddBars(const TextStyle& style, const FontEntry& font) {
        // Top of this font within the line. Only correct after Add has seen all styles, because a
        // taller font moves the baseline down.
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

    // The offsets belong to single styles and are added to the common position of the bars. So
    // AddBars must be finished for all styles before this is called.
    void MakeRoomForBars(const TextStyle& style) {
        const int rim = style.outline ? style.outlineWidth : 0;
        if (style.underline)
            bars_ =
                std::max(bars_, style.underlineOffset + line_.underlineY + line_.underlineThickness + rim);
        if (style.strike)
            bars_ = std::max(bars_, style.strikeOffset + line_.strikeY + line_.strikeThickness + rim);
    }

    // below_ counts from the baseline, but bars_ from the top of the line, so only below_ is added
    // to the baseline.
    void Finish() { line_.height = std::max(line_.baseline + below_, bars_); }

private:
    LineLayout& line_;
    int below_ = 0;
    int bars_ = 0;
};

using Glyphs = std::span<const TextGlyph>;

/// Calls `visit` for the style of each part of a line. `withTabs` tells whether the styles of tabs are
/// included: tabs can be underlined, but do not affect the height of a line.
template <typename Visit>
void EachStyle(Glyphs glyphs, bool withTabs, Visit visit) {
    // Compares addresses, so a run of glyphs that share a style is visited once. A style that
    // occurs again later is visited again, which does not matter because the callers only
    // calculate maxima.
    const TextStyle* last = nullptr;
    for (const TextGlyph& glyph : glyphs)
        if ((withTabs || glyph.character != U'\t') && glyph.style.get() != last)
            visit(*(last = glyph.style.get()));
}

void MeasureHeight(Glyphs glyphs, const TextStyle& ifNone, LineLayout& layout) {
    LineHeight height(layout);
    EachStyle(glyphs, false, [&](const TextStyle& style) { height.Add(style, style.Font()); });
    // The baseline is still 0 if the line is empty or consists of tabs. The style at its start
    // then determines the height.
    if (layout.baseline == 0) height.Add(ifNone, ifNone.Font());
    EachStyle(glyphs, true, [&](const TextStyle& style) { height.AddBars(style, style.Font()); });
    EachStyle(glyphs, true, [&](const TextStyle& style) { height.MakeRoomForBars(style); });
    height.Finish();
}

int InkEnd(const PlacedGlyph& glyph) {
    // A shadow to the left does not move the right edge, so a negative offset counts as 0.
    const int shadow = glyph.style.shadow ? std::max<int>(glyph.style.shadowX, 0) : 0;
    return glyph.x + glyph.data.a + glyph.data.b + shadow;
}

/// Returns by how many pixels shadows extend beyond the left edge of the text.
int ShadowLeft(const TextDocument& document) {
    // Checks all glyphs, because it is not known before wrapping which of them will start a line.
    // A shadowX of -3 counts as 3 pixels.
    int left = 0;
    for (const TextLine& line : document.lines)
        for (const TextGlyph& glyph : line.glyphs)
            if (glyph.style->shadow) left = std::max<int>(left, -glyph.style->shadowX);
    return left;
}

/// Returns the line break from the list `breaks` for the line on the screen that begins at `first`. If the
/// calculated line break `found` continues at the same character, returns `found`.
LineBreak BreakAt(const std::vector<TextPosition>& breaks, const TextLine& line, TextPosition first,
                  const LineBreak& found) {
    // Needs a sorted list. Only a break behind `first` is accepted, so that the next line starts
    // further on and the loop in the constructor ends.
    const auto place = std::upper_bound(breaks.begin(), breaks.end(), first);
    const bool isBroken = place != breaks.end() && place->line == first.line;
    const int next = isBroken ? place->column : static_cast<int>(line.glyphs.size());
    if (found.next == next) return found;
    // Blanks in front of the break are not visible: for "ab  cd" with a break at 4, `end` goes
    // back to 2.
    int end = next;
    while (isBroken && end > first.column && IsLineBreakBlank(line.glyphs[end - 1].character)) --end;
    return {end, next};
}

} // namespace

LineBreak FindLineBreak(const TextDocument& document, const TextLine& line, int first, int width,
                        char32_t password) {
    const int size = static_cast<int>(line.glyphs.size());
    // Result if all remaining characters fit into the line. Spaces at its end may exceed the width.
    LineBreak last{size, size};
    // Last position before the current character at which the line can be broken.
    LineBreak found{first, first};
    VisitLineGlyphs(document, line, first, size, 0, password, [&](const PlacedGlyph& glyph) {
        // Ink and shadow can reach beyond the pen position, so both must fit.
        const bool fits = std::max(glyph.next, InkEnd(glyph)) <= width;
        if (IsLineBreakBlank(line.glyphs[glyph.index].character)) {
            // Only the first blank of a run sets the end; the others just move `next`. In "ab
            // cd", the blanks at 2 and 3 result in end 2 and next 4.
            if (found.next != glyph.index) found.end = glyph.index;
            found.next = glyph.index + 1;
            // Counts if only blanks follow. If a visible character is too far right later, `last`
            // is replaced.
            if (!fits && last.end == size) last.end = glyph.index;
            return true;
        }
        // A break behind a soft hyphen is only possible if a visible hyphen fits there.
        if (glyph.character == SoftHyphen &&
            glyph.x + glyph.font.GetCharacterData(U'-').WidthToNextCharacter() <= width)
            found = {glyph.index + 1, glyph.index + 1};
        else if (glyph.index > first && CanBreakBefore(line, glyph.index))
            found = {glyph.index, glyph.index};
        // The first character is accepted even if it is too wide. Otherwise, the line would stay
        // empty and wrapping would not advance.
        if (fits || glyph.index == first) return true;
        last = found.end > first ? found : LineBreak{glyph.index, glyph.index};
        return false;
    });
    return last;
}

TextLayout::TextLayout(const TextDocument& document, const Options& options) : options_(options) {
    int shadowLeft = 0, shadowTop = 0;
    const auto place = [&](TextPosition first, int end) {
        const TextLine& line = document.lines[first.line];
        // Must be read before emplace_back, because back() is the new line afterwards.
        const int y = lines_.empty() ? 0 : lines_.back().y + lines_.back().height;
        LineLayout& placed = lines_.emplace_back();
        placed.first = first;
        placed.end = end;
        placed.y = y;
        MeasureHeight(Glyphs(line.glyphs).subspan(first.column, end - first.column), *document.StyleAt(first),
                      placed);
        int inkEnd = 0, inkTop = 0, inkBottom = 0, shadowBottom = 0;
        const auto measure = [&](const PlacedGlyph& glyph) {
            if (glyph.style.shadow) {
                // Only the first glyph of a line needs room for a shadow on the left, and only the
                // first line needs room at the top.
                if (glyph.index == first.column) shadowLeft = std::max<int>(shadowLeft, -glyph.style.shadowX);
                if (lines_.size() == 1) shadowTop = std::max<int>(shadowTop, -glyph.style.shadowY);
                shadowBottom = std::max<int>(shadowBottom, glyph.style.shadowY);
            }
            inkEnd = std::max(inkEnd, InkEnd(glyph));
            const int top = placed.baseline - glyph.font.ascent + glyph.data.top;
            inkTop = std::min(inkTop, top);
            inkBottom = std::max(inkBottom, top + glyph.data.rows);
        };
        const int penEnd = VisitLineGlyphs(document, line, first.column, end, 0, options.password, measure);
        placed.width = std::max(penEnd, inkEnd);
        if (lines_.size() == 1) above_ = -inkTop;
        // Each line overwrites this value, so that of the last line remains. It is negative if the
        // ink ends above the bottom of the line; TextOverhangHeight() then ignores it.
        below_ = inkBottom - placed.height;
        width_ = std::max(width_, placed.width);
        height_ = std::max(height_, placed.y + placed.height + shadowBottom);
    };

    lines_.reserve(document.lines.size());
    // Keeps room for shadows on the left: a wrap of 200 and a shadowX of -3 leave 197. The result
    // is at least 1, because 0 would switch wrapping off.
    const int wrap = options.wrap > 0 ? std::max(options.wrap - ShadowLeft(document), 1) : 0;
    for (int line = 0; line < static_cast<int>(document.lines.size()); line++) {
        const int size = static_cast<int>(document.lines[line].glyphs.size());
        int first = 0;
        // Runs at least once, so that an empty line of the text also gets a line on the screen.
        do {
            LineBreak found =
                wrap ? FindLineBreak(document, document.lines[line], first, wrap, options.password)
                     : LineBreak{size, size};
            if (options.breaks) found = BreakAt(*options.breaks, document.lines[line], {line, first}, found);
            place({line, first}, found.end);
            first = found.next;
        } while (first < size);
    }
    // The list belongs to the caller and is not needed after the constructor.
    options_.breaks = nullptr;
    width_ += shadowLeft;
    height_ += shadowTop;

    // The lines were stacked from 0, without the shadow at the top. Align comes last because it
    // needs the final width_ and shadowLeft_.
    for (LineLayout& line : lines_) line.y += shadowTop;
    shadowLeft_ = shadowLeft;
    Align(document);
}

void TextLayout::SetAlignmentWidth(const TextDocument& document, int width) {
    if (width == options_.width) return;
    options_.width = width;
    Align(document);
}

void TextLayout::Align(const TextDocument& document) {
    const int box = options_.width > 0 ? options_.width : width_;
    for (LineLayout& line : lines_) {
        const int room = box - line.width - shadowLeft_;
        // The alignment counts as 0, 1 or 2 halves of the free room. With a box of 100, a line
        // width of 40 and a left shadow of 4, the room is 56 and `x` is 4, 32 or 60. The room is
        // negative if the line is wider than the box.
        line.x = shadowLeft_ + room * static_cast<int>(document.lines[line.first.line].alignment) / 2;
    }
}

// Finds the last line that starts at or before the position. Blanks skipped at a line break thus
// belong to the line before them.
int TextLayout::LineIndexOfPosition(TextPosition position) const {
    const auto behind = std::upper_bound(
        lines_.begin(), lines_.end(), position,
        [](const TextPosition& wanted, const LineLayout& line) { return wanted < line.first; });
    return static_cast<int>(behind - lines_.begin()) - 1;
}

TextPosition TextLayout::EndOfLine(int line) const {
    const LineLayout& placed = lines_[line];
    TextPosition end{placed.first.line, placed.end};
    // If a word is broken at the end of this line, the position after its last letter is the start of the
    // next line. So go back by one letter.
    if (LineIndexOfPosition(end) != line) end.column--;
    return end;
}

int TextLayout::CharacterX(const TextDocument& document, TextPosition position) const {
    const int line = LineIndexOfPosition(position);
    const std::vector<int> pens = CharacterPositions(document, line);
    // There is no pen position for skipped blanks, so they get the end of the line.
    return pens[std::min<size_t>(position.column - lines_[line].first.column, pens.size() - 1)];
}

// Returns one more entry than there are visible characters: the last is the pen position behind
// the line. So the result is never empty.
std::vector<int> TextLayout::CharacterPositions(const TextDocument& document, int line) const {
    const LineLayout& placed = lines_[line];
    std::vector<int> positions;
    positions.reserve(placed.end - placed.first.column + 1);
    const int end = VisitLineGlyphs(document, document.lines[placed.first.line], placed.first.column,
                                    placed.end, placed.x, options_.password,
                                    [&](const PlacedGlyph& glyph) { positions.push_back(glyph.x); });
    positions.push_back(end);
    return positions;
}

// A point above the text gives the first line, a point below it the last.
int TextLayout::LineIndexAtY(int y) const {
    const auto below = std::find_if(lines_.begin(), lines_.end(),
                                    [y](const LineLayout& line) { return y < line.y + line.height; });
    return static_cast<int>(std::min<size_t>(below - lines_.begin(), lines_.size() - 1));
}

TextPosition TextLayout::NearestTextPosition(const TextDocument& document, int x, int y) const {
    const int line = LineIndexAtY(y);
    const std::vector<int> pens = CharacterPositions(document, line);
    // Moves on once `x` reaches the middle of a character. With pens 0, 10 and 30, x = 19 gives
    // column 1 and x = 20 gives column 2. Doubling `x` avoids rounding.
    size_t column = 0;
    while (column + 1 < pens.size() && 2 * x >= pens[column] + pens[column + 1]) column++;
    TextPosition found = lines_[line].first;
    found.column += static_cast<int>(column);
    // Behind a word broken at the end of the line, the position would otherwise be in the next
    // line.
    return std::min(found, EndOfLine(line));
}

// Copies the document first to keep its other settings, such as tab stops. Blanks skipped at line
// breaks are missing in the result.
TextDocument WithWrappedLinesSplit(const TextDocument& document, const TextLayout& layout) {
    TextDocument seen = document;
    seen.lines.clear();
    for (const LineLayout& line : layout.Lines()) {
        const TextLine& whole = document.lines[line.first.line];
        const auto glyphs = whole.glyphs.begin();
        seen.lines.push_back(
            {{glyphs + line.first.column, glyphs + line.end}, document.StyleAt(line.first), whole.alignment});
    }
    return seen;
}

void MeasureFormattedText(const WString& text, int& width, int& height, const WString& face, int size) {
    // The document only exists during this statement. That is enough, because the size is read
    // from the layout alone.
    const TextLayout layout(ParseCaptionMarkup(text, face, size));
    width = layout.Width();
    height = layout.Height();
}

} // namespace ambrel
