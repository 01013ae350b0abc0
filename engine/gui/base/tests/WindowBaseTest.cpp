/*
 * Tests how a control draws its face, finds the mouse and receives keys. Gadget paints into a
 * bitmap of its own, so a test can make one, change its state or pictures, and read back single
 * pixels with At or the painted area with Ink. For the keys, Gadget records the messages it gets,
 * and KeyTest compares these records with the expected path: first the focused object or its
 * parent, then the handlers, unless the message has been consumed.
 */
#include "engine/gui/base/tests/GuiFixture.h"

#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/base/WindowBaseObject.h"
#include "engine/gui/base/input/KeyFocus.h"
#include "engine/gui/base/input/MouseTracking.h"

#include <gmock/gmock.h>

namespace ambrel {

using ::testing::ElementsAre;

/// A control that draws its face into its own bitmap.
class Gadget : public WindowBaseObject {
public:
    using WindowBaseObject::SetHoverMargin;

    bool Create(GObject* parent, const TagList& tags = {}) override {
        SetBitmap(std::make_shared<Bitmap>());
        GetBitmap()->Create({.width = 1, .height = 1, .depth = 32});
        Prepare(parent, tags, 0, ObjectType::Button);
        return FinishCreation();
    }
    void ParseTag(const TagItem& item) override { ParseWindowBaseTag(item); }
    // Records the message even if it is consumed; the consumes field then decides whether others
    // still get it.
    void OnMess(GObject*, int message, MessParam p1, MessParam, MessParam) override {
        heard.push_back({message, p1});
        SetHandled(consumes);
    }
    uint32_t At(int x, int y) {
        Draw();
        const BitmapLock lock(*GetBitmap());
        return GetBitmap()->GetPixel(x, y);
    }
    /// Returns the area that is not black.
    PixelRect Ink() {
        Invalidate();
        GetBitmap()->FillRect(Rect(0, 0, GetWidth(), GetHeight()), Colour(0, 0, 0));
        Draw();
        const BitmapLock lock(*GetBitmap());
        // Right and bottom are exclusive. The start values are turned inside out, so the first
        // painted pixel sets all four, and a right edge of 0 means that nothing was painted. This
        // holds for bitmaps of up to 1000 pixels a side.
        PixelRect ink{1000, 1000, 0, 0};
        for (int y = 0; y < GetBitmap()->GetHeight(); ++y) {
            for (int x = 0; x < GetBitmap()->GetWidth(); ++x) {
                if (!GetBitmap()->GetPixel(x, y)) continue;
                ink = {std::min(ink.left, x), std::min(ink.top, y), std::max(ink.right, x + 1),
                       std::max(ink.bottom, y + 1)};
            }
        }
        return ink;
    }

    std::vector<std::pair<int, MessParam>> heard;
    bool consumes = false;
};

class WindowBaseTest : public GuiFixture {
protected:
    GuiPtr<Gadget> Make(TagList more = {}) {
        TagList tags{tag::X(10), tag::Y(10), tag::Width(60), tag::Height(30)};
        // Added after the defaults, so that a Width or Height given by the caller overrides the 60
        // by 30 pixels.
        return NewObject<Gadget>(&root, tags.Add(more));
    }
    static StyleImage Frame(const FX& look) {
        StyleImage image;
        image.kind = StyleImage::Frame;
        image.look = &look;
        return image;
    }
};

TEST_F(WindowBaseTest, DrawsTheFaceOfItsState) {
    const auto gadget = Make({tag::OfNormal.BackColour(200, 0, 0), tag::OfHighlighted.BackColour(0, 200, 0)});
    gadget->FindFX(STATE_NORMAL)->SetFrameType(FRM_SOLID | FRM_FILLED);
    gadget->FindFX(STATE_HIGHLIGHTED)->SetFrameType(FRM_SOLID | FRM_FILLED);
    const std::vector<StyleImage> shared{Frame(*gadget->FindFX(STATE_NORMAL))};
    gadget->SetStateImages(STATE_NORMAL, &shared);
    EXPECT_EQ(gadget->At(59, 29), 0xC80000u);
    // In a state without pictures of its own, the first picture of the normal state is drawn with the colours
    // of the current state.
    gadget->SetState(STATE_SELECTED);
    // Green was set for the highlighted state. The selected state has no look of its own here and
    // uses that one.
    EXPECT_EQ(gadget->At(59, 29), 0x00C800u);

    // Pictures that belong to a single object replace the shared ones. Their position may be relative or in
    // pixels.
    StyleImage corner;
    corner.kind = StyleImage::Picture;
    corner.bitmap = Plain(4, 4, Colour(0, 0, 250));
    // Half of the gadget's width of 60 gives 30 for both x and width, while y and height are taken
    // as 10 and 5 pixels. The picture of 4 by 4 must therefore fill the columns 30 to 59 and the
    // rows 10 to 14.
    corner.placement = Rect(0.5, 10, 0.5, 5);
    corner.relativeY = corner.relativeHeight = false;
    gadget->GetBitmap()->FillRect(Rect(0, 0, 60, 30), Colour(0, 0, 0));
    gadget->FindStateImages(STATE_NORMAL)->images = {corner};
    EXPECT_EQ(gadget->Ink(), (PixelRect{30, 10, 60, 15}));
}

TEST_F(WindowBaseTest, DrawsArrowsInGadgetsOfAnySize) {
    for (const int kind :
         {StyleImage::ArrowUp, StyleImage::ArrowDown, StyleImage::ArrowLeft, StyleImage::ArrowRight}) {
        for (const int size : {2, 9, 11, 12, 17, 30}) {
            const auto gadget =
                Make({tag::Width(size), tag::Height(size), tag::OfNormal.Image(ImageSource())});
            StyleImage arrow;
            arrow.kind = kind;
            gadget->FindStateImages(STATE_NORMAL)->images = {arrow};
            const PixelRect ink = gadget->Ink();
            SCOPED_TRACE(::testing::Message() << kind << " in " << size << ": " << ink.left << ' ' << ink.top
                                              << ' ' << ink.right << ' ' << ink.bottom);
            if (size == 2) {
                EXPECT_EQ(ink.right, 0);
                continue;
            }
            EXPECT_TRUE(ink.left > 0 && ink.top > 0 && ink.right < size && ink.bottom < size);
            // The tip of the arrow must be a single pixel in the centre.
            const int middleX = (ink.left + ink.right) / 2, middleY = (ink.top + ink.bottom) / 2;
            const bool vertical = kind == StyleImage::ArrowUp || kind == StyleImage::ArrowDown;
            // The right and bottom edges of the ink are exclusive, hence the - 1. Ink with a left
            // of 3 and a right of 8 has its middle at 11 / 2 = 5, the centre of the five columns 3
            // to 7.
            const int tipX = kind == StyleImage::ArrowLeft ? ink.left : vertical ? middleX : ink.right - 1;
            const int tipY = kind == StyleImage::ArrowUp ? ink.top : vertical ? ink.bottom - 1 : middleY;
            EXPECT_NE(gadget->At(tipX, tipY), 0u);
            // Here vertical counts as 1 or 0, so the neighbours checked are those left and right
            // of the tip for arrows up and down, and those above and below it for arrows to the
            // side.
            EXPECT_EQ(gadget->At(tipX + vertical, tipY + !vertical), 0u);
            EXPECT_EQ(gadget->At(tipX - vertical, tipY - !vertical), 0u);
        }
    }
}

TEST_F(WindowBaseTest, PlacesItsText) {
    const auto place = [&](int placement) {
        return Make({tag::Text(u"Hi"), tag::Font(u"Tahoma", 9), tag::TextPlacement(placement)})->Ink();
    };
    const PixelRect left = place(TEXT_LEFT), right = place(TEXT_RIGHT), centre = place(TEXT_CENTRE),
                    top = place(TEXT_TOPLEFT);
    EXPECT_LT(left.left, 3);
    EXPECT_GT(right.right, 56);
    EXPECT_NEAR(centre.left, 60 - centre.right, 2);
    EXPECT_NEAR(centre.top, 30 - centre.bottom, 6);
    EXPECT_LT(top.top, centre.top);
    EXPECT_EQ(place(TEXT_NONE).right, 0);
}

TEST_F(WindowBaseTest, DisabledTextLosesItsOwnColours) {
    const auto draw = [&](const char16_t* text, int state) {
        const auto gadget = Make({tag::Text(text), tag::Font(u"Tahoma", 9), tag::TextPlacement(TEXT_CENTRE)});
        gadget->SetState(state);
        gadget->Draw();
        const BitmapLock lock(*gadget->GetBitmap());
        std::vector<uint32_t> pixels;
        for (int i = 0; i < 60 * 30; ++i) pixels.push_back(gadget->GetBitmap()->GetPixel(i % 60, i / 60));
        return pixels;
    };
    // Both texts show the same characters, but only the first has |C codes for colours. A normal
    // gadget must show the difference, a disabled one must not.
    EXPECT_NE(draw(u"|CFF0000l|| |C00FF00l", STATE_NORMAL), draw(u"l|| l", STATE_NORMAL));
    EXPECT_EQ(draw(u"|CFF0000l|| |C00FF00l", STATE_DISABLED), draw(u"l|| l", STATE_DISABLED));
}

TEST_F(WindowBaseTest, OptionsReachTheLookOfTheirState) {
    const auto gadget = Make({tag::OfSelected.SourceKey(1, 2, 3), tag::OfSelected.FrameColour3(4, 5, 6),
                              tag::OfSelected.Alpha(77), tag::OfDisabled.Font(u"Arial", 12),
                              tag::OfHighlighted.Text(u"skipped"), tag::AlphaMap(u"map.png", 3)});
    const FX* selected = gadget->FindFX(STATE_SELECTED);
    ASSERT_TRUE(selected);
    EXPECT_EQ(selected->GetSrcKey(), Colour(1, 2, 3));
    EXPECT_EQ(selected->GetThirdFrameColour(), Colour(4, 5, 6));
    EXPECT_EQ(selected->GetAlpha(), 77);
    // The alpha map was given without a state and must still reach the look of the selected state,
    // whereas a text for the highlighted state creates no look.
    EXPECT_EQ(selected->GetAlphaMap(), u"map.png");
    EXPECT_EQ(gadget->FindFX(STATE_DISABLED)->GetFontSize(), 12);
    EXPECT_EQ(gadget->FindFX(STATE_HIGHLIGHTED), nullptr);
}

TEST_F(WindowBaseTest, KnowsTheMouseWithinItsMargin) {
    const auto gadget = Make();
    const auto over = [&](int x, int y) {
        SetMousePosition(x, y);
        return gadget->IsMouseOver();
    };
    // The far edges count as inside: the gadget starts at 10, 10 and measures 60 by 30, so 70, 40
    // is over it and 71, 40 is not. The margin of 2 widens the columns to 8 to 72 and leaves the
    // rows alone.
    EXPECT_TRUE(over(10, 10) && over(70, 40));
    EXPECT_FALSE(over(71, 40) || over(9, 10));
    gadget->SetHoverMargin(2, 0);
    EXPECT_TRUE(over(8, 10) && over(72, 40));
}

// --- Keys ---

class KeyTest : public WindowBaseTest {
protected:
    using Keys = std::vector<std::pair<int, MessParam>>;
};

TEST_F(KeyTest, GoToTheFocusAndFromThereToTheHandlers) {
    const auto window = Make({tag::TakesKeys(true)}), handler = Make(), hidden = Make(), under = Make();
    const auto inner = NewObject<GObject>(window.get());
    // The first handler is added twice but must hear each key once. The hidden one and the one
    // under the mouse must hear nothing.
    for (Gadget* each : {handler.get(), handler.get(), hidden.get(), under.get()}) AddKeyHandler(each);
    hidden->Hide();
    GOver = under.get();

    SendKeyMessage(MSG_KEYDOWN, 'X');
    EXPECT_EQ(handler->heard, (Keys{{MSG_KEYDOWN, 'X'}}));
    // If the focused object does not take keys, its parent receives them.
    SetKeyboardFocus(inner.get());
    SendKeyMessage(MSG_KEYDOWN, 'Y');
    window->consumes = true;
    SendKeyMessage(MSG_KEYDOWN, 'Z');
    EXPECT_EQ(window->heard, (Keys{{MSG_KEYDOWN, 'Y'}, {MSG_KEYDOWN, 'Z'}}));
    EXPECT_EQ(handler->heard, (Keys{{MSG_KEYDOWN, 'X'}, {MSG_KEYDOWN, 'Y'}}));
    EXPECT_TRUE(hidden->heard.empty() && under->heard.empty());
}

TEST_F(KeyTest, ControlGivesTheLetterOnTheKey) {
    const auto gadget = Make({tag::TakesKeys(true)});
    SetKeyboardFocus(gadget.get());
    // With Control held, the A key comes as character 1. The letter is restored from base, as a
    // capital if Shift is down. The MSG_KEYDOWN has no base and passes unchanged.
    SendKeyMessage(MSG_CHARKEYDOWN, 1, {.control = true, .base = u'a'});
    SendKeyMessage(MSG_CHARKEYDOWN, 1, {.control = true, .shift = true, .base = u'a'});
    SendKeyMessage(MSG_KEYDOWN, 0x25, {.control = true});
    EXPECT_EQ(gadget->heard, (Keys{{MSG_CHARKEYDOWN, 'a'}, {MSG_CHARKEYDOWN, 'A'}, {MSG_KEYDOWN, 0x25}}));
}

TEST_F(KeyTest, FocusReturnsToWhoeverHadItBefore) {
    const auto a = Make(), b = Make();
    SetKeyboardFocus(a.get());
    SetKeyboardFocus(b.get());
    SetKeyboardFocus(a.get());
    EXPECT_TRUE(RemoveKeyboardFocus(a.get()));
    EXPECT_EQ(GetKeyboardFocus(), b.get());
    // The object took the focus twice, yet one removal is enough, so the second finds nothing to
    // remove.
    EXPECT_FALSE(RemoveKeyboardFocus(a.get()));
    // Simulates that a dialog of the desktop is open.
    StopMouseOverTracking();
    EXPECT_EQ(GetKeyboardFocus(), nullptr);
    StartMouseOverTracking();
    EXPECT_EQ(GetKeyboardFocus(), b.get());
    // An object that is taken down must not stay behind as the focus.
    b->Uninitialise();
    EXPECT_EQ(GetKeyboardFocus(), nullptr);
}

} // namespace ambrel
