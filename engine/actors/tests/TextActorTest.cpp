#include "engine/actors/TextActor.h"
#include "engine/actors/tests/ActorTest.h"

#include <random>

using namespace ambrel;

namespace {

using Fit = TextObject::Fit;
using Anchor = TextObject::Anchor;

/// Creates texts of a scene, saves them and loads them again.
class TextActorTest : public ActorTest {
protected:
    TextActor& Make(const WString& markup) {
        actor = ActorFactory::CreateActor(ActorTypeCode::Text, markup, false, false, *this);
        return static_cast<TextActor&>(*actor);
    }
    /// Saves `text` and loads the copy. With `hasOtherFonts`, as on a machine where the fonts Arial and Times
    /// are exchanged.
    std::unique_ptr<Actor> Load(Actor& text, bool hasOtherFonts) {
        BufferFile file;
        file.context.longChunkHeaders = true;
        text.WriteChunk(file);
        std::u16string_view fonts[] = {u"'Arial'", u"'Times'"};
        std::vector<uint8_t> bytes = file.Bytes();
        for (size_t at = 0; hasOtherFonts && at + 14 <= bytes.size(); ++at)
            for (const int font : {0, 1})
                if (std::memcmp(&bytes[at], fonts[font].data(), 14) == 0) {
                    std::memcpy(&bytes[at], fonts[1 - font].data(), 14);
                    break;
                }
        BufferFile changed(bytes);
        changed.context.longChunkHeaders = true;
        std::unique_ptr<Actor> loaded =
            ActorFactory::NewActor(static_cast<int32_t>(ActorTypeCode::Text), *this);
        loaded->ReadChunk(changed);
        EXPECT_EQ(changed.RemainingBytes(), 0u);
        loaded->SetPurgeState(false);
        return loaded;
    }

    /// Returns the text with one line for each line on the screen.
    static std::string Lines(const TextActor& text) {
        WString lines = StripFormatCodes(text.GetText());
        lines.ReplaceAll(u"\u00A0", u"");
        return lines.ToUtf8();
    }
    /// Returns the factors by which the letters are enlarged on the screen.
    static Vector3 Scale(const TextActor& text) {
        return text.FirstPath()->GetSize(1) /
               Vector3{text.GetTextObject()->GetWidth(), text.GetTextObject()->GetHeight(), 1};
    }
    /// Returns the position of the edges that stay in place while the text grows.
    static Vector3 AnchoredAt(const TextActor& text, int point) {
        Vector3 part = text.GetTextObject()->TextAnchorPosition() - Vector3{0.5, 0.5, 0};
        return text.FirstPath()->GetPosition(point) + (part *= text.FirstPath()->GetSize(point));
    }

    std::unique_ptr<Actor> actor;
};

TEST_F(TextActorTest, TextsKeepTheirLayoutWithOtherFonts) {
    std::minstd_rand random(7);
    const auto dice = [&random](int sides) { return static_cast<int>(random() % sides); };
    const char16_t* const parts[] = {
        u"word ",      u"more  ", u"I",    u"endlesslylong",    u"well-known ",  u"今日は晴れ、",
        u"|U      |u", u"\n",     u"\n\n", u"|F'Times'24:",     u"|F'Arial'17:", u"|B",
        u"|b",         u"|jC",    u"|jR",  u"|S-03-0505ABCDEF", u"|s",           u"|d"};
    for (int run = 0; run < 150; ++run) {
        WString markup = u"|F'Arial'20:|CFFFFFF";
        for (int i = dice(20); i >= 0; --i) markup += parts[dice(std::size(parts))];
        TextActor& text = Make(markup);
        TextObject& object = *text.GetTextObject();
        object.SetTextFitMode(static_cast<Fit>(dice(3)));
        if (object.GetTextFitMode() == Fit::WordWrap) object.SetBoxWidth(20 + dice(300));
        object.anchor = static_cast<Anchor>(dice(3));
        object.AutoSize(); // adapts the size, as after typing
        StepPath& path = *text.FirstPath();
        const double zoom = 0.5 + dice(4) * 0.5;
        for (int point = 0; point < path.PointCount(); ++point) {
            path.SetSize(point, {object.GetWidth() * zoom, object.GetHeight() * zoom, 0});
            path.SetPosition(point, {100.0 + 10 * point, 50, 0});
        }

        for (const bool hasOtherFonts : {false, true}) {
            SCOPED_TRACE(testing::Message() << run << ' ' << hasOtherFonts << ' ' << markup);
            const auto copy = Load(text, hasOtherFonts);
            auto& loaded = static_cast<TextActor&>(*copy);
            EXPECT_EQ(Lines(loaded), Lines(text));
            EXPECT_EQ(loaded.GetTextObject()->GetText(), object.GetText());
            EXPECT_EQ(loaded.GetTextObject()->GetTextFitMode(), object.GetTextFitMode());
            EXPECT_EQ(loaded.GetTextObject()->anchor, object.anchor);
            for (const int point : {0, 2}) {
                EXPECT_NEAR(AnchoredAt(loaded, point).x, AnchoredAt(text, point).x, 1e-6);
                EXPECT_NEAR(AnchoredAt(loaded, point).y, AnchoredAt(text, point).y, 1e-6);
            }
            if (object.GetTextFitMode() == Fit::TextToBox) {
                EXPECT_EQ(loaded.FirstPath()->GetSize(1), path.GetSize(1));
            } else {
                EXPECT_NEAR(Scale(loaded).x, zoom, 1e-6);
                EXPECT_NEAR(Scale(loaded).y, zoom, 1e-6);
            }
            // If the text is saved on this machine and loaded on the first one again, it is unchanged.
            const auto back = Load(loaded, hasOtherFonts);
            auto& same = static_cast<TextActor&>(*back);
            EXPECT_EQ(same.GetTextObject()->GetEditedText(), object.GetEditedText());
            EXPECT_NEAR(same.FirstPath()->GetSize(1).x, path.GetSize(1).x, 1e-6);
            EXPECT_NEAR(same.FirstPath()->GetPosition(1).x, path.GetPosition(1).x, 1e-6);
        }
    }
}

TEST_F(TextActorTest, TextsAreWrappedAgainOnlyIfTheyWouldLeaveTheCanvas) {
    TextActor& text = Make(u"|F'Arial'40:many little words that fill some lines of a page");
    TextObject& object = *text.GetTextObject();
    object.SetTextFitMode(Fit::WordWrap);
    int narrowest = static_cast<int>(CanvasWidth()) - 20;
    object.SetBoxWidth(narrowest);
    for (const std::string lines = Lines(text); Lines(text) == lines;) object.SetBoxWidth(--narrowest);
    object.SetBoxWidth(narrowest + 1); // the longest line fills the whole width
    const double width = object.GetWidth();
    StepPath& path = *text.FirstPath();
    path.SetSizeRange(0, path.GetLastPointIndex(), {width, object.GetHeight(), 0});
    for (const bool isOnCanvas : {true, false}) {
        const double left = isOnCanvas ? CanvasWidth() - width : -30;
        path.SetPositionRange(0, path.GetLastPointIndex(), {left + width / 2, 100, 0});
        const auto copy = Load(text, true);
        const auto& loaded = static_cast<const TextActor&>(*copy);
        EXPECT_EQ(Lines(loaded) == Lines(text), !isOnCanvas);
        EXPECT_EQ(loaded.FirstPath()->GetSize(1).x <= width, isOnCanvas);
        EXPECT_NEAR(Scale(loaded).x, 1, 1e-6);
    }
}

TEST_F(TextActorTest, ScaledLettersKeepTheirLinesAndPlace) {
    constexpr double Factor = 2.4, Zoom = 1.5;
    const struct {
        const char16_t* markup;
        Fit fit;
        bool isScaled;
        std::vector<int> fontSizes; ///< expected font sizes
    } cases[] = {
        {u"|F'Arial'40:many little words |F'Times'13:that fill some lines", Fit::WordWrap, true, {96, 31}},
        {u"|jR|F'Arial'20:one\n\n|F'Arial'25:|L00two", Fit::BoxToText, true, {48, 60}},
        {u"|F'Arial'40:stretched", Fit::TextToBox, false, {40}},
        {u"|F'Arial'40:Tea|d2.50", Fit::BoxToText, false, {40}}, // positions of tabs are given in pixels
        {u"|F'Arial'427:A", Fit::BoxToText, false, {427}},       // 1025 would be too large
        {u"|F'Arial'40:|cFF0000 ", Fit::BoxToText, false, {40}}, // a red rectangle
    };
    for (const auto& [markup, fit, isScaled, fontSizes] : cases) {
        for (const bool isOpen : {true, false}) {
            SCOPED_TRACE(testing::Message() << WString(markup) << ' ' << isOpen);
            TextActor& text = Make(markup);
            text.GetTextObject()->SetTextFitMode(fit);
            if (fit == Fit::WordWrap) text.GetTextObject()->SetBoxWidth(200);
            text.GetTextObject()->AutoSize();
            StepPath& path = *text.FirstPath();
            path.SetSizeRange(
                0, path.GetLastPointIndex(),
                {text.GetTextObject()->GetWidth() * Zoom, text.GetTextObject()->GetHeight() * Zoom, 0});
            const std::string lines = Lines(text);
            const Vector3 place = AnchoredAt(text, 1);

            text.SetPurgeState(!isOpen);
            text.ScaleLetters(Factor);
            text.SetPurgeState(false);
            std::vector<int> sizes;
            for (const TextLine& line : text.GetTextObject()->GetDocument().lines)
                for (const TextGlyph& glyph : line.glyphs)
                    if (const int size = glyph.style->font->Size(); sizes.empty() || sizes.back() != size)
                        sizes.push_back(size);
            EXPECT_EQ(sizes, fontSizes);
            EXPECT_EQ(text.GetText().Find(u"|L00") == WString::npos,
                      WString(markup).Find(u"|L00") == WString::npos)
                << "letters with an automatic weight keep it";
            EXPECT_EQ(Lines(text), lines);
            EXPECT_NEAR(AnchoredAt(text, 1).x, place.x, 1e-6);
            EXPECT_NEAR(AnchoredAt(text, 1).y, place.y, 1e-6);
            EXPECT_NEAR(Scale(text).x, isScaled ? Zoom / Factor : Zoom, 1e-6);
            EXPECT_NEAR(Scale(text).y, isScaled ? Zoom / Factor : Zoom, 1e-6);
        }
    }
}

TEST_F(TextActorTest, ATextThatWasNotDisplayedIsSavedUnchanged) {
    TextActor& text = Make(u"|F'Arial'20:one two three");
    text.GetTextObject()->SetTextFitMode(Fit::WordWrap);
    text.GetTextObject()->SetBoxWidth(60);
    const auto write = [](Actor& written) {
        BufferFile file;
        file.context.longChunkHeaders = true;
        written.WriteChunk(file);
        return file.Bytes();
    };
    const std::vector<uint8_t> bytes = write(text);
    BufferFile file(bytes);
    file.context.longChunkHeaders = true;
    const auto unseen = ActorFactory::NewActor(static_cast<int32_t>(ActorTypeCode::Text), *this);
    unseen->ReadChunk(file);
    EXPECT_EQ(write(*unseen), bytes);
}

TEST_F(TextActorTest, OlderTextsGrowFromTheEdgeOfTheirAlignment) {
    for (const auto& [markup, anchor] :
         {std::pair(u"left", Anchor::TopLeft), std::pair(u"|jCmiddle", Anchor::Centre),
          std::pair(u"|jRright", Anchor::BottomRight)}) {
        const auto old = Read(fixture::Text(u"Old", markup));
        EXPECT_EQ(static_cast<TextActor&>(*old).GetTextObject()->anchor, anchor);
    }
    EXPECT_EQ(Make({}).GetTextObject()->anchor, Anchor::Centre) << "new texts grow from their centre";
}

} // namespace
