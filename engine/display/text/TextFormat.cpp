#include "engine/display/text/TextFormat.h"

#include "platform/FontFaces.h"

#include <algorithm>

namespace ambrel {

namespace {

constexpr uint8_t Solid = platform::FontFace::Solid;
constexpr int Weights[] = {400, 100, 200, 300, 400, 500, 600, 700, 800, 900, 999};
constexpr int CharsetCount = 17;
constexpr int SymbolCharset = 14;

/// Opacity of each pixel in the picture of a character.
struct Coverage {
    int width = 0;
    int rows = 0;
    std::vector<uint8_t> levels;

    Coverage(int width, int rows) : width(width), rows(rows), levels(size_t(width) * rows) {}

    uint8_t& At(int x, int y) { return levels[size_t(y) * width + x]; }
};

Coverage Decode(const GlyphData& glyph) {
    Coverage picture(glyph.b, glyph.rows);
    for (const GlyphData::Run& run : glyph.solidRuns)
        std::fill(&picture.At(run.first, run.row), &picture.At(run.last, run.row) + 1, Solid);
    for (const GlyphData::Edge& edge : glyph.edges)
        picture.At(edge.column, edge.row) = static_cast<uint8_t>(edge.coverage);
    return picture;
}

void Encode(Coverage& picture, GlyphData& glyph) {
    glyph.b = picture.width;
    glyph.rows = picture.rows;
    for (int16_t row = 0; row < picture.rows; row++) {
        for (int16_t x = 0; x < picture.width; x++) {
            const uint8_t level = picture.At(x, row);
            if (level == 0) continue;
            if (level < Solid) {
                glyph.edges.push_back({row, x, level});
                continue;
            }
            const int16_t first = x;
            while (x + 1 < picture.width && picture.At(x + 1, row) >= Solid) x++;
            glyph.solidRuns.push_back({row, first, x});
        }
    }
}

/// Makes a character bolder: each of its pixels is repeated `right` times to the right and `down` times
/// downwards.
Coverage Spread(const Coverage& picture, int right, int down) {
    Coverage wide(picture.width + right, picture.rows + down);
    for (int y = 0; y < picture.rows; y++)
        std::copy_n(&picture.levels[size_t(y) * picture.width], picture.width, &wide.At(0, y));
    // Extends the pixels by `distance` in a few rounds. Each round combines the picture with a shifted copy
    // of itself, which doubles the distance reached so far.
    const auto rounds = [](int distance, auto takeFrom) {
        for (int reach = 1, back; reach <= distance; reach += back) {
            back = std::min(reach, distance + 1 - reach);
            takeFrom(back);
        }
    };
    const auto take = [&wide](size_t first, size_t back) {
        for (size_t i = wide.levels.size(); i-- > first;)
            wide.levels[i] = std::max(wide.levels[i], wide.levels[i - back]);
    };
    // Shift all rows together. Their pixels cannot move into the next row, because each row ends with enough
    // empty pixels.
    rounds(right, [&](int back) { take(back, back); });
    rounds(down, [&](int back) { take(size_t(back) * wide.width, size_t(back) * wide.width); });
    return wide;
}

} // namespace

FontEntry::FontEntry(std::unique_ptr<platform::FontFace> font, int pixelSize)
    : height(pixelSize), font_(std::move(font)) {
    if (!font_) return;
    const platform::FontMetrics& metrics = font_->Metrics();
    height = metrics.height;
    ascent = metrics.ascent;
    underlineY = metrics.underlineY;
    underlineThickness = metrics.underlineThickness;
    strikeoutY = metrics.strikeoutY;
    strikeoutThickness = metrics.strikeoutThickness;
}

FontEntry::FontEntry(FontEntry& base, const FontStyle& style)
    : height(base.height), ascent(base.ascent), underlineY(base.underlineY),
      underlineThickness(base.underlineThickness), strikeoutY(base.strikeoutY),
      strikeoutThickness(base.strikeoutThickness), base_(&base), style_(style) {}

FontEntry::~FontEntry() = default;

const GlyphData& FontEntry::Build(char32_t character) {
    const auto found = glyphs_.find(character);
    if (found != glyphs_.end()) return found->second;

    GlyphData glyph;
    if (base_) {
        const GlyphData& inner = base_->GetCharacterData(character);
        const int sides = style_.outline;
        const int right = sides ? 2 * sides : style_.bold;
        glyph.a = inner.a;
        glyph.c = inner.c;
        glyph.top = inner.top - sides;
        if (inner.solidRuns.empty() && inner.edges.empty()) {
            glyph.b = inner.b + right;
        } else {
            Coverage picture = Decode(inner);
            picture = Spread(picture, right, 2 * sides);
            Encode(picture, glyph);
        }
    } else if (font_) {
        platform::GlyphImage image = font_->Draw(character);
        glyph.a = image.left;
        glyph.b = image.width;
        glyph.c = image.right;
        glyph.top = image.top;
        if (!image.coverage.empty()) {
            Coverage picture(image.width, image.rows);
            picture.levels = std::move(image.coverage);
            Encode(picture, glyph);
        }
    }
    const GlyphData& stored = glyphs_.emplace(character, std::move(glyph)).first->second;
    if (character < plain_.size()) plain_[character] = &stored;
    return stored;
}

TextFormat::TextFormat(WString face, int size, int weight, int charset)
    : face_(std::move(face)), size_(size), weight_(weight), charset_(charset) {}

TextFormat::~TextFormat() = default;

FontEntry& TextFormat::GetFont(const FontStyle& style) {
    const auto found = fonts_.find(style);
    if (found != fonts_.end()) return *found->second;

    std::unique_ptr<FontEntry> made;
    if (style.outline || style.bold) {
        FontStyle inner = style;
        (style.outline ? inner.outline : inner.bold) = 0;
        made = std::make_unique<FontEntry>(GetFont(inner), style);
    } else {
        platform::FontRequest request;
        request.family = face_.ToUtf8();
        request.pixelSize = (size_ * 96 + 36) / 72;
        request.weight = Weights[weight_];
        request.italic = style.italic;
        request.symbol = charset_ == SymbolCharset;
        made = std::make_unique<FontEntry>(platform::FontFace::Open(request), request.pixelSize);
    }
    return *fonts_.emplace(style, std::move(made)).first->second;
}

const WString FontList::DefaultFace = u"Tahoma";

namespace {
std::vector<TextFormatPtr>& Fonts() {
    static std::vector<TextFormatPtr> fonts;
    return fonts;
}
} // namespace

TextFormatPtr FontList::FindOrCreateFont(const WString& face, int size, int weight, int charset) {
    WString name = face.IsEmpty() ? DefaultFace : face;
    // Remove quotes from the name of the font, because formatting codes cannot contain them.
    name.ReplaceAll(u"'", u"");
    const int points = size < 1 ? DefaultSize : std::min(size, LargestSize);
    if (weight < 1 || weight >= int(std::size(Weights))) weight = NormalWeight;
    if (charset < 1 || charset >= CharsetCount) charset = DefaultCharset;
    for (const TextFormatPtr& font : Fonts())
        if (font->Size() == points && font->Weight() == weight && font->Charset() == charset &&
            font->Face() == name)
            return font;
    return Fonts().emplace_back(std::make_shared<TextFormat>(name, points, weight, charset));
}

void FontList::FreeAll() {
    Fonts().clear();
}

} // namespace ambrel
