#include "engine/gui/graphic/TextObject.h"
#include "engine/gui/base/input/KeyFocus.h"
#include "engine/gui/base/looks/BitmapCache.h"
#include "engine/gui/base/tests/GuiTest.h"
#include "engine/gui/graphic/ImageObject.h"
#include "engine/host/files/Files.h"

namespace ambrel {

namespace key = platform::key;

class TextObjectTest : public GuiTest {
protected:
    TextObjectTest() : box(Colour(31, 59, 106)) {
        box.Create(nullptr, {tag::X(0), tag::Y(0), tag::Width(640), tag::Height(480)});
    }
    int Carets() {
        return int(std::ranges::count_if(GObject::All(), [](const GObject* object) {
            return object->GetType() == ObjectType::Cursor && object->IsVisible();
        }));
    }

    TextObject& Make(const TagList& tags) {
        TagList all{tag::X(10), tag::Y(10)};
        text = NewObject<TextObject>(&box, all.Add(tags));
        Settle();
        box.heard.clear();
        return *text;
    }
    TextObject& MakeField(const char* content, const TagList& tags = {}) {
        TagList all{tag::Text(content), tag::Width(200), tag::Height(24), TextObject::Editable(true)};
        TextObject& field = Make(all.Add(tags));
        Click(15, 20);
        Press(key::Home);
        box.heard.clear();
        return field;
    }

    void Press(int number, std::initializer_list<int> held = {}) {
        for (int other : held) desktop.SetKeyDown(other, true);
        Play({Event::Key(EventKind::KeyDown, number), Event::Key(EventKind::KeyUp, number)});
        for (int other : held) desktop.SetKeyDown(other, false);
    }
    void Type(std::u16string_view characters, std::initializer_list<int> held = {}) {
        for (int other : held) desktop.SetKeyDown(other, true);
        for (char16_t character : characters) Play({Event::Text(character)});
        for (int other : held) desktop.SetKeyDown(other, false);
    }
    int Heard(int message) { return int(std::count(box.heard.begin(), box.heard.end(), message)); }

    TestBox box;
    GuiPtr<TextObject> text;
};

TEST_F(TextObjectTest, PicturesInLettersAreFreedWithTheirText) {
    const WString file = MakeTempFileName() + ".png";
    WString name = file;
    Bitmap stripes;
    stripes.Create({.width = 8, .height = 8});
    ASSERT_TRUE(stripes.Save(name));
    TextObject& word = Make({tag::Text("|X\"" + file + "\":1:1Sea|t and |Bsky")});
    const WString markup = word.GetFormattedString();
    const auto isLoaded = [&file] {
        VeltroGUI::dropUnusedBitmaps();
        return VeltroGUI::findLoadBitmap(file) != nullptr;
    };
    for (const bool purged : {false, true, false}) {
        word.SetPurgeState(purged);
        EXPECT_EQ(isLoaded(), !purged);
        EXPECT_EQ(word.GetFormattedString(), markup);
    }
    DeleteFileForced(file);
}

TEST_F(TextObjectTest, AClickStartsEditingAndAClickElsewhereEndsIt) {
    TextObject& field =
        Make({tag::Text("Name"), tag::Width(100), tag::Height(24), TextObject::Editable(true)});
    Click(15, 20);
    EXPECT_TRUE(field.IsEditing());
    EXPECT_EQ(GetKeyboardFocus(), &field);
    EXPECT_EQ(Carets(), 1);
    Click(400, 300);
    EXPECT_FALSE(field.IsEditing());
    EXPECT_EQ(Heard(MSG_TEXTCHANGED), 1);
    EXPECT_EQ(Carets(), 0);
}

TEST_F(TextObjectTest, TheCaretFollowsItsWindow) {
    MakeField("Name");
    const auto found = std::ranges::find(GObject::All(), ObjectType::Cursor, &GObject::GetType);
    ASSERT_NE(found, GObject::All().end());
    const GObject& caret = **found;
    TestBox other;
    other.Create(nullptr, {tag::Width(640), tag::Height(480), tag::Z(1000)});
    EXPECT_LT(caret.GetZ(), other.GetZ()) << "a window in front hides the caret";
    const double left = caret.GetX();
    box.SetPosition(30, COORD_UNSET, 2000);
    clock.Advance(std::chrono::milliseconds(100));
    Settle();
    EXPECT_GT(caret.GetZ(), 2000);
    EXPECT_EQ(caret.GetX(), left + 30);
}

TEST_F(TextObjectTest, TheCaretBlinksWhileThePathOfItsTextRuns) {
    TextObject& field = MakeField("Name");
    const Rect caret = field.CaretRectangle();
    std::set<uint32_t> seen;
    for (int frame = 0; frame < 50; ++frame) {
        field.HostObjectMoved(); // a running path calls this in each frame, even if the text stays in place
        clock.Advance(std::chrono::milliseconds(20));
        MainLoopPass();
        seen.insert(PixelAt(int(caret.x), int(caret.y) + 3));
    }
    EXPECT_GT(seen.size(), 20u);
}

TEST_F(TextObjectTest, TheCaretIsDrawnOnceAfterASlowFrame) {
    MakeField("Name");
    Settle();
    const int before = Shown();
    clock.Advance(std::chrono::seconds(10));
    MainLoopPass();
    EXPECT_EQ(Shown() - before, 1) << "keys have to wait for all these frames";
}

TEST_F(TextObjectTest, KeysWriteMoveAndErase) {
    TextObject& field = MakeField("two words");
    Type(u"\xE9\xD834\xDD1E ");
    EXPECT_EQ(field.GetText(), WString(u"\xE9\xD834\xDD1E two words"));
    Type(u"\b\b");
    Press(key::Right, {key::Control});
    Press(key::Delete);
    EXPECT_EQ(field.GetText(), WString(u"\xE9"
                                       u"two ords"));
    Press(key::End, {key::Shift});
    Type(u"s");
    EXPECT_EQ(field.GetText(), WString(u"\xE9"
                                       u"two s"));
    Press(key::Home);
    Press(key::Insert);
    Type(u"e");
    EXPECT_EQ(field.GetText(), WString("etwo s"));
    EXPECT_EQ(Heard(MSG_TEXTCHANGED), 0);
}

TEST_F(TextObjectTest, AShorterTextIsNotScrolledLikeTheLongOneBefore) {
    TextObject& field = MakeField("Cake");
    Press(key::End);
    const double end = field.CaretRectangle().x;
    Type(std::u16string(80, u'x'));
    field.SelectAll();
    Type(u"Cake");
    EXPECT_EQ(field.CaretRectangle().x, end);
}

TEST_F(TextObjectTest, EnterAppliesAndEscapeCancelsChanges) {
    TextObject& field = MakeField("a");
    Type(u"b\r");
    EXPECT_FALSE(field.IsEditing());
    EXPECT_EQ(box.heard.back(), MSG_TEXTCHANGING);
    EXPECT_EQ(box.last[0], 1);
    EXPECT_EQ(Heard(MSG_TEXTCHANGED), 1);

    Click(15, 20);
    Type(u"cc\x1B");
    EXPECT_TRUE(field.IsEditing());
    bool aborted = false;
    box.onMessage = [&](int message) { aborted |= message == MSG_TEXTCHANGED && box.last[1] == 1; };
    Press(key::Escape);
    EXPECT_FALSE(field.IsEditing());
    EXPECT_TRUE(aborted);
    EXPECT_EQ(field.GetText(), WString("ba"));
}

TEST_F(TextObjectTest, ChangesCanBeUndoneAndRedone) {
    TextObject& field = MakeField("a");
    Type(u"one ");
    Press(key::End);
    Type(u"b");
    Press(key::Delete);
    Type(u"\b");
    const auto expect = [&](const char* text) { EXPECT_EQ(field.GetText(), WString(text)); };
    expect("one a");
    Type(u"z", {key::Control});
    expect("one ab");
    Type(u"zzz", {key::Control});
    expect("a");
    Type(u"yy", {key::Control});
    expect("one ab");
    Type(u"z", {key::Control});
    Type(u"!");
    Type(u"y", {key::Control});
    expect("one a!");
    Type(u"a", {key::Control});
    Type(u"x"); // replaces the selected text
    expect("x");
    Type(u"z", {key::Control});
    expect("one a!");

    field.SetText({});
    expect("");
    Click(15, 20);
    Type(u"z", {key::Control});
    expect("");
}

TEST_F(TextObjectTest, AnInputMethodReplacesItsUnfinishedText) {
    struct Case {
        const char* content;
        bool isSelected;
        std::u16string_view typed; ///< < begins unfinished text, > replaces it
        const char* result;
        TagList tags{};
    };
    for (const auto& [content, isSelected, typed, result, tags] : {
             Case{"12", false, u"<n>ni>NI", "NI12"},
             Case{"12", false, u"<n>ni>", "12"},
             Case{"12", false, u"<n>N<i>I", "NI12"},
             Case{"12", true, u"<n>ni>NI", "NI"},
             Case{"12", true, u"<n>ni>", "12"},
             Case{"12", true, u"<n>ni>3", "3", {TextObject::Numeric(true)}},
             Case{"12", false, u"<ni>hao>H", "H12", {TextObject::MaxCharacters(3)}},
         }) {
        SCOPED_TRACE(WString(typed));
        TextObject& field = MakeField(content, tags);
        if (isSelected) field.SelectAll();
        std::u16string characters(typed);
        std::ranges::replace(characters, u'<', char16_t{key::BeginUnfinishedText});
        std::ranges::replace(characters, u'>', char16_t{key::ReplaceUnfinishedText});
        Type(characters);
        EXPECT_EQ(field.GetText(), WString(result));
        Type(u"z", {key::Control});
        EXPECT_EQ(field.GetText(), WString(content));
    }
    TextObject& field = MakeField("old");
    Type(u"\uFDD0n");
    field.SetTextString("new ");
    Type(u"\uFDD1ni\uFDD1NI");
    EXPECT_EQ(field.GetText(), WString("new NI"));
}

TEST_F(TextObjectTest, KeysTypeCharactersOnlyWhileATextIsEdited) {
    const auto press = [this] {
        Event typed = Event::Text(u'\'');
        typed.key = '4'; // on a French keyboard, the key 4 types an apostrophe
        Play({typed});
    };
    box.SetFlags(FLAG_TAKESKEYS);
    AddKeyHandler(&box);
    press();
    Type(u"\uFDD0\uFDD1");
    EXPECT_EQ(box.last[0], u'4');
    EXPECT_EQ(box.last[1], u'\'');
    EXPECT_TRUE(desktop.textArea.IsEmpty());

    TextObject& field = MakeField("a");
    const int caret = desktop.textArea.x;
    EXPECT_FALSE(desktop.textArea.IsEmpty());
    press();
    EXPECT_EQ(field.GetText(), WString("'a"));
    EXPECT_GT(desktop.textArea.x, caret);
    Type(u"\r");
    EXPECT_TRUE(desktop.textArea.IsEmpty());
}

TEST_F(TextObjectTest, TheClipboardTakesAllCharactersButNoPasswords) {
    desktop.clipboardText = "\xD0\x96 | \xE6\xBC\xA2";
    TextObject& field = MakeField("-");
    Type(u"v", {key::Control});
    EXPECT_EQ(field.GetText(), WString::FromUtf8("\xD0\x96 | \xE6\xBC\xA2-"));
    Type(u"ax", {key::Control});
    EXPECT_EQ(desktop.clipboardText, "\xD0\x96 | \xE6\xBC\xA2-");
    EXPECT_EQ(field.GetText(), WString());
    Type(u"v", {key::Control});
    EXPECT_EQ(field.GetText(), WString::FromUtf8("\xD0\x96 | \xE6\xBC\xA2-"));

    MakeField("secret", {TextObject::PasswordCharacter(1)});
    Type(u"ac", {key::Control});
    EXPECT_EQ(desktop.clipboardText, "\xD0\x96 | \xE6\xBC\xA2-");
}

TEST_F(TextObjectTest, VerticalBarsCanBeCopiedAndPasted) {
    for (const bool plain : {false, true}) {
        for (const char* text : {"a | b", "a || b", "a |Bold", "|", "|CFF"}) {
            TextObject& field = MakeField("", {TextObject::PlainText(plain)});
            for (const char unit : std::string(text)) Type(std::u16string(1, unit));
            Type(u"ax", {key::Control});
            EXPECT_EQ(desktop.clipboardText, text);
            Type(u"v", {key::Control});
            EXPECT_EQ(field.GetText(), WString(text));
        }
        // Paste text that another program has copied.
        for (const char* text : {"c | d", "c || d", "a|b", "|Bold"}) {
            desktop.clipboardText = text;
            TextObject& field = MakeField("", {TextObject::PlainText(plain)});
            Type(u"v", {key::Control});
            EXPECT_EQ(field.GetText(), WString(text));
        }
    }
    TextObject& plain = MakeField("", {TextObject::PlainText(true)});
    plain.SetTextString("|Ba ||B");
    EXPECT_EQ(plain.GetText(), WString("a |B"));

    desktop.clipboardText = "x|Bz";
    TextObject& password = MakeField("", {TextObject::PasswordCharacter(u'*')});
    Type(u"v", {key::Control});
    EXPECT_EQ(password.GetText(), WString("x|Bz"));
}

TEST_F(TextObjectTest, TheMouseSelectsText) {
    TextObject& field = MakeField("one two three");
    const int end = 13 + field.GetEditor().Caret().column + 70;
    Play({Event::Pointer(EventKind::PointerDown, {14, 20}, platform::PointerButton::Left),
          Event::Pointer(EventKind::PointerMove, {end, 20}),
          Event::Pointer(EventKind::PointerUp, {end, 20}, platform::PointerButton::Left)});
    EXPECT_TRUE(field.GetEditor().HasSelection());
    EXPECT_EQ(field.GetEditor().Selection().first, TextPosition());
    Play({Event::Pointer(EventKind::DoubleClick, {end, 20}, platform::PointerButton::Left)});
    EXPECT_EQ(field.GetEditor().SelectedText(), WString("three"));
    const Event release = Event::Pointer(EventKind::PointerUp, {end, 20}, platform::PointerButton::Left);
    Play(
        {release, Event::Pointer(EventKind::PointerDown, {end, 20}, platform::PointerButton::Left), release});
    EXPECT_EQ(field.GetEditor().SelectedText(), WString("one two three"))
        << "a triple click selects the whole text";
}

TEST_F(TextObjectTest, ADoubleClickSelectsAPlaceholderWithItsBrackets) {
    for (const auto& [text, selected] : {std::pair("(None)", "(None)"), std::pair("(one) two", "one")}) {
        const TextObject& field = MakeField(text);
        Play({Event::Pointer(EventKind::DoubleClick, {30, 20}, platform::PointerButton::Left),
              Event::Pointer(EventKind::PointerUp, {30, 20}, platform::PointerButton::Left)});
        EXPECT_EQ(field.GetEditor().SelectedText(), WString(selected));
    }
}

TEST_F(TextObjectTest, ASmallMovementDuringAClickKeepsTheNumberSelected) {
    TextObject& number =
        Make({tag::Text("1920"), tag::Width(200), tag::Height(24), TextObject::Editable(true),
              TextObject::Numeric(true), TextObject::SelectAllOnEdit(true)});
    Play({Event::Pointer(EventKind::PointerDown, {24, 20}, platform::PointerButton::Left),
          Event::Pointer(EventKind::PointerMove, {26, 21})});
    EXPECT_EQ(number.GetEditor().SelectedText(), WString("1920"));
    Play({Event::Pointer(EventKind::PointerMove, {100, 20}),
          Event::Pointer(EventKind::PointerUp, {100, 20}, platform::PointerButton::Left)});
    const WString dragged = number.GetEditor().SelectedText();
    EXPECT_FALSE(dragged.IsEmpty());
    EXPECT_LT(dragged.Length(), 4) << "the selection starts where the button was pressed";
}

TEST_F(TextObjectTest, OnlyOneTextIsEditedAtATime) {
    TextObject& first = MakeField("first");
    GuiPtr<TextObject> second = NewObject<TextObject>(
        &box, {tag::X(10), tag::Y(60), tag::Width(100), tag::Height(24), TextObject::Editable(true)});
    second->EnterEditFocus();
    EXPECT_FALSE(first.IsEditing());
    EXPECT_TRUE(second->IsEditing());
    EXPECT_EQ(GetKeyboardFocus(), second.get());
    EXPECT_EQ(Carets(), 1);
    Type(u"x");
    EXPECT_EQ(second->GetText(), WString("x"));
}

TEST_F(TextObjectTest, ANumberFieldTakesNumbersOnly) {
    TextObject& field = MakeField("12", {TextObject::Numeric(true)});
    Type(u"-a.5.");
    EXPECT_EQ(field.GetText(), WString("-.512"));
    EXPECT_DOUBLE_EQ(field.GetNumber(), -0.512);
    field.SetPrecision(2);
    field.SetDisplayedNumber(2.5);
    EXPECT_EQ(field.GetText(), WString("2.50"));
}

TEST_F(TextObjectTest, TheBackgroundIsVisibleBetweenTheLetters) {
    text =
        NewObject<TextObject>(nullptr, {TextObject::Editable(true), tag::Boxed(true), tag::UseSourceKey(true),
                                        tag::BackColour(0, 0, 0), tag::SourceKey(0, 0, 0),
                                        TextObject::AutoSizes(true), tag::Text("|F'Arial'40:|CFFFFFFOo")});
    box.colour = Colour(255, 255, 255);
    auto image = NewObject<ImageObject>(nullptr, {tag::X(50), tag::Y(50), tag::Width(text->GetWidth()),
                                                  tag::Height(text->GetHeight()), tag::UseSourceKey(true),
                                                  tag::SourceKey(0, 0, 0), tag::AlwaysRedraw(true)});
    text->SetDisplayOnImage(image.get());
    image->Invalidate();
    Settle();
    const auto picture = desktop.PictureOf(*screen->Window());
    EXPECT_THAT(picture.pixels, testing::Each(0xFFFFFFu)); // white letters on white must have no dark rims

    const auto map = std::make_shared<Bitmap>();
    map->Create({.width = 1, .height = 1, .depth = 8});
    FX& look = *image->FindFX(STATE_NORMAL);
    look.SetAlphaMapBitmap(map);
    look.SetFadePosition(0.3);
    look.SetFadeEnabled(true);
    image->Invalidate();
    Settle();
    EXPECT_THAT(desktop.PictureOf(*screen->Window()).pixels, testing::Each(0xFFFFFFu))
        << "no dark rims while the image fades";
    look.SetFadePosition(0);
    text->SetTextString("|F'Arial'40:|C000000Oo");
    Settle();
    EXPECT_THAT(desktop.PictureOf(*screen->Window()).pixels, testing::Contains(testing::Lt(9u)));
}

TEST_F(TextObjectTest, TheImageGrowsWithTheTextItShows) {
    text = NewObject<TextObject>(nullptr, {TextObject::Editable(true), tag::Boxed(true),
                                           TextObject::AutoSizes(true), tag::Text("|F'Arial'20:Ab")});
    const double width = text->GetWidth();
    const auto image = NewObject<ImageObject>(
        nullptr, {tag::X(50), tag::Y(50), tag::Width(2 * width), tag::Height(80), tag::AlwaysRedraw(true)});
    text->SetDisplayOnImage(image.get());
    text->EnterEditFocus();
    Type(u"www");
    EXPECT_GT(text->GetWidth(), width + 30);
    EXPECT_NEAR(image->GetWidth(), 2 * text->GetWidth(), 4);
    text->SetTextFitMode(TextObject::Fit::TextToBox);
    const double fixed = image->GetWidth();
    Type(u"www");
    EXPECT_EQ(image->GetWidth(), fixed);
}

} // namespace ambrel
