/*
 * Checks a dialog with a list and buttons: which answers it sends to its owner, when it closes,
 * and how it places its buttons and reads a layout text. The owner's message function records
 * answers and the closing. Open replaces the dialog with a new one of three rows and then clears
 * both records, so a test sees only what its own events cause.
 */
#include "engine/gui/controls/requesters/ListRequester.h"
#include "engine/gui/base/tests/GuiTest.h"

using namespace ambrel;
namespace key = platform::key;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class ListRequesterTest : public GuiTest {
protected:
    ListRequesterTest() {
        owner.Create(screen, {tag::Width(1), tag::Height(1)});
        owner.onMessage = [this](int message) {
            // The number of the answer is the first parameter of the message.
            if (message == MSG_CUSTOM1) answers.push_back(int(owner.last[0]));
            if (message == MSG_CUSTOM5) closed = true;
        };
    }

    // The default text makes two buttons, 0 for Load and 1 for Cancel. The letter after "&" is the
    // key that presses the button.
    ListRequester& Open(const ListRequesterOptions& options = {}, const char* buttons = "&Load||&Cancel") {
        requester.reset(new ListRequester);
        requester->Requester(&owner, "Choose:", 1, buttons, "Title", options);
        for (const char* name : {"one", "two", "three"}) requester->AddRow(name);
        requester->Show();
        Settle();
        answers.clear();
        closed = false;
        return *requester;
    }
    void ClickOn(const GObject& object) {
        // A point a little inside the upper left corner, which in a list lies on the first row.
        const Vector3 at = object.LocalToGlobal(6, 8);
        Play({Event::Pointer(EventKind::PointerMove, {int(at.x), int(at.y)})});
        Click(int(at.x), int(at.y));
    }

    TestBox owner;
    GuiPtr<ListRequester> requester;
    std::vector<int> answers;
    bool closed = false;
};

} // namespace

TEST_F(ListRequesterTest, AnswersAndCloses) {
    ClickOn(*Open().GetButton(0));
    EXPECT_THAT(answers, ElementsAre(0));
    EXPECT_TRUE(closed);
    EXPECT_FALSE(requester->IsVisible());

    Open();
    // End goes to row 2, the last of three, and Left goes back one to row 1.
    for (const int number : {key::End, key::Left}) Play({Event::Key(EventKind::KeyDown, number)});
    EXPECT_EQ(requester->SelectedRowIndex(), 1);
    // Drops what moving through the list may have sent, so that the next check sees only the
    // answer to Enter.
    answers.clear();
    Play({Event::Text(key::Enter)});
    EXPECT_THAT(answers, ElementsAre(1));
    Open();
    Play({Event::Key(EventKind::KeyUp, key::Escape)});
    EXPECT_THAT(answers, ElementsAre(ListRequester::AnswerEscape));
    EXPECT_TRUE(closed);
    EXPECT_TRUE(ExclusiveObjects.empty());
}

TEST_F(ListRequesterTest, DoesNotReportClosingAfterItsDeletion) {
    int closings = 0;
    ListRequesterOptions options;
    // Answer 0 deletes the dialog inside its own function, after which closed must not be called.
    // Answer 1 leaves the dialog alive, so its closing is counted.
    options.answered = [this](int answer) {
        if (answer == 0) requester.reset();
    };
    options.closed = [&closings] { ++closings; };
    ClickOn(*Open(options).GetButton(0));
    Settle();
    EXPECT_EQ(closings, 0);
    ClickOn(*Open(options).GetButton(1));
    EXPECT_EQ(closings, 1);
}

TEST_F(ListRequesterTest, OnlyADoubleClickOnTheListGivesTheFirstAnswer) {
    ListRequesterOptions options;
    // The dialog must stay open after the first click, so that the double click still meets the
    // button.
    options.closesAfterAnswer = false;
    const Vector3 at = Open(options).GetButton(1)->LocalToGlobal(6, 8);
    const platform::Point place{int(at.x), int(at.y)};
    ClickOn(*requester->GetButton(1));
    Play({Event::Pointer(EventKind::DoubleClick, place, platform::PointerButton::Left),
          Event::Pointer(EventKind::PointerUp, place, platform::PointerButton::Left)});
    // On a button, the second press gives that button's answer again. Answer 0 would mean that it
    // was taken for a double click on the list.
    EXPECT_THAT(answers, ElementsAre(1, 1));
}

TEST_F(ListRequesterTest, RowButtonsNeedASelectedRow) {
    ListRequesterOptions options;
    // Button 0 now needs a selected row. Its key does nothing at first, and works once the click
    // on the list has selected row 0.
    options.rowButtons = {0};
    options.closesAfterAnswer = false;
    Open(options);
    Play({Event::Text(u'l')});
    EXPECT_THAT(answers, IsEmpty());
    ClickOn(*requester->GetListView());
    EXPECT_THAT(answers, ElementsAre(ListRequester::AnswerRow));
    EXPECT_EQ(requester->SelectedRowIndex(), 0);
    Play({Event::Text(u'l')});
    EXPECT_EQ(answers.back(), 0);
    EXPECT_FALSE(closed);
}

TEST_F(ListRequesterTest, SpreadsItsButtons) {
    ListRequesterOptions options;
    options.common.width = 400;
    Open(options);
    // Button 1 ends at 240 + 109 = 349, which leaves 51 of the 400 on the right, nearly the same
    // as the 50 on the left.
    EXPECT_EQ(requester->GetButton(0)->GetX(), 50);
    EXPECT_EQ(requester->GetButton(1)->GetX(), 240);
    EXPECT_EQ(requester->GetButton(1)->GetWidth(), 109);
    // An empty button text makes no buttons at all.
    EXPECT_EQ(Open({}, "").GetButton(0), nullptr);
}

TEST_F(ListRequesterTest, ReadsALayout) {
    ListRequesterOptions options;
    options.showList = false;
    // Keywords are read without regard to case, and spaces, commas and semicolons all separate
    // numbers. Quoted text keeps its commas and capitals, a tooltip belongs to the entry before
    // it, and the unknown word is skipped.
    options.layout = "LABEL 10;20,1 100 20 'Name, In CAPITALS' tooltip 'label' "
                     "CheckBox 10,50,1,340,20,1 word ToolTip 'Say so' inputbox 10 80 1 100 20 'it' group 1 2";
    Open(options);
    EXPECT_EQ(requester->GetGadget(0)->GetText(), WString("Name, In CAPITALS"));
    // The check box keeps a width of 23, not the 340 of its entry.
    EXPECT_EQ(requester->GetGadget(1)->GetWidth(), 23);
    EXPECT_TRUE(requester->GetGadget(1)->GetToolTip()->EndsWith(u"Say so"));
    EXPECT_EQ(requester->GetGadget(2)->GetText(), WString("it"));
    EXPECT_EQ(requester->GetGadget(3), nullptr) << "an entry without its numbers is ignored";

    owner.heard.clear();
    ClickOn(*requester->GetGadget(1));
    EXPECT_THAT(owner.heard, testing::IsSupersetOf({MSG_PRESSED, MSG_RELEASED}));
    // This tooltip has no entry before it. The layout then gives no gadget, although the label
    // after it has all its five numbers.
    options.layout = "tooltip 'x' label 1 2 3 4 5 'y'";
    EXPECT_EQ(Open(options).GetGadget(0), nullptr);
}
