#include "engine/gui/base/input/KeyFocus.h"
#include "engine/gui/base/tests/GuiTest.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/gui/controls/LabelObject.h"
#include "engine/gui/controls/SpinObject.h"
#include "engine/gui/controls/requesters/RequesterClass.h"
#include "engine/gui/graphic/TextObject.h"
#include "engine/host/ScopedValue.h"

using namespace ambrel;
using namespace std::literals;

namespace {

namespace key = platform::key;

/// Types into a text field that closes or loses the keyboard focus meanwhile.
struct TypingTest : GuiTest {
    GuiPtr<TextObject> field = NewObject<TextObject>(
        screen, {tag::X(10), tag::Y(10), tag::Width(200), tag::Height(20), TextObject::Editable(true)});
    TestBox rest;         ///< gets the keys that no other object handles
    std::u16string heard; ///< characters that `rest` gets, in brackets if they belong to a text

    TypingTest() {
        rest.Create(screen, {tag::Width(5), tag::Height(5)});
        AddKeyHandler(&rest);
        rest.onMessage = [this](int message) {
            const auto character = static_cast<char16_t>(rest.last[0]);
            if (message != MSG_CHARKEYDOWN || character <= key::Space) return;
            const bool isText = rest.last[1] & KeyIsText;
            heard += isText ? u"("s + character + u")" : std::u16string(1, character);
        };
        field->EnterEditFocus();
    }
    /// Types characters. Some stand for something else: ← is an arrow key, ^ is Control with a letter, … is a
    /// pause of three seconds, and ☟ is a click.
    void Do(std::u16string_view steps) {
        for (const char16_t step : steps) {
            clock.Advance(100ms);
            if (step == u'←') {
                Play({Event::Key(EventKind::KeyDown, key::Left)});
            } else if (step == u'…') {
                clock.Advance(3s);
            } else if (step == u'☟') {
                Click(400, 400);
            } else if (step == u'^') {
                desktop.SetKeyDown(key::Control, true);
                Play({Event::Text(1)});
                desktop.SetKeyDown(key::Control, false);
            } else {
                Play({Event::Text(step)});
            }
        }
    }
};

TEST_F(TypingTest, CharactersTypedAfterTheFieldClosesBelongToTheText) {
    struct Case {
        bool isEditor, plays;
        std::u16string steps, rest;
    };
    for (const auto& [isEditor, plays, steps, rest] :
         {Case{false, true, u"dog\rbook", u"(b)(o)(o)(k)"}, Case{false, false, u"dog\rb…ook", u"(b)ook"},
          Case{false, true, u"dog\rb☟ook", u"(b)ook"}, Case{false, true, u"dog\rb←ook", u"(b)ook"},
          Case{false, true, u"dog\rb^ook", u"(b)ook"}, Case{false, true, u"dog\rb\x1Book", u"(b)ook"},
          Case{false, true, u"dog\rb\rook", u"(b)(o)(o)(k)"}, Case{true, true, u"10\rSo", u"(S)(o)"},
          Case{true, false, u"10\rSo", u"So"}, Case{true, false, u"10\tSo", u"(S)(o)"}}) {
        SCOPED_TRACE(WString(steps));
        SetHostProfile(isEditor ? EditorProfile : SmallPlayerProfile);
        playback.playing = plays;
        heard.clear();
        EndTyping();
        field->EnterEditFocus();
        Do(steps);
        EXPECT_EQ(WString(heard), WString(rest));
        EXPECT_FALSE(field->IsEditing());
    }
    playback.playing = 0;
}

TEST_F(TypingTest, CharactersTypedAfterAClickOnADisabledFieldAreIgnored) {
    field->ExitEditFocus(true);
    const auto spin = NewObject<SpinObject>(
        screen, {tag::X(10), tag::Y(50), tag::Width(60), tag::Height(20), SpinObject::Maximum(99)});
    const auto label = NewObject<LabelObject>(
        screen, {tag::X(100), tag::Y(50), tag::Text("Time"), LabelObject::Control(spin.get())});
    spin->Disable();
    for (const int x : {20, 105}) {
        heard.clear();
        Click(x, 60);
        Do(u"…20…3☟4");
        EXPECT_EQ(WString(heard), u"(2)(0)34");
    }
    EXPECT_EQ(spin->GetValue(), 0);
}

TEST_F(TypingTest, AHeldKeyRepeatsOnlyInTheFieldWhereItWasPressed) {
    const auto other = NewObject<TextObject>(
        screen, {tag::X(10), tag::Y(50), tag::Width(200), tag::Height(20), TextObject::Editable(true)});
    Event held = Event::Text(u'a');
    Play({held});
    held.repeated = true;
    Play({held});
    EXPECT_EQ(field->GetText(), "aa");
    other->EnterEditFocus();
    Play({held});
    field->EnterEditFocus(); // the text is edited again, but the key was pressed before that
    Play({held});
    field->ExitEditFocus(true);
    Play({held});
    EXPECT_EQ(field->GetText(), "aa");
    EXPECT_EQ(other->GetText(), "");
    EXPECT_EQ(heard, u"");

    field->EnterEditFocus();
    Event enter = Event::Text(key::Enter);
    Play({enter});
    field->EnterEditFocus();
    enter.repeated = true;
    Play({enter});
    EXPECT_TRUE(field->IsEditing());
}

TEST_F(TypingTest, TypingDoesNotAnswerANewMessageBox) {
    const auto ask = [this](std::initializer_list<std::pair<std::chrono::milliseconds, char16_t>> keys) {
        const auto now = clock.Now();
        for (const auto& [after, letter] : keys) desktop.ScriptAt(now + after, Event::Text(letter));
        return RequesterClass().Requester("Go on?", 1, "&Yes||&No||&Later", "Question");
    };
    const ScopedValue<bool> attended{guiSettings.attended, true};
    for (const bool isEditor : {true, false}) {
        SetHostProfile(isEditor ? EditorProfile : SmallPlayerProfile);
        for (const std::u16string typed : {u"dog", u"dog\r"}) {
            field->EnterEditFocus();
            Do(typed);
            EXPECT_EQ(ask({{100ms, u'y'}, {1200ms, u'l'}}), 2);
            field->EnterEditFocus();
            Do(typed);
            EXPECT_EQ(ask({{100ms, u'y'}, {200ms, key::Enter}}), 1);
        }
        Do(u"☟");
        EXPECT_EQ(ask({{100ms, u'y'}}), 0);
    }
}

} // namespace
