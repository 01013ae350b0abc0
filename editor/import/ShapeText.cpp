#include "editor/import/ShapeText.h"

#include "editor/import/TextProperties.h"
#include "platform/FontFaces.h"

#include <algorithm>
#include <set>

namespace ambrel {

namespace {

/// Kind of a text on a slide, as stored in the header of the text.
enum class TextKind : uint32_t {
    Title = 0,
    Body = 1,
    CentredBody = 5,
    CentredTitle = 6,
    HalfBody = 7,
    QuarterBody = 8
};

struct StoredText {
    TextKind kind{};
    WString characters;
    SlideRecord properties;
};

/// Reads the text with the index `number`. `records` contains a header for each text, followed by its other
/// records.
StoredText ReadText(std::span<const SlideRecord> records, size_t number) {
    StoredText text;
    size_t headers = 0;
    for (const SlideRecord& record : records) {
        if (record.type == record::TextHeader && headers++ > number) break;
        if (headers != number + 1) continue;
        if (record.type == record::TextHeader) text.kind = static_cast<TextKind>(record.Get<uint32_t>(0));
        if (record.type == record::StyleTextProperties) text.properties = record;
        const size_t unitSize = record.type == record::TextChars   ? 2
                                : record.type == record::TextBytes ? 1
                                                                   : 0;
        if (unitSize == 0) continue;
        for (size_t at = 0; at + unitSize <= record.data.size(); at += unitSize) {
            const char16_t unit = unitSize == 2 ? record.Get<char16_t>(at) : record.Get<uint8_t>(at);
            text.characters += unit == u'\r' ? u'\n' : unit;
        }
    }
    return text;
}

/// Default style for one kind of text, stored in the slide master.
struct MasterStyle {
    ParagraphProperties paragraph;
    LetterProperties letters;
    int usualSize = 24;
};

MasterStyle ReadMasterStyle(const SlideRecord& master, TextKind kind) {
    const bool isTitle = kind == TextKind::Title || kind == TextKind::CentredTitle;
    const bool isBody = kind == TextKind::Body || kind == TextKind::CentredBody ||
                        kind == TextKind::HalfBody || kind == TextKind::QuarterBody;
    // Number of the text's style in the slide master: 0 for titles, 1 for body texts, 4 for text boxes and
    // texts in drawn shapes.
    const uint32_t number = isTitle ? 0 : isBody ? 1 : 4;
    const SlideRecord styles = master.FindChildRecord(record::MasterTextStyle, number);
    PropertyReader reader(styles);
    const bool hasLevels = reader.Read<uint16_t>() > 0;
    MasterStyle style{.paragraph = {}, .letters = {}, .usualSize = isTitle ? 44 : isBody ? 32 : 24};
    if (hasLevels) {
        style.paragraph = reader.ReadParagraphProperties();
        style.letters = reader.ReadLetterProperties();
    } else if (isTitle) {
        style.paragraph.alignment = 1;
    }
    return style;
}

class TextBuilder {
public:
    TextBuilder(const ShapeContext& context, const StoredText& source)
        : context_(context), source_(source), master_(ReadMasterStyle(context.master, source.kind)) {}

    SlideText Build() {
        SlideText text;
        text.characters = source_.characters;
        constexpr TextAlignment alignments[] = {TextAlignment::Left, TextAlignment::Centre,
                                                TextAlignment::Right};
        const int alignment = master_.paragraph.alignment.value_or(0);
        if (alignment >= 0 && alignment < 3) text.alignment = alignments[alignment];

        // Number of characters to which the following properties apply. It includes an invisible character at
        // the end of the text.
        const size_t length = source_.characters.Length() + 1;
        PropertyReader reader(source_.properties);
        ForEachRun(reader, length, [&](size_t start) {
            // Skip the indentation level of the paragraph.
            reader.Read<uint16_t>();
            text.paragraphs.push_back({start, MakeBullet(reader.ReadParagraphProperties())});
        });
        ForEachRun(reader, length,
                   [&](size_t start) { text.runs.push_back(MakeRun(start, reader.ReadLetterProperties())); });
        if (text.paragraphs.empty()) text.paragraphs.push_back({0, MakeBullet({})});
        if (text.runs.empty()) text.runs.push_back(MakeRun(0, {}));
        return text;
    }

private:
    template <class Take>
    static void ForEachRun(PropertyReader& reader, size_t length, Take take) {
        for (size_t start = 0; start < length && !reader.IsAtEnd();) {
            const uint32_t count = reader.Read<uint32_t>();
            take(start);
            if (count == 0) break;
            start += count;
        }
    }

    WString Face(int number) const {
        const bool isKnown = number >= 0 && static_cast<size_t>(number) < context_.faces.size();
        return isKnown ? context_.faces[number] : WString();
    }

    SlideTextRun MakeRun(size_t start, const LetterProperties& own) const {
        const LetterProperties& master = master_.letters;
        constexpr StoredColour TextOfScheme{.index = 1};
        constexpr int LargestSize = 400;
        const int size = own.size.value_or(master.size.value_or(master_.usualSize));
        return {start, Face(own.font.value_or(master.font.value_or(0))), std::clamp(size, 1, LargestSize),
                own.colour.value_or(master.colour.value_or(TextOfScheme)).In(context_.scheme)};
    }

    SlideBullet MakeBullet(const ParagraphProperties& own) const {
        const ParagraphProperties& master = master_.paragraph;
        if (!own.hasBullet.value_or(master.hasBullet.value_or(false))) return {};
        const auto pick = [&](auto member) { return own.*member ? own.*member : master.*member; };
        SlideBullet bullet{.character = pick(&ParagraphProperties::bulletCharacter).value_or(u'\u2022')};
        if (const auto font = pick(&ParagraphProperties::bulletFont)) bullet.face = Face(*font);
        // Size of the bullet in percent of the text size. Negative numbers are absolute sizes, which are not
        // supported.
        const int size = pick(&ParagraphProperties::bulletSize).value_or(100);
        if (size >= 25 && size <= 400) bullet.size = size;
        if (const auto colour = pick(&ParagraphProperties::bulletColour))
            bullet.colour = colour->In(context_.scheme);
        ReplaceSymbol(bullet);
        return bullet;
    }

    static bool IsInstalled(const WString& loweredFace) {
        static const std::set<WString> installed = [] {
            std::set<WString> faces;
            for (const std::string& family : platform::FontFamilies())
                faces.insert(WString::FromUtf8(family).Lowered());
            return faces;
        }();
        return installed.contains(loweredFace);
    }

    /// Replaces symbols of fonts that are not installed with a normal bullet. Otherwise, they would appear as
    /// empty boxes.
    static void ReplaceSymbol(SlideBullet& bullet) {
        const WString face = bullet.face.Lowered();
        constexpr const char* SymbolFonts[] = {"wingdings",  "webdings",   "symbol",         "marlett",
                                               "starsymbol", "opensymbol", "monotype sorts", "zapfdingbats"};
        const bool isSymbol = (bullet.character >= 0xF000 && bullet.character <= 0xF0FF) ||
                              std::ranges::any_of(SymbolFonts, [&face](const char* name) {
                                  // Only compare the beginning of the font name, because "Wingdings 2" and
                                  // "Wingdings 3" contain symbols, too.
                                  return face.StartsWith(WString(name).View());
                              });
        if (!isSymbol || IsInstalled(face)) return;
        bullet = {.character = u'\u2022', .colour = bullet.colour};
    }

    const ShapeContext& context_;
    const StoredText& source_;
    const MasterStyle master_;
};

} // namespace

std::optional<SlideText> ReadShapeText(const SlideRecord& textBox, const ShapeContext& context) {
    const SlideRecord reference = textBox.FindChildRecord(record::OutlineTextRef);
    const StoredText source = reference.data.empty() ? ReadText(textBox.ChildRecords(), 0)
                                                     : ReadText(context.outline, reference.Get<uint32_t>(0));
    if (source.characters.IsEmpty()) return {};
    return TextBuilder(context, source).Build();
}

} // namespace ambrel
