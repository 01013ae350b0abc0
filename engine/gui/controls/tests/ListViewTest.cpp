/*
 * Checks a list of rows: where rows are added, how they are searched, how clicks and keys select
 * them, and how the list scrolls. Each list stands at (100, 100) and is 108 high, in a parent box
 * that records messages, so tests can compare the state of the list with what it told its parent.
 * Mouse tests find rows through RowAtPoint instead of assuming a row height, because that depends
 * on the font.
 */
#include "engine/gui/base/tests/GuiTest.h"
#include "engine/gui/controls/ListViewObject.h"
#include "engine/host/Format.h"

#include <set>

using namespace ambrel;

namespace {

class ListViewTest : public GuiTest {
protected:
    ListViewTest() { parent.Create(screen, {tag::Width(640), tag::Height(480)}); }

    GuiPtr<ListViewObject> MakeList(const TagList& tags = {}) {
        return NewObject<ListViewObject>(
            &parent, TagList{tag::X(100), tag::Y(100), tag::Width(200), tag::Height(108)}.Add(tags));
    }
    // Position -1 appends, so the rows keep the order of the texts.
    static void Fill(ListViewObject& list, std::initializer_list<const char*> texts, int position = -1) {
        for (const char* text : texts) list.AddItem(text, position);
    }
    static std::vector<std::string> Texts(const ListViewObject& list) {
        std::vector<std::string> texts;
        for (int i = 0; i < list.GetRowCount(); ++i) texts.push_back(list.GetItemText(i, 0).ToUtf8());
        return texts;
    }
    // Tries each height in the list until it meets the row, and clicks its topmost seen point.
    // Height y in the list is 103 + y on the screen. A row that is scrolled out of view makes the
    // test fail.
    void ClickRow(ListViewObject& list, int row) {
        for (int y = 0; y < 108; ++y) {
            if (list.RowIndex(list.RowAtPoint(10, y)) != row) continue;
            Play({Event::Pointer(EventKind::PointerMove, {110, 103 + y})});
            Click(110, 103 + y);
            return;
        }
        FAIL() << "row " << row << " is not seen";
    }
    void Wheel(int notches) {
        Event event;
        event.kind = EventKind::Wheel;
        // One notch is 120 units. Positive values scroll towards the first row.
        event.wheel = notches * 120;
        Play({event});
    }

    TestBox parent;
};

using Strings = std::vector<std::string>;

TEST_F(ListViewTest, RowsStandWhereTheyWereAdded) {
    const auto list = MakeList();
    // An empty text adds no row and gives null.
    EXPECT_EQ(list->AddItem(u""), nullptr);
    Fill(*list, {"beta", "Alpha", "alpha"}, ListViewObject::Sorted);
    // Case does not count in sorting. A new row goes before the first one that is not smaller, so
    // "alpha" stands before the "Alpha" that was added earlier.
    EXPECT_EQ(Texts(*list), Strings({"alpha", "Alpha", "beta"}));
    list->AddItem("zeta", 0);
    // A position beyond the end appends the row.
    list->AddItem("last", 99);
    // The list is no longer in order here. "Beta" goes before "zeta", the first row that is not
    // smaller, and not next to "beta".
    list->AddItem("Beta", ListViewObject::Sorted);
    EXPECT_EQ(Texts(*list), Strings({"Beta", "zeta", "alpha", "Alpha", "beta", "last"}));
    list->DeleteRow(1);
    // The "|B" stays in the stored text. It is left out when the text is read, until LIST_MARKUP
    // is set.
    list->SetItemText(0, 0, "|BOmega");
    EXPECT_EQ(Texts(*list), Strings({"Omega", "alpha", "Alpha", "beta", "last"}));
    list->AddMode(ListViewObject::LIST_MARKUP);
    EXPECT_EQ(list->GetItemText(0, 0), u"|BOmega");
}

TEST_F(ListViewTest, SearchesTakeTheFirstRowThatFits) {
    const auto list = MakeList();
    Fill(*list, {"aa", "Ac", "b"});
    constexpr int AnyCase = ListViewObject::MATCH_ANYCASE, AtOrAfter = ListViewObject::MATCH_ATORAFTER;
    // The whole text must fit, so "a" does not find "aa". With regard to case, "Ac" sorts before
    // "ab", so the search at or after "ab" gives row 2; without it, "Ac" in row 1 fits. If all
    // rows are smaller, as for "z", the last row is given. An empty text finds nothing.
    const struct {
        const char* text;
        int match;
        int start;
        int found;
    } cases[] = {
        {"aa", 0, 0, 0},        {"ac", 0, 0, -1},        {"ac", AnyCase, 0, 1},
        {"a", AnyCase, 0, -1},  {"ab", AtOrAfter, 0, 2}, {"ab", AtOrAfter | AnyCase, 0, 1},
        {"z", AtOrAfter, 0, 2}, {"aa", 0, 1, -1},        {"", AtOrAfter, 0, -1},
    };
    for (const auto& [text, match, start, found] : cases)
        EXPECT_EQ(list->FindIndexFromText(text, match, start), found) << text << ", " << match;

    const auto numbers = MakeList({ListViewObject::Numeric(true)});
    // Here values are compared, so "10" finds "010". Beyond the largest number the result is -1,
    // not the last row as with texts.
    Fill(*numbers, {"5", "010", "20"});
    EXPECT_EQ(numbers->FindIndexFromText("10"), 1);
    EXPECT_EQ(numbers->FindIndexFromText("11", AtOrAfter), 2);
    EXPECT_EQ(numbers->FindIndexFromText("21", AtOrAfter), -1);
}

TEST_F(ListViewTest, AClickSelectsAndAnotherTakesItBack) {
    // Each case lists the rows clicked in turn, the rows selected at the end and the first
    // parameter of the last message. That is 0 while a row is still selected, whatever its number,
    // and -1 when the last click left none.
    const struct {
        int mode;
        std::vector<int> clicks;
        std::vector<int> selected;
        MessParam told;
    } cases[] = {
        {0, {1, 2}, {2}, 0},
        {0, {1, 1}, {}, -1},
        {ListViewObject::LIST_KEEPSELECTED, {1, 1}, {1}, 0},
        {ListViewObject::LIST_MULTIPLE, {2, 0, 1, 2}, {0, 1}, 0},
    };
    for (const auto& [mode, clicks, selected, told] : cases) {
        const auto list = MakeList({ListViewObject::Mode(mode)});
        Fill(*list, {"a", "b", "c"});
        parent.heard.clear();
        for (const int row : clicks) ClickRow(*list, row);
        std::vector<int> rows;
        for (const ListViewRow* row : list->GetSelection()) rows.push_back(list->RowIndex(row));
        EXPECT_EQ(rows, selected);
        // Each click is reported, also one that takes a selection back.
        EXPECT_EQ(std::ranges::count(parent.heard, MSG_PRESSED), clicks.size());
        EXPECT_EQ(parent.last[0], told);
    }
}

TEST_F(ListViewTest, ShiftSelectsAllRowsUpToTheClickedOne) {
    const auto list = MakeList({ListViewObject::Mode(ListViewObject::LIST_MULTIPLE)});
    Fill(*list, {"a", "b", "c", "d"});
    ClickRow(*list, 2);
    // The clicks carry no key state of their own, so Shift is set on the desktop and must be
    // released again afterwards.
    desktop.SetKeyDown(platform::key::Shift, true);
    ClickRow(*list, 0);
    desktop.SetKeyDown(platform::key::Shift, false);
    EXPECT_EQ(list->GetSelection().size(), 3u);
    // The range runs upwards from row 2 to row 0, so row 3 stays as it was.
    EXPECT_FALSE(list->GetRowPointer(3)->selected);
}

TEST_F(ListViewTest, OnlyTwoClicksOnOneRowAreADoubleClick) {
    // Without this mode, another click on row 0 would take its selection back.
    const auto list = MakeList({ListViewObject::Mode(ListViewObject::LIST_KEEPSELECTED)});
    Fill(*list, {"a", "b"});
    const auto second = [&](int y) {
        parent.heard.clear();
        Play({Event::Pointer(EventKind::DoubleClick, {110, y}, platform::PointerButton::Left),
              Event::Pointer(EventKind::PointerUp, {110, y}, platform::PointerButton::Left)});
        return std::ranges::count(parent.heard, MSG_DBLCLICK);
    };
    ClickRow(*list, 0);
    // The pointer is still where ClickRow clicked, at the top of row 0, so this height meets the
    // same row again.
    const int first = static_cast<int>(mouse.y);
    EXPECT_EQ(second(first), 1);
    // This is still inside the list, which ends at 208, but no row is there.
    EXPECT_EQ(second(200), 0) << "below the rows";
    ClickRow(*list, 0);
    // The point 15 further down is already in row 1, so this counts as a single click there.
    EXPECT_EQ(second(first + 15), 0);
    EXPECT_EQ(list->SelectedRowIndex(), 1) << "a second click on another row selects that row";
}

TEST_F(ListViewTest, ALockedListOnlyTellsOfClicks) {
    const auto list = MakeList({ListViewObject::SelectionLocked(true)});
    Fill(*list, {"a", "b"});
    ClickRow(*list, 1);
    // The click selects nothing, but the parent still hears of it.
    EXPECT_EQ(list->SelectedRowIndex(), -1);
    EXPECT_THAT(parent.heard, testing::Contains(MSG_PRESSED));
}

TEST_F(ListViewTest, TheLastRowsFillTheView) {
    const auto list = MakeList();
    for (int i = 0; i < 20; ++i) list->AddItem(Format("%d", i));
    // The list does not scroll so far that row 19 stands alone at the top. It stops where the last
    // rows fill the view, and that top row is read back because it depends on the font.
    list->SetTop(19);
    const int top = list->GetTopRowIndex();
    EXPECT_EQ(list->RowIndex(list->RowAtPoint(10, 5)), top);
    EXPECT_NE(list->RowAtPoint(10, 85), nullptr) << "rows of a large font leave some room";
    list->SetTop(5);
    EXPECT_EQ(list->GetTopRowIndex(), 5);
    // The pointer must be over the list for the wheel to reach it.
    Play({Event::Pointer(EventKind::PointerMove, {110, 120})});
    Wheel(1);
    EXPECT_EQ(list->GetTopRowIndex(), 4);
    // More notches than needed, to show that the wheel stops at the same top row as SetTop.
    for (int i = 0; i < 20; ++i) Wheel(-1);
    EXPECT_EQ(list->GetTopRowIndex(), top);

    // Deleting rows above the visible part does not scroll the list. If all rows fit, it is not scrolled.
    list->SetTop(5);
    list->DeleteRow(0);
    // The row with the text "5" now has index 4 and is still the top one.
    EXPECT_EQ(list->GetItemText(list->GetTopRowIndex(), 0), u"5");
    while (list->GetRowCount() > 2) list->DeleteRow(0);
    list->UpdateListView();
    EXPECT_EQ(list->GetTopRowIndex(), 0);
}

TEST_F(ListViewTest, ScrollingIgnoresRowsThatWereJustDeleted) {
    const auto list = MakeList();
    for (int i = 0; i < 500; ++i) list->AddItem(Format("%d", i));
    list->SetTop(400);
    Play({Event::Pointer(EventKind::PointerMove, {110, 120})});
    // The list was scrolled to row 400, far beyond the two rows it has now.
    list->DeleteAllRows();
    Fill(*list, {"one", "two"});
    // The mouse wheel is turned before the new rows are drawn.
    list->OnMess(nullptr, MSG_INTELLIWHEEL, 0, 0, 0);
    EXPECT_EQ(list->GetTopRowIndex(), 0);
    EXPECT_EQ(list->RowIndex(list->RowAtPoint(10, 5)), 0);
}

TEST_F(ListViewTest, TheScrollBarReachesBothEnds) {
    const auto list = MakeList();
    for (int i = 0; i < 50; ++i) list->AddItem(Format("%d", i));
    Settle();
    list->SetTop(49);
    const int last = list->GetTopRowIndex();
    list->SetTop(0);
    // The point is 8 from the right edge of the list, on the scroll bar. The button stays down
    // during both moves, which end below and above the list, so the position must be limited at
    // both ends.
    Play({Event::Pointer(EventKind::PointerMove, {292, 122}),
          Event::Pointer(EventKind::PointerDown, {292, 122}, platform::PointerButton::Left),
          Event::Pointer(EventKind::PointerMove, {292, 400})});
    EXPECT_EQ(list->GetTopRowIndex(), last);
    Play({Event::Pointer(EventKind::PointerMove, {292, 0})});
    EXPECT_EQ(list->GetTopRowIndex(), 0);
    // Ends the drag.
    Play({Event::Pointer(EventKind::PointerUp, {292, 0}, platform::PointerButton::Left)});
}

TEST_F(ListViewTest, ObjectsAreShownOnlyWithTheirRows) {
    const auto list = MakeList();
    std::vector<TestBox*> boxes;
    for (int i = 0; i < 10; ++i) {
        auto box = std::make_unique<TestBox>();
        box->Create(list.get(), {tag::Width(20), tag::Height(40)});
        boxes.push_back(box.get());
        // The row takes over the box. The plain pointers in boxes stay usable because no row is
        // deleted in this test.
        list->AddItem(GuiPtr<>(box.release()));
    }
    list->SetTop(4);
    // The boxes are 40 high, so two fit into the height of 108 and a third would need 120. A box
    // that would be cut off is hidden.
    for (int i = 0; i < 10; ++i) EXPECT_EQ(boxes[i]->IsVisible(), i == 4 || i == 5) << i;
    list->SetViewMode(ListViewObject::View::Flow);
    list->UpdateListView();
    // In this view the boxes stand side by side, and those that do not fit go to a further line.
    EXPECT_EQ(boxes[1]->GetY(), boxes[0]->GetY());
    EXPECT_GT(boxes[9]->GetY(), boxes[0]->GetY());
}

TEST_F(ListViewTest, KeysMoveTheHighlight) {
    const auto list = MakeList({ListViewObject::Mode(ListViewObject::LIST_KEYBOARD)});
    for (int i = 0; i < 30; ++i) list->AddItem(Format("%d", i));
    ClickRow(*list, 2);
    for (const int key : {platform::key::Down, platform::key::Down, platform::key::Up})
        Play({Event::Key(EventKind::KeyDown, key)});
    // The keys went down twice and up once, but the selection is still the clicked row. Only the
    // highlight has moved.
    EXPECT_EQ(list->SelectedRowIndex(), 2);
    Play({Event::Key(EventKind::KeyDown, platform::key::End)});
    EXPECT_GT(list->GetTopRowIndex(), 20);
}

TEST_F(ListViewTest, PageDownShowsEveryRow) {
    const auto list = MakeList({ListViewObject::Mode(ListViewObject::LIST_KEYBOARD)});
    // Compares rows by address, which is possible because none is deleted meanwhile.
    std::set<const ListViewRow*> rows, seen;
    for (int i = 0; i < 30; ++i) rows.insert(list->AddItem(Format("%d", i)));
    ClickRow(*list, 2);
    for (int page = 0; page < 10; ++page) {
        // Collects what is seen before each key press. If a page moved further than the view is
        // high, the rows between would be missing from seen. Ten pages are enough for 30 rows.
        for (int y = 0; y < 108; ++y)
            if (const ListViewRow* row = list->RowAtPoint(10, y)) seen.insert(row);
        Play({Event::Key(EventKind::KeyDown, platform::key::PageDown)});
    }
    EXPECT_EQ(seen, rows);
}

} // namespace
