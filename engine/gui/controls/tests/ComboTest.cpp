#include "engine/gui/base/input/KeyFocus.h"
#include "engine/gui/base/tests/GuiTest.h"
#include "engine/gui/controls/ComboObject.h"

#include <set>

using namespace ambrel;

namespace {

class ComboTest : public GuiTest {
protected:
    ComboTest() {
        parent.Create(screen, {tag::Width(640), tag::Height(480)});
        parent.onMessage = [this](int message) {
            if (message == MSG_VALUECHANGED || message == MSG_SELECTED)
                told.push_back({message, static_cast<int>(parent.last[0])});
        };
    }
    GuiPtr<ComboObject> MakeCombo(std::initializer_list<const char*> rows, const TagList& tags = {}) {
        auto combo = NewObject<ComboObject>(
            &parent, TagList{tag::X(100), tag::Y(100), tag::Width(120), tag::Height(18)}.Add(tags));
        for (const char* row : rows) combo->AddItem(row);
        combo->SelectIndex(0);
        return combo;
    }
    void Type(std::u16string_view text) {
        for (const char16_t character : text) Play({Event::Text(character)});
    }
    void Press(int key) { Play({Event::Key(EventKind::KeyDown, key), Event::Key(EventKind::KeyUp, key)}); }
    void ClickListRow(const ComboObject& combo, int row) {
        const int y = static_cast<int>(combo.GetY() + combo.GetHeight()) + 10 + row * 15;
        Play({Event::Pointer(EventKind::PointerMove, {110, y})});
        Click(110, y);
    }

    using Told = std::vector<std::pair<int, int>>;
    TestBox parent;
    Told told;
};

TEST_F(ComboTest, TypingFindsARowAndEnterSelectsIt) {
    const auto combo = MakeCombo({"cherry", "apple", "Banana"});
    Click(110, 108);
    Type(u"ba");
    EXPECT_TRUE(combo->IsOpen());
    EXPECT_EQ(combo->GetList().SelectedRowIndex(), 2);
    EXPECT_EQ(combo->GetEditText(), u"ba");
    EXPECT_EQ(told, Told());
    Type(u"\r");
    EXPECT_FALSE(combo->IsOpen());
    EXPECT_EQ(combo->GetEditText(), u"Banana");
    EXPECT_EQ(told, Told({{MSG_VALUECHANGED, 2}, {MSG_SELECTED, 2}}));

    // A typed text that is not in the list is discarded.
    Click(110, 108);
    Type(u"kiwi\r");
    EXPECT_EQ(combo->GetEditText(), u"Banana");
    EXPECT_EQ(combo->GetList().GetRowCount(), 3);
}

TEST_F(ComboTest, TheListIsHiddenWhileNoRowBeginsWithTheTypedText) {
    for (const TagList& tags :
         {TagList(), TagList{ComboObject::AddsTyped(true)}, TagList{ComboObject::FreeText(true)}}) {
        const auto combo = MakeCombo({"Answer", "Score"}, tags);
        Click(110, 108);
        for (const auto& [typed, isOpen] : {std::pair(u's', true), {u'x', false}, {u'y', false}}) {
            Type({&typed, 1});
            EXPECT_EQ(combo->IsOpen(), isOpen) << combo->GetEditText().ToUtf8();
        }
        Type(u"\b\b");
        EXPECT_TRUE(combo->IsOpen());
        EXPECT_EQ(combo->GetEditText(), u"s");
        Press(platform::key::Escape);
        EXPECT_FALSE(combo->IsOpen());
    }
}

TEST_F(ComboTest, AClickBelowTheFieldAcceptsATypedNameWhileTheListIsHidden) {
    const auto combo = MakeCombo({"Answer", "Score"}, {ComboObject::AddsTyped(true)});
    Click(110, 108);
    Type(u"Wins");
    Click(110, 140);
    EXPECT_EQ(combo->GetEditText(), u"Wins");
    EXPECT_EQ(combo->GetList().GetRowCount(), 3);
}

TEST_F(ComboTest, LettersTypedWithoutAPauseSelectARowTogether) {
    const auto combo =
        MakeCombo({"Harbour", "IMG_0001", "IMG_0027", "Island"}, {ComboObject::Editable(false)});
    Click(110, 108);
    const struct {
        std::u16string_view typed;
        const char16_t* selected;
    } cases[] = {{u"img_002", u"IMG_0027"},
                 {u"i", u"Island"},
                 {u"i", u"IMG_0001"},
                 {u"is", u"Island"},
                 {u"ix", u"IMG_0001"}};
    for (const auto& each : cases) {
        clock.Advance(std::chrono::milliseconds(1100));
        Type(each.typed);
        EXPECT_EQ(combo->GetEditText(), each.selected);
    }
}

TEST_F(ComboTest, AClickInTheListChooses) {
    for (const bool editable : {true, false}) {
        told.clear();
        const auto combo = MakeCombo({"a", "b", "c"}, {ComboObject::Editable(editable)});
        Play({Event::Pointer(EventKind::PointerMove, {110, 108})});
        Click(110, 108);
        ASSERT_TRUE(combo->IsOpen());
        ClickListRow(*combo, 1);
        EXPECT_FALSE(combo->IsOpen());
        EXPECT_EQ(combo->GetEditText(), u"b");
        EXPECT_EQ(told,
                  editable ? Told({{MSG_VALUECHANGED, 1}, {MSG_SELECTED, 1}}) : Told({{MSG_SELECTED, 1}}));
    }
}

TEST_F(ComboTest, ArrowKeysWrapAroundAndEscapeCancels) {
    const auto combo = MakeCombo({"a", "b", "c"});
    Click(110, 108);
    Press(platform::key::Up);
    EXPECT_EQ(combo->GetEditText(), u"c");
    Press(platform::key::Down);
    Press(platform::key::Down);
    EXPECT_EQ(combo->GetEditText(), u"b");
    Press(platform::key::Escape);
    EXPECT_EQ(combo->GetEditText(), u"a");
    EXPECT_FALSE(combo->IsOpen());
    EXPECT_EQ(told, Told());

    Click(110, 108);
    Press(platform::key::Down);
    Play({Event::Pointer(EventKind::PointerMove, {500, 400})});
    Click(500, 400);
    EXPECT_FALSE(combo->IsOpen());
    EXPECT_EQ(told, Told({{MSG_VALUECHANGED, 1}, {MSG_SELECTED, 1}}));
}

TEST_F(ComboTest, PageKeysMoveByTheVisibleRows) {
    const auto combo = MakeCombo({});
    for (int i = 0; i < 100; ++i) combo->AddItem(WString(i));
    combo->SelectIndex(50);
    Click(110, 108);
    Press(platform::key::PageDown);
    const int page = combo->GetList().SelectedRowIndex() - 50;
    EXPECT_EQ(page, 9);
    Press(platform::key::PageUp);
    Press(platform::key::PageUp);
    EXPECT_EQ(combo->GetList().SelectedRowIndex(), 50 - page);
    for (int i = 0; i < 10; ++i) Press(platform::key::PageUp);
    EXPECT_EQ(combo->GetList().SelectedRowIndex(), 0);
}

TEST_F(ComboTest, PageDownShowsEveryRowWhateverItsHeight) {
    const auto combo = MakeCombo({});
    ListViewObject& list = combo->GetList();
    std::set<const ListViewRow*> rows, seen;
    for (int i = 0; i < 60; ++i) rows.insert(combo->AddItem(WString(i) + (i < 30 ? "" : "\n\n")));
    combo->SelectIndex(0);
    Click(110, 108);
    for (int page = 0; page < 30; ++page) {
        for (int y = 0; y < list.GetHeight(); ++y)
            if (const ListViewRow* row = list.RowAtPoint(20, y)) seen.insert(row);
        Press(platform::key::PageDown);
    }
    EXPECT_EQ(seen, rows);
}

TEST_F(ComboTest, AnOpenListReceivesEveryKey) {
    TestBox behind;
    behind.Create(screen);
    AddKeyHandler(&behind);
    const auto combo = MakeCombo({"ant", "bee", "Bat", "cat"}, {ComboObject::Editable(false)});
    Click(110, 108);
    for (const char16_t* letter : {u"bee", u"Bat", u"bee"}) {
        Type(u"b");
        EXPECT_EQ(combo->GetEditText(), letter);
    }
    Type(u"2\t");
    Press(platform::key::Delete);
    Press(platform::key::Left);
    EXPECT_EQ(combo->GetEditText(), u"bee");
    EXPECT_TRUE(combo->IsOpen());
    Type(u"\r");
    EXPECT_EQ(told, Told({{MSG_VALUECHANGED, 1}, {MSG_SELECTED, 1}}));
    EXPECT_THAT(behind.heard, testing::Not(testing::Contains(testing::AnyOf(MSG_KEYDOWN, MSG_CHARKEYDOWN))));
}

TEST_F(ComboTest, ARowCanBeChosenByDraggingFromTheArrow) {
    for (const bool editable : {true, false}) {
        told.clear();
        const auto combo = MakeCombo({"a", "b", "c"}, {ComboObject::Editable(editable)});
        const auto left = platform::PointerButton::Left;
        Play({Event::Pointer(EventKind::PointerMove, {210, 108}),
              Event::Pointer(EventKind::PointerDown, {210, 108}, left),
              Event::Pointer(EventKind::PointerMove, {150, 118 + 10 + 15}),
              Event::Pointer(EventKind::PointerUp, {150, 118 + 10 + 15}, left)});
        EXPECT_FALSE(combo->IsOpen());
        EXPECT_EQ(combo->GetEditText(), u"b");
        EXPECT_EQ(told.back(), std::pair(int(MSG_SELECTED), 1));
        Play({Event::Pointer(EventKind::PointerMove, {210, 108})});
        Click(210, 108);
        EXPECT_TRUE(combo->IsOpen()) << "after a short click";
    }
}

TEST_F(ComboTest, AClickElsewhereAcceptsACompleteName) {
    const auto combo = MakeCombo({"Annabel", "Anna", "Bert"});
    Click(110, 108);
    Type(u"anna");
    Click(500, 400);
    EXPECT_EQ(combo->GetEditText(), u"Anna");
    EXPECT_EQ(told, Told({{MSG_VALUECHANGED, 1}, {MSG_SELECTED, 1}}));
}

TEST_F(ComboTest, AddsTypedAddsNewTexts) {
    const auto fruit = MakeCombo({"apple", "kiwi"}, {ComboObject::AddsTyped(true)});
    Click(110, 108);
    Type(u"ki\r");
    EXPECT_EQ(fruit->GetSelectedIndex(), 2);
    EXPECT_EQ(fruit->GetEditText(), u"ki");
    Click(110, 108);
    Type(u"a |B\r"); // a vertical bar begins a formatting code, but must work as a typed letter here
    EXPECT_EQ(fruit->GetSelectedIndex(), 3);
    EXPECT_EQ(fruit->GetEditText(), u"a |B");
    Click(110, 108);
    Type(u"fig");
    Click(500, 400); // a click elsewhere also accepts the typed text
    EXPECT_EQ(fruit->GetSelectedIndex(), 4);
    Click(110, 108);
    Type(u"plum");
    Press(platform::key::Escape);
    EXPECT_EQ(fruit->GetEditText(), u"fig");

    const auto numbers = MakeCombo(
        {"10", "20"}, {ComboObject::AddsTyped(true), ComboObject::Numeric(true), ComboObject::Maximum(100)});
    Click(110, 108);
    Type(u"150\r");
    EXPECT_EQ(numbers->GetList().GetRowCount(), 2);
    EXPECT_EQ(numbers->GetEditText(), u"10");
    Click(110, 108);
    Type(u"15\r");
    EXPECT_EQ(numbers->GetSelectedIndex(), 2);

    const auto empty = MakeCombo({}, {ComboObject::AddsTyped(true)});
    Click(static_cast<int>(empty->GetX() + empty->GetWidth()) - 5, 108); // the arrow
    EXPECT_FALSE(empty->IsOpen());
    Type(u"Sre");
    Press(platform::key::Left);
    Press(platform::key::Left);
    Type(u"co\r"); // the caret must stay in the middle of the text
    EXPECT_EQ(empty->GetEditText(), u"Score");
}

TEST_F(ComboTest, TheLetterCaseOnlyCountsIfSeveralRowsMatch) {
    const auto combo = MakeCombo({"Answer", "Score", "score"}, {ComboObject::AddsTyped(true)});
    for (const auto& [typed, row] : {std::pair{u"score\r", 2}, {u"Score\r", 1}, {u"answer\r", 0}}) {
        Click(110, 108);
        Type(typed);
        EXPECT_EQ(combo->GetSelectedIndex(), row) << WString(typed);
    }
}

TEST_F(ComboTest, RenamesRowsChangesTheSelectedRow) {
    const auto combo = MakeCombo({"one", "two"}, {ComboObject::RenamesRows(true)});
    combo->SelectIndex(1);
    Click(110, 108);
    Type(u"zwei");
    EXPECT_EQ(combo->GetList().GetItemText(1, 0), u"zwei");
    EXPECT_THAT(parent.heard, testing::Contains(MSG_TEXTCHANGING));
    Press(platform::key::Escape);
    EXPECT_EQ(combo->GetList().GetItemText(1, 0), u"two");
    Click(110, 108);
    Type(u"drei\r");
    EXPECT_EQ(combo->GetList().GetItemText(1, 0), u"drei");
}

TEST_F(ComboTest, FreeTextStaysAsItIs) {
    const auto combo = MakeCombo({"one", "two"}, {ComboObject::FreeText(true)});
    EXPECT_TRUE(combo->SelectText(u"|three"));
    EXPECT_EQ(combo->GetEditText(), u"|three");
    EXPECT_EQ(combo->GetSelectedIndex(), -1);
    Click(110, 108);
    Type(u"four\r");
    EXPECT_EQ(combo->GetEditText(), u"four");
    EXPECT_FALSE(MakeCombo({"one"})->SelectText(u"three"));
}

TEST_F(ComboTest, ATextThatIsNotInTheListIsDiscarded) {
    const auto combo = MakeCombo({"Anna", "Bert"});
    combo->SetEditText("Zoe");
    const std::function<void()> attempts[] = {
        [&] { Type(u"qq"), Press(platform::key::Escape); },
        [&] { Type(u"qq"), Click(500, 400); },
        [&] { Press(platform::key::Down), Press(platform::key::Escape); },
    };
    for (const auto& attempt : attempts) {
        Click(110, 108);
        attempt();
        EXPECT_EQ(combo->GetEditText(), u"Zoe");
        EXPECT_EQ(combo->GetSelectedIndex(), -1);
    }
    EXPECT_EQ(told, Told());
}

TEST_F(ComboTest, TheWheelSelectsTheNextHigherOrLowerNumber) {
    const auto combo = MakeCombo({"6", "30", "36"}, {ComboObject::FreeText(true)});
    Play({Event::Pointer(EventKind::PointerMove, {110, 108})});
    for (const auto& [notches, number] : {std::pair(1, u"30"), std::pair(-1, u"36")}) {
        combo->SelectText(u"33");
        Event turn;
        turn.kind = EventKind::Wheel;
        turn.wheel = notches * 120;
        Play({turn});
        EXPECT_EQ(combo->GetEditText(), number);
    }

    // Turning the mouse wheel must not choose a row that starts an action.
    const auto actions = MakeCombo({}, {ComboObject::FreeText(true)});
    actions->AddItem("Open Editor...", ComboObject::ActionId, -1);
    actions->SetEditText({});
    Event turn;
    turn.kind = EventKind::Wheel;
    turn.wheel = 120;
    told.clear();
    Play({turn});
    actions->AddItem("walk");
    actions->SelectIndex(1);
    Play({turn});
    EXPECT_EQ(told, Told());
}

TEST_F(ComboTest, ALongListStaysOnTheScreen) {
    const auto combo = MakeCombo({}, {tag::Y(440)});
    for (int i = 0; i < 100; ++i) combo->AddItem("row");
    combo->OpenDropDownList();
    EXPECT_EQ(combo->GetList().GetY() + combo->GetList().GetHeight(), 440);
}

TEST_F(ComboTest, SavingWhileRenamingKeepsEnterAndEscapeWorking) {
    for (const Event& leave :
         {Event::Text(platform::key::Enter), Event::Key(EventKind::KeyUp, platform::key::Escape)}) {
        const auto combo = MakeCombo({"first", "second"}, {ComboObject::RenamesRows(true)});
        Click(110, 108);
        Type(u"third");
        static_cast<TextObject*>(GetEditedObject())->ApplyFieldInput();
        EXPECT_FALSE(combo->IsOpen());
        EXPECT_NE(GetEditedObject(), nullptr);
        Play({leave});
        EXPECT_EQ(GetEditedObject(), nullptr);
        EXPECT_EQ(combo->GetEditText(), u"third");
    }
}

} // namespace
