#pragma once

#include "engine/gui/controls/ButtonObject.h"
#include "engine/gui/controls/ScrollBarObject.h"

#include <memory>
#include <vector>

namespace ambrel {

/// One cell of a row in a list. It contains a text, which the list draws, or any object.
struct ListViewItem {
    WString markup;
    WString text; ///< text of the cell without markup
    GuiRef<> object;
    GuiPtr<> owned;
    int width = 0;
    int height = 0;
};

struct ListViewRow {
    /// Free for use by the code that fills the list, e.g. for the address of an object that the row
    /// represents.
    intptr_t id = 0;
    std::vector<ListViewItem> items;
    bool selected = false;
    int width = 0;
    int height = 0;
};

/// A list whose rows contain texts or objects. The user can scroll and select rows. The rows are arranged in
/// a column, or side by side like words in a text.
///
/// The parent receives MSG_PRESSED after each click on a row, and MSG_DBLCLICK after a double click. In
/// MSG_PRESSED, p1 is -1 if no row is selected after the click. In functions that add rows, the position -1
/// means the end of the list.
class ListViewObject : public WindowBaseObject {
public:
    enum ModeBit {
        LIST_MULTIPLE = 0x01,     ///< other rows stay selected when a row is selected
        LIST_KEEPSELECTED = 0x08, ///< a click on a selected row does not unselect it
        LIST_MARKUP = 0x10,       ///< GetItemText returns the text with its markup
        LIST_KEYBOARD = 0x20,     ///< a click gives the list the keyboard focus
    };
    enum class View {
        List = 1, ///< each row in a separate line
        Flow = 2, ///< as many rows in a line as fit
    };
    /// Position for AddItem that inserts the text in alphabetical order.
    static constexpr int Sorted = -2;

    static constexpr TagKey<int> Mode{10001};
    /// Space in pixels after each row in the Flow view, and between lines.
    static constexpr TagKey<int> HorizontalGap{10002}, VerticalGap{10003};
    static constexpr TagKey<bool> SelectionLocked{10005}, NoHighlight{10006};
    /// If true, searching the list compares numbers, not texts.
    static constexpr TagKey<bool> Numeric{193};

    ListViewObject();
    ~ListViewObject() override;
    bool Create(GObject* parent, const TagList& tags = {}) override;
    void ParseTag(const TagItem& item) override;
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;
    QuickPress MessagesOnDoubleClick() override;
    void Draw() override;
    void Show() override;
    void Resize(const Rect& placement) override;

    // --- Rows (in ListViewObject.cpp) ---

    /// Adds a row with a text. Returns null if the text is empty.
    ListViewRow* AddItem(const WString& text, int position = -1);
    ListViewRow* AddItem(GObject* object, int position = -1);
    /// Adds a row with an object. The list owns the object and destroys it with the row.
    ListViewRow* AddItem(GuiPtr<> object, int position = -1);
    /// Adds a cell with a text to a row.
    void AddItem(ListViewRow* row, const WString& text, int position = -1);
    void AddItem(ListViewRow* row, GuiPtr<> object, int position = -1);
    void DeleteRow(ListViewRow* row) { DeleteRow(RowIndex(row)); }
    void DeleteRow(int index);
    void DeleteAllRows();

    int GetRowCount() const { return static_cast<int>(rows_.size()); }
    ListViewRow* GetRowPointer(int index) const;
    /// Returns the index of a row, or -1 if it is not in the list.
    int RowIndex(const ListViewRow* row) const;
    WString GetItemText(int row, int column) const;
    /// Changes the text of a cell. Returns false if this row and column contain no text.
    bool SetItemText(int row, int column, const WString& text);

    enum Match { MATCH_EXACT = 0, MATCH_ANYCASE = 1, MATCH_ATORAFTER = 2, MATCH_BEGINNING = 4 };
    /// Searches for a text in the first column, beginning with row `start`. Returns the index of the row, or
    /// -1 if nothing is found. MATCH_ATORAFTER requires a sorted list and returns the first row that is equal
    /// to the text or comes after it. If there is no such row, returns the last one, or -1 in a list of
    /// numbers.
    int FindIndexFromText(const WString& text, int match = MATCH_EXACT, int start = 0) const;
    int FindIndexFromId(intptr_t id) const;

    void AddMode(int bits) { mode_ |= bits; }
    void SetViewMode(View view);

    // --- Columns of the list ---

    void AddColumn(int width, const WString& title);
    void SetColumnTitle(int column, const WString& title);
    void ShowHeader(bool show);

    // --- Selection of rows ---

    /// Selects a row. Null selects none.
    void SelectRow(ListViewRow* row);
    void SelectRow(int index) { SelectRow(GetRowPointer(index)); }
    void UnSelectRow(ListViewRow* row);
    void UnSelectSelected();
    /// Returns the index of the row that was selected first, or -1 if none is selected.
    int SelectedRowIndex() const { return RowIndex(FirstSelectedRow()); }
    ListViewRow* FirstSelectedRow() const { return selection_.empty() ? nullptr : selection_.front(); }
    /// Returns the selected rows in the order in which they were selected.
    const std::vector<ListViewRow*>& GetSelection() const { return selection_; }
    /// Moves the selection with an arrow key or a similar key. The parent is informed as after a click.
    /// Called by windows that receive the keys instead of the list. Returns false for other keys.
    bool SelectRowByKey(int key);
    /// Highlights the row as if the mouse were over it.
    void HighlightRow(ListViewRow* row);

    // --- Scrolling (in ListViewLayout.cpp) ---

    /// Calculates the positions of all rows immediately. Without this call, they are calculated when the next
    /// frame is drawn.
    void UpdateListView();
    /// Scrolls until the row is in the first line, or the end of the list is visible.
    void SetTop(int index);
    int GetTopRowIndex() const { return top_; }
    /// Scrolls only if the row is not completely visible.
    void MakeVisible(int index);
    void MakeVisible(const ListViewRow* row) { MakeVisible(RowIndex(row)); }
    /// Scrolls until the selected row `row` is visible. Then returns the row to select after Page Down: the
    /// first row below the visible area, or the last row of the list.
    int RowOnNextPage(int row);
    /// Returns the row to select after Page Up. This row is one page above `row`.
    int RowOnPreviousPage(int row);
    /// Returns the row at a point of the list, or null.
    ListViewRow* RowAtPoint(double x, double y);
    int RowIndexUnderMouse();
    /// Returns the height of all rows together, without the frame and the column titles.
    int GetTotalHeight();

    /// Sets an object that receives MSG_PRESSED in addition to the parent. If the list has the option
    /// LIST_KEYBOARD, this object also receives the pressed keys.
    void SetListener(GObject* listener) { listener_ = listener; }
    /// Takes or gives up the keyboard focus. Only for lists with LIST_KEYBOARD.
    void SetKeyboardActive(bool active);

protected:
    void UpdateLook() override;

private:
    struct Line {
        int firstRow;
        int y; ///< distance from the top of the first line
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
    static ListViewItem CreateTextItem(const WString& text);
    static ListViewItem CreateObjectItem(GObject& object);
    int SortedRowPosition(const WString& text) const;
    void MeasureRow(ListViewRow& row) const;
    void Changed();

    // Defined in ListViewLayout.cpp
    bool HasHeader() const { return headerShown_ && !columns_.empty(); }
    int FirstRowY() const;
    int ViewHeight() const;
    int RightEdgeOfRows() const;
    void ArrangeRowsInLines();
    void PlaceRows();
    void PositionObjectsInRow(const PlacedRow& placed);
    void UpdateScrollBar();
    void ScrollToLine(int line);
    int LineIndexOfRow(int row) const;
    int LastPossibleTopLine() const;
    int CountLinesOnPage(int line) const;
    double CellX(const ListViewRow& row, size_t item) const;
    double CellWidth(const PlacedRow& placed, size_t item) const;

    // Defined in ListViewInput.cpp
    bool IsMouseOnRows() const;
    void Click();
    void HandleMouseWheel();
    void ScrollBarMoved();
    void KeyDown(int key);
    int RowSelectedByKey(int key, int current);
    int RowAtLineDistance(int row, int lines) const;
    void ForwardToListener(GObject* sender, int message, MessParam p1, MessParam p2);

    std::vector<std::unique_ptr<ListViewRow>> rows_;
    std::vector<ListViewRow*> selection_;
    std::vector<Line> lines_;
    std::vector<PlacedRow> placed_; ///< visible rows and their areas
    std::vector<GuiRef<>> shownObjects_;
    std::vector<Column> columns_;
    GuiPtr<ScrollBarObject> scrollBar_;
    GuiRef<> listener_;

    ListViewRow* highlighted_ = nullptr;
    ListViewRow* anchor_ = nullptr;  ///< row that was last selected by a click or a key
    ListViewRow* pressed_ = nullptr; ///< row on which the mouse button is held
    PressCapture press_{[this](bool released) {
        if (released && IsMouseOnRows()) Click();
    }};
    ListViewRow* clicked_ = nullptr; ///< row of the last click
    int top_ = 0;
    int topLine_ = 0;
    int mode_ = 0;
    View view_ = View::List;
    int horizontalGap_ = 5;
    int verticalGap_ = 0;
    int plainHeight_ = 0; ///< height of a text without markup
    bool headerShown_ = false;
    bool selectionLocked_ = false;
    bool noHighlight_ = false;
    bool numeric_ = false;
    bool sorted_ = true; ///< all rows were inserted in alphabetical order
    bool stale_ = false; ///< rows have changed since their positions were calculated
    bool scrolledByBar_ = false;
};

} // namespace ambrel
