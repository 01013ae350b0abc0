#include "editor/import/SlideText.h"

#include "engine/display/text/LineWalk.h"
#include "engine/display/text/TextLayout.h"
#include "engine/display/text/TextMarkup.h"

#include <algorithm>

namespace ambrel {

namespace {

StylePtr MakeStyle(const WString& face, int size, const Colour& colour) {
    TextStyle style = StartStyle(face, size);
    style.textColour = colour;
    return GetSharedStyle(style);
}

class Layouter {
public:
    Layouter(const SlideText& text, int width)
        : text_(text), width_(width), document_(MakeStyle({}, 0, {255, 255, 255})) {
        document_.lines.clear();
    }

    TextDocument Run() {
        size_t run = 0;
        size_t paragraph = 0;
        StylePtr style = StyleOf(run);
        bool startsParagraph = true;
        for (size_t i = 0; i < text_.characters.Length(); ++i) {
            while (run + 1 < text_.runs.size() && text_.runs[run + 1].start <= i) style = StyleOf(++run);
            const char16_t unit = text_.characters[i];
            if (startsParagraph && unit != u'\n') {
                while (paragraph + 1 < text_.paragraphs.size() && text_.paragraphs[paragraph + 1].start <= i)
                    ++paragraph;
                BeginParagraph(text_.paragraphs[paragraph].bullet, text_.runs[run]);
            }
            startsParagraph = unit == u'\n';
            if (unit != u'\n' && unit != u'\v') {
                line_.glyphs.push_back({unit, style});
                continue;
            }
            EndLine(style);
            if (unit == u'\v') Indent(style);
        }
        EndLine(style);
        return std::move(document_);
    }

private:
    StylePtr StyleOf(size_t number) const {
        const SlideTextRun& run = text_.runs[number];
        return MakeStyle(run.face, run.size, run.colour);
    }

    /// Adds the bullet. Its size and colour depend on `run`, the format of the first letter.
    void BeginParagraph(const SlideBullet& bullet, const SlideTextRun& run) {
        hasBullet_ = bullet.character != 0;
        if (!hasBullet_) return;
        const StylePtr style =
            MakeStyle(bullet.face.IsEmpty() ? run.face : bullet.face,
                      std::max(1, run.size * bullet.size / 100), bullet.colour.value_or(run.colour));
        line_.glyphs = {{bullet.character, style}, {U'\t', style}};
    }
    /// Indents further lines of a paragraph, so that they begin below its first letter.
    void Indent(const StylePtr& style) {
        if (hasBullet_) line_.glyphs = {{U'\t', style}};
    }

    int WidthToNextCharacter(const TextGlyph& glyph, int x) const {
        if (glyph.character == U'\t') return PositionAfterTab(document_.tabStops, *glyph.style, x) - x;
        return glyph.style->Font().GetCharacterData(glyph.character).WidthToNextCharacter() +
               glyph.style->spacing;
    }

    void EndLine(const StylePtr& style) {
        size_t space = 0; // last space at which the line can be broken
        int x = 0;
        for (size_t i = 0; i < line_.glyphs.size(); ++i) {
            const TextGlyph& glyph = line_.glyphs[i];
            if (glyph.character == U' ') space = i;
            x += WidthToNextCharacter(glyph, x);
            if (x <= width_ || space == 0 || glyph.character == U' ') continue;
            TextLine rest;
            rest.glyphs.assign(line_.glyphs.begin() + static_cast<ptrdiff_t>(space) + 1, line_.glyphs.end());
            line_.glyphs.resize(space);
            Push(style);
            line_ = std::move(rest);
            if (hasBullet_) line_.glyphs.insert(line_.glyphs.begin(), {U'\t', style});
            i = SIZE_MAX; // `++i` makes this 0, the start of the new line
            space = 0;
            x = 0;
        }
        Push(style);
    }

    void Push(const StylePtr& style) {
        line_.endStyle = style;
        line_.alignment = text_.alignment;
        document_.lines.push_back(std::move(line_));
        line_ = {};
    }

    const SlideText& text_;
    const int width_;
    TextDocument document_;
    TextLine line_;
    bool hasBullet_ = false;
};

} // namespace

LaidOutText LayOutSlideText(const SlideText& text, int boxWidth) {
    const TextDocument document = Layouter(text, boxWidth).Run();
    const TextLayout layout(document);
    return {GetFormattedString(document), layout.Width(), layout.Height()};
}

} // namespace ambrel
