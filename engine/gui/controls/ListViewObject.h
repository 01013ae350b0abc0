#pragma once

#include "engine/gui/controls/ButtonObject.h"
#include "engine/gui/controls/ScrollBarObject.h"

#include <memory>
#include <vector>

namespace ambrel {

/// One cell of a row: a text, which the list draws itself, or any object.
struct ListViewItem {
    WString markup;
    WString text; ///< without markup
    GuiRef<> object;
    GuiPtr<> owned;
    int width = 0;
    int height = 0;
};

struct ListViewRow {
    /// For whoever fills the list, such as the address of what the row stands for.
    intptr_t id = 0;
    std::vector<ListViewItem> items;
    bool selected = false;
    int width = 0;
    int height = 0;
};

/// Rows of texts or objects, side by side in columns or flowing like words, that the user scrolls through and
/// selects from. Only the rows that are seen cost time, however many there are.
///
/// After each click on a row the parent hears MSG_PRESSED, with p1 = -1 when nothing is selected any more,
/// and MSG_DBLCLICK after a double click. A position of -1 means the end.
class ListViewObject : public WindowBaseObject {
public:
    enum ModeBit {
        LIST_MULTIPLE = 0x01,     ///< selecting a row leaves the others selected
        LIST_KEEPSELECTED = 0x08, ///< a click on a selected row does not unselect it
        LIST_MARKUP = 0x10,       ///< GetItemText answers the markup too
        LIST_KEYBOARD = 0x20,     ///< a click takes the keyboard focus; the listener hears the keys
    };
    enum class View {
        List = 1, ///< each row in a line of its own
        Flow = 2, ///< as many rows in a line as it has room for
    };
    /// Position for AddItem: where the text belongs in the alphabet.
    static constexpr int Sorted = -2;

    static constexpr TagKey<int> Mode{10001};
    /// Free pixels after each row of a flowing list, and between lines.
    static constexpr TagKey<int> HorizontalGap{10002}, VerticalGap{10003};
    static constexpr TagKey<bool> SelectionLocked{10005}, NoHighlight{10006};
    /// Searches compare numbers.
    static constexpr TagKey<bool> Numeric{193};

    ListViewObject();
    ~ListViewObject() override;
    bool Create(GObject* parent, const TagList& tags = {}) override;
    void ParseTag(const TagItem& item) override;
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;
    QuickPress SecondPress() override;
    void Draw() override;
    void Show() override;
    void Resize(const Rect& placement) override;

    // --- Rows: ListViewObject.cpp ---

    /// Null for an empty text.
    ListViewRow* AddItem(const WString& text, int position = -1);
    ListViewRow* AddItem(GObject* object, int position = -1);
    /// The list keeps the object as long as the row.
    ListViewRow* AddItem(GuiPtr<> object, int position = -1);
    /// Adds a cell to a row.
    void AddItem(ListViewRow* row, const WString& text, int position = -1);
    void AddItem(ListViewRow* row, GuiPtr<> object, int position = -1);
    void DeleteRow(ListViewRow* row) { DeleteRow(RowIndex(row)); }
    void DeleteRow(int index);
    void DeleteAllRows();

    int GetRowCount() const { return static_cast<int>(rows_.size()); }
    ListViewRow* GetRowPointer(int index) const;
    /// -1 for a row that is not in the list.
    int RowIndex(const ListViewRow* row) const;
    WString GetItemText(int row, int column) const;
    /// False when there is no text there.
    bool SetItemText(int row, int column, const WString& text);

    enum Match { MATCH_EXACT = 0, MATCH_ANYCASE = 1, MATCH_ATORAFTER = 2, MATCH_BEGINNING = 4 };
    /// Searches the first cells from `start` on. With MATCH_ATORAFTER, in a sorted list, the answer is where
    /// the text begins or would stand, at most the last row; otherwise -1 when nothing is found.
    int FindIndexFromText(const WString& text, int match = MATCH_EXACT, int start = 0) const;
    int FindIndexFromId(intptr_t id) const;

    void SetMode(int bits) { mode_ = bits; }
    void AddMode(int bits) { mode_ |= bits; }
    void SetViewMode(View view);

    // --- Columns ---

    void AddColumn(int width, const WString& title);
    void SetColumnTitle(int column, const WString& title);
    void ShowHeader(bool show);

    // --- Selection ---

    /// Null selects nothing.
    void SelectRow(ListViewRow* row);
    void SelectRow(int index) { SelectRow(GetRowPointer(index)); }
    void UnSelectRow(ListViewRow* row);
    void UnSelectSelected();
    /// Of the row selected first; -1 or null when none is.
    int SelectedRowIndex() const { return RowIndex(FirstSelectedRow()); }
    ListViewRow* FirstSelectedRow() const { return selection_.empty() ? nullptr : selection_.front(); }
    /// In the order of their selection.
    const std::vector<ListViewRow*>& GetSelection() const { return selection_; }
    /// For windows that have the keys: arrows and their like select another row, which is heard as a click.
    /// False for other keys.
    bool SelectByKey(int key);
    /// Shows the row as if the mouse were over it.
    void HighLight(ListViewRow* row);

    // --- Scrolling: ListViewLayout.cpp ---

    /// Places the rows now instead of with the next frame.
    void UpdateListView();
    /// Scrolls until the row is in the first line, or the end of the list in the last one.
    void SetTop(int index);
    int GetTop() const { return top_; }
    /// Scrolls only when the row is not completely seen.
    void MakeVisible(int index);
    void MakeVisible(const ListViewRow* row) { MakeVisible(RowIndex(row)); }
    /// Returns the first row below the visible ones, or the last row. Scrolls to `row` before.
    int RowOnNextPage(int row);
    /// Returns the first of the rows that fit into the list above `row`.
    int RowOnPreviousPage(int row);
    /// The row at a point of the list.
    ListViewRow* RowOver(double x, double y);
    int RowIndexUnderMouse();
    /// What the list needs to show all rows of the List view.
    int GetTotalHeight();

    /// Also hears MSG_PRESSED, and the keys of a list with LIST_KEYBOARD.
    void SetListener(GObject* listener) { listener_ = listener; }
    /// Takes or gives up the keyboard focus, in lists with LIST_KEYBOARD.
    void SetKeyboardActive(bool active);

protected:
    void UpdateLook() override;

private:
    struct Line {
        int firstRow;
        int y; ///< from the top of the first line
        int height;
    };
    struct Column {
        int width;
        GuiPtr<ButtonObject> title;
    };
    struct PlacedRow {
        ListViewRow* row;
        Rect area;
    };

    ListViewRow* Insert(ListViewItem item, int position);
    void AddItem(ListViewRow& row, ListViewItem item, int position);
    static ListViewItem TextItem(const WString& text);
    static ListViewItem ObjectItem(GObject& object);
    int SortedPosition(const WString& text) const;
    void Measure(ListViewRow& row) const;
    void Changed();

    // ListViewLayout.cpp
    bool HasHeader() const { return headerShown_ && !columns_.empty(); }
    int StartY() const;
    int ViewHeight() const;
    int RightEdge() const;
    void BreakLines();
    void PlaceRows();
    void PlaceObjects(const PlacedRow& placed);
    void UpdateScrollBar();
    void ScrollToLine(int line);
    int LineOf(int row) const;
    int LastTopLine() const;
    int LinesFrom(int line) const;
    double CellX(const ListViewRow& row, size_t item) const;
    double CellWidth(const PlacedRow& placed, size_t item) const;

    // ListViewInput.cpp
    bool IsMouseOnRows() const;
    void Click();
    void TurnWheel();
    void ScrollBarMoved();
    void KeyDown(int key);
    int RowAfterKey(int key, int current);
    int Neighbour(int row, int lines) const;
    void PassOn(GObject* sender, int message, MessParam p1, MessParam p2);

    std::vector<std::unique_ptr<ListViewRow>> rows_;
    std::vector<ListViewRow*> selection_;
    std::vector<Line> lines_;
    std::vector<PlacedRow> placed_; ///< what is seen now
    std::vector<GuiRef<>> shownObjects_;
    std::vector<Column> columns_;
    GuiPtr<ScrollBarObject> scrollBar_;
    GuiRef<> listener_;

    ListViewRow* highlighted_ = nullptr;
    ListViewRow* anchor_ = nullptr;  ///< last selected by a click
    ListViewRow* pressed_ = nullptr; ///< under the mouse button
    PressCapture press_{[this](bool released) {
        if (released && IsMouseOnRows()) Click();
    }};
    ListViewRow* clicked_ = nullptr; ///< by the last click
    int top_ = 0;
    int topLine_ = 0;
    int mode_ = 0;
    View view_ = View::List;
    int horizontalGap_ = 5;
    int verticalGap_ = 0;
    int plainHeight_ = 0; ///< of a text without markup
    bool headerShown_ = false;
    bool selectionLocked_ = false;
    bool noHighlight_ = false;
    bool numeric_ = false;
    bool sorted_ = true; ///< every row was added where it belongs
    bool stale_ = false; ///< rows have changed since they were placed
    bool scrolledByBar_ = false;
};

} // namespace ambrel
