#include "engine/display/text/TextMarkup.h"
#include "engine/display/Bitmap.h"

#include <gmock/gmock.h>

#include <random>

namespace ambrel {

namespace {

TextDocument Read(const char* text) {
    return ConvertTextToGlyphs(text, StartStyle());
}

/// Creates random documents that use all attributes and contain the control characters of the markup.
class RandomDocument {
public:
    explicit RandomDocument(unsigned seed) : random_(seed) {}

    TextDocument Make() {
        TextDocument document(Style());
        document.backColour = AnyColour();
        if (Chance(4)) document.tabStops = TabStops(Stops());
        document.lines.resize(1 + Number(4));
        for (TextLine& line : document.lines) {
            line.alignment = TextAlignment(Number(3));
            line.endStyle = Style();
            StylePtr style = Style();
            for (int count = Number(8); count > 0; count--) {
                if (Chance(2)) style = Style();
                constexpr char32_t characters[] = {U'|', U':', U'\t', U'-', U'A',
                                                   U'0', U'é', U'\'', U'"', U'\U0001D11E'};
                line.glyphs.push_back({characters[Number(std::size(characters))], style});
            }
        }
        return document;
    }

private:
    int Number(int limit) { return std::uniform_int_distribution<int>(0, limit - 1)(random_); }
    int Between(int low, int high) { return std::uniform_int_distribution<int>(low, high)(random_); }
    bool Chance(int in) { return Number(in) == 0; }
    Colour AnyColour() { return Colour(Number(256), Number(256), Number(256)); }
    std::vector<int> Stops() {
        std::vector<int> stops;
        for (int count = Number(4); count > 0; count--) stops.push_back(Number(4096));
        return stops;
    }

    StylePtr Style() {
        constexpr const char* faces[] = {"Tahoma", "Arial", "Odd: face"};
        TextStyle style;
        style.font = FontList::FindOrCreateFont(faces[Number(3)], Between(1, 40), Number(12), Number(18));
        for (bool TextStyle::*flag :
             {&TextStyle::bold, &TextStyle::italic, &TextStyle::underline, &TextStyle::strike,
              &TextStyle::antialias, &TextStyle::outline, &TextStyle::shadow, &TextStyle::texture,
              &TextStyle::textureX, &TextStyle::textureY})
            style.*flag = Chance(2);
        style.boldLevel = uint8_t(Number(40));
        style.outlineWidth = uint8_t(Number(40));
        style.shadowX = int8_t(Between(-128, 127));
        style.shadowY = int8_t(Between(-128, 127));
        style.underlineOffset = int16_t(Between(-300, 300));
        style.strikeOffset = int16_t(Between(-300, 300));
        style.spacing = int16_t(Between(-300, 300));
        style.textColour = AnyColour();
        style.outlineColour = AnyColour();
        style.shadowColour = AnyColour();
        if (Chance(2)) style.textureName = "Actor 1:0";
        return GetSharedStyle(style);
    }

    std::mt19937 random_;
};

} // namespace

TEST(TextMarkup, WhatWasWrittenReadsBackAsTheSameDocument) {
    for (unsigned seed = 0; seed < 2000; seed++) {
        const TextDocument document = RandomDocument(seed).Make();
        if (document.IsEmpty()) continue;
        const WString markup = GetFormattedString(document);
        const TextDocument back = ConvertTextToGlyphs(markup, StartStyle("Arial", 30));
        ASSERT_EQ(back, document) << "seed " << seed << ": " << markup;
        ASSERT_EQ(GetFormattedString(back), markup);
    }
}

TEST(TextMarkup, CodesSwitchWhatFollowsThem) {
    const TextDocument document = Read("|S0101800080|BVersion|b|d:|CEDEDFF %0.2f");
    const auto& glyphs = document.lines[0].glyphs;
    ASSERT_EQ(glyphs.size(), 15u);
    EXPECT_TRUE(glyphs[0].style->bold);
    EXPECT_EQ(glyphs[0].style->shadowColour, Colour(0x80, 0, 0x80));
    EXPECT_EQ(glyphs[7].character, U'\t');
    EXPECT_FALSE(glyphs[8].style->bold);
    EXPECT_TRUE(glyphs[14].style->shadow);
    EXPECT_EQ(glyphs[14].style->textColour, Colour(0xED, 0xED, 0xFF));
}

struct Stripped {
    const char* markup;
    const char* shown;    ///< text after reading the markup
    const char* stripped; ///< result of StripFormatCodes
};

TEST(TextMarkup, NeitherReaderNorStripperTripsOverOddCodes) {
    const Stripped cases[] = {
        {"a||b", "a|b", "a|b"},
        {"end|", "end", "end"},
        {"x|5y|hz", "xyz", "x5yhz"},
        {"|FTahoma", "ahoma", "ahoma"},
        {"|F'Tahoma'12:|FX'Arial'9:9:4:ok", "ok", "ok"},
        {"|S-02-02101010neg", "neg", "neg"},
        {"|U:05under", "under", "under"},
        {"a|dc|G020,040:b", "a\tcb", "a\tcb"},
        {"|T\"no.png\"a|Y\"Actor\":1:0b|X\"no.png\":0:0c", "abc", "abc"},
        {"cut|C12", "cut", "cut"},
        {"cut|F'Ta", "cut", "cut"},
        {"cut|G020", "cut", "cut"},
    };
    for (const Stripped& each : cases) {
        EXPECT_EQ(Read(each.markup).PlainText(), WString(each.shown)) << each.markup;
        EXPECT_EQ(StripFormatCodes(each.markup), WString(each.stripped)) << each.markup;
    }
}

TEST(TextMarkup, AFontCodeNamesFaceSizeAndWeight) {
    const auto font = [](const char* text) { return Read(text).lines[0].glyphs[0].style->font; };
    EXPECT_EQ(font("|FX'Tahoma'12:9:4:x"), FontList::FindOrCreateFont("Tahoma", 12, 9));
    EXPECT_EQ(font("|FX'Tahoma'12:9:4:|F'Arial'14:x"), FontList::FindOrCreateFont("Arial", 14));
    // Files contain weight 0 if no weight was chosen.
    EXPECT_EQ(font("|FX'Tahoma'12:0:0:x"), FontList::FindOrCreateFont("Tahoma", 12));
}

TEST(TextMarkup, TheWeightOfBoldLettersIsChosenOrDependsOnTheirSize) {
    constexpr struct {
        const char* text;
        int pixels;
    } cases[] = {{"|F'Arial'110:l", 0},     {"|F'Arial'110:|Bl", 1},  {"|F'Arial'110:|L03l", 3},
                 {"|F'Arial'110:|L00l", 5}, {"|F'Arial'40:|L00l", 2}, {"|F'Arial'8:|L00l", 1}};
    const auto width = [](FontEntry& font) { return font.GetCharacterData('l').b; };
    for (const auto& [text, pixels] : cases) {
        TextStyle style = *Read(text).lines[0].glyphs[0].style;
        const int normal = width(style.font->GetFont({}));
        EXPECT_EQ(width(style.Font()), normal + pixels) << text;
        style.outline = true;
        EXPECT_EQ(width(style.FontWithoutOutline()), normal + pixels) << text;
        EXPECT_EQ(width(style.Font()), normal + pixels + 2) << text;
    }
}

TEST(TextMarkup, ATextureComesFromTheFileNamed) {
    TextureSource::Load = [](const WString& name) {
        return name == WString("brick.png") ? std::make_shared<Bitmap>() : nullptr;
    };
    const TextDocument bricks = Read("|X\"brick.png\":1:0x");
    EXPECT_TRUE(bricks.lines[0].glyphs[0].style->textureX);
    EXPECT_FALSE(bricks.HasObjectTexture());
    EXPECT_TRUE(Read("a\nb|Y\"Film\":0:0c").HasObjectTexture());
    EXPECT_THAT(GetFormattedString(Read("|X\"gone.png\":1:0x")).ToUtf8(),
                testing::HasSubstr("|X\"gone.png\":1:0"))
        << "a picture that is missing today may be back tomorrow";
    TextureSource::Load = nullptr;
}

TEST(TextMarkup, OnlyChangedAttributesAreApplied) {
    TextDocument document = Read("|F'Arial'20:|BA|F'Tahoma'9:b\nc");
    GlyphInfo info;
    info.style = StartStyle("Courier", 14);
    info.style.italic = true;
    info.alignment = TextAlignment::Right;
    info.changed = GI_FONT_SIZE | GI_ITALIC;
    document.Apply({0, 0}, {0, 2}, info);
    EXPECT_EQ(document.lines[0].alignment, TextAlignment::Left);
    info.changed |= GI_ALIGNMENT;
    document.Apply({0, 0}, {0, 2}, info);
    const auto& glyphs = document.lines[0].glyphs;
    EXPECT_EQ(glyphs[0].style->font, FontList::FindOrCreateFont("Arial", 14));
    EXPECT_EQ(glyphs[1].style->font, FontList::FindOrCreateFont("Tahoma", 14));
    EXPECT_TRUE(glyphs[1].style->italic && glyphs[1].style->bold);
    EXPECT_EQ(document.lines[0].alignment, TextAlignment::Right);
    EXPECT_FALSE(document.lines[1].glyphs[0].style->italic);
    EXPECT_EQ(document.lines[1].alignment, TextAlignment::Left);
}

} // namespace ambrel
