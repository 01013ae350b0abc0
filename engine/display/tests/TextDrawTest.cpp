#include "engine/display/Bitmap.h"
#include "engine/display/text/TextMarkup.h"
#include "engine/display/text/TextPainter.h"
#include "engine/display/text/TextPicture.h"
#include "engine/display/text/WrittenLines.h"
#include "platform/FontFaces.h"

#include <gmock/gmock.h>

#include <set>

namespace ambrel {

namespace {

struct Canvas {
    Bitmap bitmap;

    explicit Canvas(int depth = 32, const Colour& ground = Colour(0, 0, 0), int width = 200,
                    int height = 60) {
        bitmap.Create({.width = width, .height = height, .depth = depth});
        bitmap.FillRect(Rect(0, 0, width, height), ground);
    }
    std::set<uint32_t> Colours() {
        const BitmapLock lock(bitmap);
        std::set<uint32_t> colours;
        for (int y = 0; y < bitmap.GetHeight(); y++)
            for (int x = 0; x < bitmap.GetWidth(); x++)
                colours.insert(bitmap.GetPixelColour(x, y).argb & 0xFFFFFF);
        return colours;
    }
    /// Returns the smallest rectangle that contains all pixels that differ from the background.
    PixelRect Ink(uint32_t ground = 0) {
        const BitmapLock lock(bitmap);
        PixelRect ink{10000, 10000, 0, 0};
        for (int y = 0; y < bitmap.GetHeight(); y++)
            for (int x = 0; x < bitmap.GetWidth(); x++)
                if ((bitmap.GetPixelColour(x, y).argb & 0xFFFFFF) != ground)
                    ink = {std::min(ink.left, x), std::min(ink.top, y), std::max(ink.right, x + 1),
                           std::max(ink.bottom, y + 1)};
        return ink;
    }
};

PixelRect InkOf(const char* text) {
    Canvas canvas;
    canvas.bitmap.Text(40, 20, text);
    return canvas.Ink();
}

} // namespace

TEST(FontFaces, CharactersArePlacedByTheirMetrics) {
    const auto face = platform::FontFace::Open({.family = "DejaVu Sans", .pixelSize = 32});
    ASSERT_TRUE(face);
    EXPECT_EQ(face->Metrics().ascent, 30); // the font file has 1901 and 483 of 2048 units
    EXPECT_EQ(face->Metrics().height, 38);
    const platform::GlyphImage letter = face->Draw(U'H');
    EXPECT_EQ(letter.top + letter.rows, face->Metrics().ascent);
    EXPECT_EQ(letter.left + letter.width + letter.right, 24);
    EXPECT_THAT(letter.coverage, testing::Contains(platform::FontFace::Solid));
    const platform::GlyphImage blank = face->Draw(U' ');
    EXPECT_TRUE(blank.coverage.empty());
    EXPECT_EQ(blank.width, 10);
}

TEST(FontFaces, AMissingFontIsReplaced) {
    const auto file = [](const char* family) { return platform::FontFace::Open({.family = family})->File(); };
    EXPECT_EQ(file("Tahoma"), file("DejaVu Sans Condensed"));
    EXPECT_EQ(file("No such face"), file("DejaVu Sans Condensed"));
    EXPECT_EQ(file("Helvetica"), file("DejaVu Serif")) << "DejaVu Serif replaces Helvetica in these tests";
    EXPECT_THAT(platform::FontFamilies(), testing::Contains("DejaVu Sans"));
}

TEST(TextDraw, TheSizeMeasuredIsTheSizeDrawn) {
    for (const char* text : {"Quit", "jWf|IWf", "|O00FF0003Out", "|SFCFD808080shadow", "|S0504808080shadow",
                             "|p-02narrow", "a|db", "|F'Tahoma'9:small|F'Tahoma'20:big", "|Uline\ntwo"}) {
        int width = 0, height = 0;
        MeasureFormattedText(text, width, height);
        const PixelRect ink = InkOf(text);
        EXPECT_GE(ink.left, 40) << text;
        EXPECT_GE(ink.top, 20) << text;
        EXPECT_LE(ink.right, 40 + width) << text;
        EXPECT_LE(ink.bottom, 20 + height) << text;
        EXPECT_GE(ink.right, 40 + width - 4) << text;
    }
}

TEST(TextDraw, EveryDepthShowsTheSameLetters) {
    const char* text = "|CFF0000Red |C00FF00|Ugreen|u |O0000FF01|CFFFFFFrim";
    Canvas reference;
    reference.bitmap.Text(5, 5, text);
    for (const int depth : {16, 24}) {
        Canvas canvas(depth);
        canvas.bitmap.Text(5, 5, text);
        EXPECT_EQ(canvas.Ink(), reference.Ink()) << depth;
        const BitmapLock lock(canvas.bitmap), lockReference(reference.bitmap);
        for (int y = 0; y < 60; y++)
            for (int x = 0; x < 200; x++) {
                const Colour a = canvas.bitmap.GetPixelColour(x, y),
                             b = reference.bitmap.GetPixelColour(x, y);
                const int tolerance = depth == 16 ? 16 : 0;
                ASSERT_LE(std::abs(a.Red() - b.Red()) + std::abs(a.Blue() - b.Blue()), tolerance)
                    << x << "," << y;
            }
    }
}

TEST(TextDraw, TextWithoutSmoothingHasTwoColours) {
    Canvas canvas;
    canvas.bitmap.Text(5, 5, "|a|C102030Plain");
    EXPECT_THAT(canvas.Colours(), testing::ElementsAre(0u, 0x102030u));
    EXPECT_NEAR(InkOf("|aPlain").Width(), InkOf("Plain").Width(), 1);
    EXPECT_NEAR(InkOf("|aPlain").Height(), InkOf("Plain").Height(), 1);
}

TEST(TextDraw, NothingIsDrawnOutsideTheClip) {
    Canvas whole, part;
    whole.bitmap.Text(5, 5, "|O80808002|Uclipped");
    const ClipGuard clip(part.bitmap, Rect(12, 10, 20, 8));
    part.bitmap.Text(5, 5, "|O80808002|Uclipped");
    const BitmapLock lock(whole.bitmap), lockPart(part.bitmap);
    for (int y = 0; y < 60; y++)
        for (int x = 0; x < 200; x++) {
            const bool inside = x >= 12 && x < 32 && y >= 10 && y < 18;
            ASSERT_EQ(part.bitmap.GetPixel(x, y), inside ? whole.bitmap.GetPixel(x, y) : 0u) << x << "," << y;
        }
}

TEST(TextDraw, AnUnderlineRunsThroughTheWord) {
    Canvas canvas;
    canvas.bitmap.Text(5, 5, "|a|Uab |F'Tahoma'14:cd");
    const PixelRect ink = canvas.Ink();
    const BitmapLock lock(canvas.bitmap);
    bool through = false;
    for (int y = 0; y < 60; y++) {
        int length = 0;
        for (int x = ink.left; x < ink.right; x++) length += canvas.bitmap.GetPixel(x, y) != 0;
        through |= length == ink.right - ink.left;
    }
    EXPECT_TRUE(through);
}

TEST(TextDraw, ATextureFillsTheLetters) {
    auto stripes = std::make_shared<Bitmap>();
    stripes->Create({.width = 2, .height = 1, .depth = 32});
    stripes->FillRect(Rect(0, 0, 1, 1), Colour(255, 0, 0));
    stripes->FillRect(Rect(1, 0, 1, 1), Colour(0, 0, 255));
    TextureSource::Load = [&](const WString&) { return stripes; };
    Canvas repeated, stretched;
    repeated.bitmap.Text(5, 5, "|a|F'Tahoma'20:|X\"stripes\":1:1HH");
    EXPECT_THAT(repeated.Colours(), testing::ElementsAre(0u, 0xFFu, 0xFF0000u));
    stretched.bitmap.Text(5, 5, "|a|F'Tahoma'20:|X\"stripes\":0:0HH");
    EXPECT_THAT(stretched.Colours(), testing::ElementsAre(0u, 0xFF0000u));
    TextureSource::Load = nullptr;
}

TEST(TextDraw, APictureOfATextLooksTheSameOnAnyBackground) {
    const auto draw = [](Bitmap& bitmap, int x, int y) {
        bitmap.Text(x + 3, y + 3, "|O4080C002|S0303000000Picture");
    };
    TextPicture picture(100, 40, draw);
    for (const Colour& ground : {Colour(255, 255, 255), Colour(200, 30, 90)}) {
        Canvas drawn(32, ground, 100, 40), laid(32, ground, 100, 40);
        draw(drawn.bitmap, 0, 0);
        picture.DrawTextOnto(laid.bitmap, Rect(0, 0, 100, 40), 255);
        const BitmapLock lock(drawn.bitmap), lockLaid(laid.bitmap);
        for (int y = 0; y < 40; y++)
            for (int x = 0; x < 100; x++)
                ASSERT_NEAR(drawn.bitmap.GetPixelColour(x, y).Green(),
                            laid.bitmap.GetPixelColour(x, y).Green(), 4);
    }
}

TEST(TextDraw, APictureOfATextScalesAndFadesWithoutBorders) {
    TextPicture picture(60, 20, [](Bitmap& bitmap, int x, int y) { bitmap.Text(x + 3, y + 3, "White"); });
    for (const int width : {25, 60, 150}) {
        Canvas white(32, Colour(255, 255, 255)), black;
        picture.DrawTextOnto(white.bitmap, Rect(10, 5, width, 20), 128);
        EXPECT_THAT(white.Colours(), testing::ElementsAre(0xFFFFFFu)) << width;
        picture.DrawTextOnto(black.bitmap, Rect(10, 5, width, 20), 128);
        EXPECT_LE(*black.Colours().rbegin(), 0x808080u);
        EXPECT_NEAR(black.Ink().Width(), 0.55 * width, 0.15 * width);
    }
}

TEST(TextDraw, APictureOfATextMayBeLargerThanABitmap) {
    constexpr int Width = 50000;
    const std::u16string letters(Width / 10, u'W');
    TextPicture picture(Width, 40, [&](Bitmap& bitmap, int x, int y) { bitmap.Text(x, y, letters); });
    for (const double scale : {0.5, 0.003}) {
        Canvas canvas(32, Colour(0, 0, 0), 100, 40);
        // The middle of the text must be in the middle of the canvas.
        picture.DrawTextOnto(canvas.bitmap, Rect(50 - scale * Width / 2, 0, scale * Width, 40), 255);
        EXPECT_NEAR(canvas.Ink().Width(), std::min(100.0, scale * Width), 2) << scale;
    }
}

TEST(TextDraw, AMovingTextLooksTheSameAsANewOne) {
    constexpr int Width = 300, Height = 20000, Lines = 100;
    const auto draw = [](Bitmap& bitmap, int x, int y) {
        for (int line = 0; line < Lines; line++)
            bitmap.Text(x + line, y + line * Height / Lines, "|O4080C002|F'DejaVu Sans'120:" + WString(line));
    };
    for (const bool hasBackground : {false, true}) {
        const TextPicture::Options options{.overhang = 10, .hasBackground = hasBackground};
        for (const double scale : {0.9, 1.0, 1.7}) {
            TextPicture moving(Width, Height, draw, options);
            for (const double y : {55.0, 40.0, 39.2, -20.0, -300.0, -290.0, -9000.0, -9003.0}) {
                const Rect area(-20, y, Width * scale, Height * scale);
                TextPicture made(Width, Height, draw, options);
                Canvas old, fresh;
                moving.DrawTextOnto(old.bitmap, area, 200);
                made.DrawTextOnto(fresh.bitmap, area, 200);
                const BitmapLock lock(old.bitmap), lockFresh(fresh.bitmap);
                for (int row = 0; row < 60; row++)
                    ASSERT_TRUE(std::equal(old.bitmap.GetPixelAddress(0, row),
                                           old.bitmap.GetPixelAddress(200, row),
                                           fresh.bitmap.GetPixelAddress(0, row)))
                        << scale << " " << y << " " << row;
            }
        }
    }
}

TEST(TextDraw, OnlyNewRowsOfAMovingTextAreDrawn) {
    for (const bool hasObjectTexture : {false, true}) {
        Colour colour(255, 0, 0);
        const auto draw = [&](Bitmap& bitmap, int, int) { bitmap.FillRect(Rect(0, 0, 1000, 1000), colour); };
        TextPicture picture(200, 30000, draw, {.hasObjectTexture = hasObjectTexture});
        Canvas canvas;
        picture.DrawTextOnto(canvas.bitmap, Rect(0, 0, 200, 30000), 255);
        colour = Colour(0, 255, 0);
        picture.DrawTextOnto(canvas.bitmap, Rect(0, -10, 200, 30000), 255);
        EXPECT_EQ(canvas.Colours().size(), hasObjectTexture ? 1u : 2u);
        colour = Colour(0, 0, 255);
        picture.DrawTextOnto(canvas.bitmap, Rect(0, -10, 200, 30000), 255);
        EXPECT_EQ(canvas.Colours().contains(0x0000FF), hasObjectTexture) << "the object has changed";
    }
}

TEST(TextLayout, InvisibleCharactersHaveNoWidth) {
    const auto size = [](const char16_t* text) {
        const TextLayout layout(ConvertTextToGlyphs(WString(u"|F'DejaVu Sans'20:") + text, StartStyle()));
        return std::pair(layout.Width(), layout.Height());
    };
    EXPECT_EQ(size(u"ex\u00ADtra"), size(u"extra"));
    EXPECT_EQ(size(u"\uFEFFa\u200B\u200Eb\u200D\U0001F3FD"), size(u"ab"));
    EXPECT_EQ(size(u"one\u2028two"), size(u"one\ntwo"));
}

TEST(TextLayout, ASoftHyphenIsVisibleOnlyAtALineBreak) {
    const TextDocument document = ConvertTextToGlyphs(u"|F'DejaVu Sans'20:extra\u00ADordinary", StartStyle());
    const int hyphened = TextLayout(ConvertTextToGlyphs("|F'DejaVu Sans'20:extra-", StartStyle())).Width();
    TextLayout::Options options;
    options.wrap = hyphened + 5;
    const TextLayout layout(document, options);
    ASSERT_GE(layout.Lines().size(), 2u);
    EXPECT_EQ(layout.Lines()[0].end, 6);
    EXPECT_EQ(layout.Lines()[0].width, hyphened);
}

TEST(TextDraw, TabsCanBeUnderlined) {
    const PixelRect tabs = InkOf("|F'DejaVu Sans'20:|U\t\t"), letters = InkOf("|F'DejaVu Sans'20:|Ua");
    EXPECT_EQ(tabs.left, 40);
    EXPECT_EQ(tabs.right, 40 + 2 * 48);
    EXPECT_EQ(tabs.bottom, letters.bottom);
}

TEST(TextLayout, AccentsReachBeyondTheText) {
    const auto overhang = [](const char16_t* text) {
        return TextLayout(ConvertTextToGlyphs(WString(u"|F'DejaVu Sans'60:") + text, StartStyle()))
            .TextOverhangHeight();
    };
    EXPECT_EQ(overhang(u"Viet"), 0);
    EXPECT_GT(overhang(u"VI\u1EC6T TI\u1EBENG"), 0);
    EXPECT_EQ(overhang(u"Viet\nVI\u1EC6T TI\u1EBENG\nViet"), 0);
}

TEST(TextLayout, LinesAndTabsHaveTheRightPositions) {
    const TextDocument document = ConvertTextToGlyphs("wide line\n|jCab\n|jRab\n\n\tx", StartStyle());
    TextLayout::Options options;
    options.width = 200;
    const TextLayout layout(document, options);
    const int width = layout.Lines()[1].width;
    EXPECT_EQ(layout.Lines()[1].x, (200 - width) / 2);
    EXPECT_EQ(layout.Lines()[2].x, 200 - width);
    EXPECT_EQ(layout.Lines()[3].height, layout.Lines()[0].height);
    EXPECT_EQ(layout.CharacterX(document, {4, 1}), 32);
    for (int column = 0; column <= 9; column++)
        EXPECT_EQ(layout.NearestTextPosition(document, layout.CharacterX(document, {0, column}), 3),
                  (TextPosition{0, column}));
    EXPECT_EQ(layout.NearestTextPosition(document, 1000, -5), (TextPosition{0, 9}));
    EXPECT_EQ(layout.NearestTextPosition(document, -5, 1000), (TextPosition{4, 0}));
}

TEST(TextLayout, BreaksLongLinesBetweenWords) {
    const auto read = [](const WString& text) { return ConvertTextToGlyphs(text, StartStyle()); };
    const auto widthOf = [&](const WString& text) { return TextLayout(read(text)).Width(); };
    const struct {
        const char16_t *text, *widest, *lines;
    } cases[] = {
        {u"one two three\nfour", u"one two", u"one two\nthree\nfour"},
        {u"one two", u"one two", u"one two"},
        {u"one   two  ", u"one", u"one\ntwo"}, // spaces at the end of a line need no room
        {u"  one two", u"  one", u"  one\ntwo"},
        {u"a mmmmm a", u"mmm", u"a\nmmm\nmm a"},
        {u"mm", u"i", u"m\nm"}, // not even one letter fits
        {u"|S-05-0505aaaaone two", u"|S-05-0505aaaaone two", u"one two"},
        {u"well-known name", u"well-kno", u"well-\nknown\nname"},
        {u"here–there", u"here–the", u"here–\nthere"},
        {u"some -5 or", u"some -", u"some\n-5 or"},
        {u"1990-95", u"1990-9", u"1990-9\n5"},
        {u"今日は、晴れ。", u"今日は", u"今日\nは、晴\nれ。"},
        {u"あ「いう」え", u"あ「", u"あ\n「い\nう」\nえ"},
        {u"キャラ abc中文", u"キャラ abc", u"キャラ abc\n中文"},
    };
    for (const auto& each : cases) {
        const TextDocument document = read(each.text);
        const TextLayout layout(document, {.wrap = widthOf(each.widest)});
        EXPECT_EQ(WithWrappedLinesSplit(document, layout).PlainText(), WString(each.lines));
    }
}

TextDocument ReadIn14Points(const WString& markup) {
    return ConvertTextToGlyphs(markup, StartStyle("Arial", 14));
}

TEST(TextLayout, WrappedLinesAreJoinedAgainAfterLoading) {
    for (const WString text :
         {u"one two three four", u"one  two   three", u"endlesslylongword and more", u"one\n\ntwo three",
          u"|jCone two\n|jRthree four five", u"short", u"", u"a\tb c d e f g h", u"one two\n",
          u"Name: |U          |u\nfrom  \nhere", u"well-known 今日は、晴れ。"}) {
        for (const int width : {40, 60, 90, 1000}) {
            SCOPED_TRACE(testing::Message() << text << " in " << width);
            const TextDocument document = ReadIn14Points(text);
            const TextLayout layout(document, {.wrap = width});
            TextDocument loaded =
                ReadIn14Points(GetFormattedString(SplitLinesForSaving(document, layout, width)));
            EXPECT_EQ(loaded.lines.size(), layout.Lines().size());
            EXPECT_GE(TextLayout(loaded).Width(), width) << "the padded text has the full width";
            RemoveLinePaddingSpaces(loaded);
            const std::vector<TextPosition> breaks = JoinWrappedLines(loaded, FindWrappedLines(layout));
            EXPECT_EQ(loaded, document);

            // The lines must be the same with another width or with other text.
            const TextLayout elsewhere(loaded, {.wrap = width / 2, .breaks = &breaks});
            EXPECT_EQ(FindWrappedLines(elsewhere), FindWrappedLines(layout));
        }
    }
}

TEST(TextLayout, MarksInOlderTextsContainTheirWrapping) {
    const WString mark = u"|F'Arial'1:|p00\u00A0", wide = u"|F'Arial'1:|p20\u00A0";
    const WString other = u"|F'Courier New'1:|p-01\u00A0"; // in this font, the blank is wider
    const struct {
        WString written, text;
        bool isWrapped;
        size_t breaks;
    } cases[] = {
        {u"one \ntwo" + mark, u"one two", true, 1},
        {u"one \ntwo" + other, u"one two", true, 1},
        {u"one" + wide + u"|F'Arial'14:|p00 \ntwo\nthree" + mark, u"one two\nthree", true, 1},
        {u"endless" + mark + u"\n|F'Arial'14:ly" + mark, u"endlessly", true, 1},
        {u"one\n" + mark, u"one\n", true, 0},
        {u"one" + wide + u"\n|F'Arial'14:|p00two ", u"one\ntwo ", false, 0},
        {u"one \ntwo", u"one \ntwo", false, 0},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.written);
        TextDocument document = ReadIn14Points(each.written);
        const MarkedBox box = ExtractTextBox(document);
        EXPECT_EQ(document.PlainText(), each.text);
        ASSERT_EQ(box.breaks.has_value(), each.isWrapped);
        EXPECT_EQ(box.breaks ? box.breaks->size() : 0, each.breaks);
        const bool isPadded = each.written.Find(u"|p20") != WString::npos;
        EXPECT_EQ(box.width > 0, isPadded || each.isWrapped);
        EXPECT_EQ(document.StyleAt(document.End())->font->Size(), 14)
            << "text typed at the end has the normal size";
    }
}

TEST(TextLayout, EveryPositionInAWrappedLineCanBeFound) {
    const TextDocument document = ConvertTextToGlyphs("one two mmmmmmmm", StartStyle());
    const TextLayout layout(document,
                            {.wrap = TextLayout(ConvertTextToGlyphs("mmmmm", StartStyle())).Width()});
    ASSERT_EQ(layout.Lines().size(), 3u);
    for (int column = 0; column <= 16; column++) {
        const TextPosition place{0, column};
        const int y = layout.Lines()[layout.LineIndexOfPosition(place)].y;
        EXPECT_EQ(layout.NearestTextPosition(document, layout.CharacterX(document, place), y), place);
    }
    EXPECT_EQ(layout.EndOfLine(0), (TextPosition{0, 7})) << "before the blank";
    EXPECT_EQ(layout.EndOfLine(1), (TextPosition{0, 12})) << "within a word";
}

TEST(TextLayout, TabStopsRepeatForever) {
    EXPECT_EQ(TabStops().Next(0), 32);
    EXPECT_EQ(TabStops().Next(40), 64);
    EXPECT_EQ(TabStops().Next(480), 512);
    EXPECT_EQ(TabStops().Next(1000), 1024);
    EXPECT_EQ(TabStops({100}).Next(100), 132);
    EXPECT_EQ(TabStops(std::vector<int>()).Next(7), 7);
}

TEST(TextLayout, ATabLeavesRoomBetweenColumns) {
    TextDocument row = ConvertTextToGlyphs(u"|F'DejaVu Sans'20:1,204 |d98,000", StartStyle());
    const auto startOf = [&row](int column) { return TextLayout(row).CharacterX(row, {0, column}); };
    const int end = startOf(6), blank = end - startOf(5);
    for (const auto& [stop, start] :
         {std::pair(end, end + 32), {end + 1, end + blank}, {end + blank / 2, end + blank / 2}}) {
        row.tabStops = TabStops({stop});
        EXPECT_EQ(startOf(7), start) << "stop at " << stop - end;
    }
}

} // namespace ambrel
