#include "engine/display/Bitmap.h"
#include "engine/gui/base/Depths.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/controls/ControlLooks.h"
#include "engine/gui/controls/ListViewObject.h"
#include "engine/host/Format.h"

#include <algorithm>

namespace ambrel {

namespace {

constexpr int Margin = 4; ///< space between the frame and the rows
constexpr int HeaderHeight = 20;
constexpr int ScrollBarWidth = 16;
constexpr int TextIndent = 2;

struct Highlight {
    Colour colour;
    int alpha;
};
const Highlight UnderMouse{Colour(0, 200, 250), 50};
const Highlight Selected{Colour(0, 0, 100), 100};
const Highlight SelectedUnderMouse{Colour(0, 0, 150), 100};

} // namespace

// --- Columns of the list ---

void ListViewObject::AddColumn(int width, const WString& title) {
    columns_.push_back(
        {width, NewObject<ButtonObject>(this, {tag::Width(width), tag::Height(HeaderHeight),
                                               tag::Z(depth::ColumnTitles), tag::Text(title), tag::Dead(true),
                                               tag::Compact(true), tag::Hidden(!headerShown_)})});
    Changed();
}

void ListViewObject::SetColumnTitle(int column, const WString& title) {
    if (column < 0 || column >= static_cast<int>(columns_.size())) return;
    columns_[column].title->SetText(title);
    columns_[column].title->SetButtonText(title);
}

void ListViewObject::ShowHeader(bool show) {
    headerShown_ = show;
    for (const Column& column : columns_) column.title->SetVisible(show);
    Changed();
}

// --- Lines of the list ---

int ListViewObject::FirstRowY() const {
    return Margin + (HasHeader() ? HeaderHeight : 0);
}

int ListViewObject::ViewHeight() const {
    return static_cast<int>(GetHeight()) - Margin - FirstRowY();
}

int ListViewObject::RightEdgeOfRows() const {
    const int width = static_cast<int>(GetWidth());
    return scrollBar_->IsVisible() ? width - ScrollBarWidth - 1 : width - Margin / 2;
}

void ListViewObject::ArrangeRowsInLines() {
    lines_.clear();
    const int room = RightEdgeOfRows() - Margin;
    int x = 0, y = 0;
    for (int i = 0; i < GetRowCount(); ++i) {
        const ListViewRow& row = *rows_[i];
        if (view_ == View::List || i == 0 || x + row.width > room) {
            if (i) y += lines_.back().height + verticalGap_;
            lines_.push_back({i, y, 0});
            x = 0;
        }
        lines_.back().height = std::max(lines_.back().height, row.height);
        x += row.width + horizontalGap_;
    }
}

int ListViewObject::GetTotalHeight() {
    if (stale_) UpdateListView();
    return lines_.empty() ? 0 : lines_.back().y + lines_.back().height;
}

int ListViewObject::LineIndexOfRow(int row) const {
    const auto next = std::ranges::upper_bound(lines_, row, {}, &Line::firstRow);
    return std::max(0, static_cast<int>(next - lines_.begin()) - 1);
}

/// Returns the first visible line when the list is scrolled to its end.
int ListViewObject::LastPossibleTopLine() const {
    if (lines_.empty()) return 0;
    const int end = lines_.back().y + lines_.back().height;
    const auto first = std::ranges::lower_bound(lines_, end - ViewHeight(), {}, &Line::y);
    return std::min(static_cast<int>(first - lines_.begin()), static_cast<int>(lines_.size()) - 1);
}

/// Returns how many lines fit into the list if `line` is the first visible one. At least 1.
int ListViewObject::CountLinesOnPage(int line) const {
    int end = line;
    while (end < static_cast<int>(lines_.size()) &&
           lines_[end].y + lines_[end].height - lines_[line].y <= ViewHeight()) {
        ++end;
    }
    return std::max(1, end - line);
}

// --- Placing the rows ---

void ListViewObject::UpdateListView() {
    if (!scrollBar_) return; // the list is still being created
    stale_ = false;
    ArrangeRowsInLines();
    const bool scrolls = LastPossibleTopLine() > 0;
    if (scrolls != scrollBar_->IsVisible()) {
        scrollBar_->SetVisible(scrolls);
        if (view_ == View::Flow)
            // Arrange the rows again, because the scroll bar makes the lines shorter.
            ArrangeRowsInLines();
    }
    topLine_ = std::min(LineIndexOfRow(top_), LastPossibleTopLine());
    top_ = lines_.empty() ? 0 : lines_[topLine_].firstRow;
    PlaceRows();
    UpdateScrollBar();
    Invalidate();
}

void ListViewObject::UpdateScrollBar() {
    const double top = HasHeader() ? HeaderHeight : 0;
    scrollBar_->Resize({GetWidth() - ScrollBarWidth, top, ScrollBarWidth, GetHeight() - top});
    SliderObject* slider = scrollBar_->GetSlider();
    // Do not change the scroll bar while the user drags it.
    if (!slider || scrolledByBar_ || lines_.empty()) return;
    const int page = CountLinesOnPage(topLine_);
    slider->SetRange(0, LastPossibleTopLine() + page, page);
    slider->SetValue(topLine_);
}

void ListViewObject::PlaceRows() {
    double titleX = 0;
    for (const Column& column : columns_) {
        column.title->SetPosition(titleX, 0);
        titleX += column.width;
    }
    for (const GuiRef<>& object : shownObjects_) {
        if (!object) continue;
        object->Hide();
        RemoveChild(object.Get());
    }
    shownObjects_.clear();
    placed_.clear();
    if (lines_.empty()) return;

    const int end = topLine_ + CountLinesOnPage(topLine_);
    const int endRow = end < static_cast<int>(lines_.size()) ? lines_[end].firstRow : GetRowCount();
    int line = topLine_;
    double x = Margin;
    for (int i = lines_[topLine_].firstRow; i < endRow; ++i) {
        if (line + 1 < end && i == lines_[line + 1].firstRow) {
            ++line;
            x = Margin;
        }
        ListViewRow& row = *rows_[i];
        const double y = FirstRowY() + lines_[line].y - lines_[topLine_].y;
        const double width = view_ == View::Flow ? row.width + TextIndent : RightEdgeOfRows() - x;
        placed_.push_back({&row, Rect(x - TextIndent, y, width + TextIndent, row.height)});
        PositionObjectsInRow(placed_.back());
        x += row.width + horizontalGap_;
        if (view_ == View::List) x = Margin;
    }
}

double ListViewObject::CellX(const ListViewRow& row, size_t item) const {
    double x = 0;
    for (size_t i = 0; i < item; ++i) {
        const bool inColumn = view_ == View::List && i < columns_.size();
        x += inColumn ? columns_[i].width : row.items[i].width;
    }
    return x;
}

/// Returns the width of a cell, up to the next column or the end of the row.
double ListViewObject::CellWidth(const PlacedRow& placed, size_t item) const {
    const bool last = item + 1 >= placed.row->items.size();
    const double end = last ? placed.area.width - TextIndent : CellX(*placed.row, item + 1);
    return end - CellX(*placed.row, item);
}

void ListViewObject::PositionObjectsInRow(const PlacedRow& placed) {
    for (size_t i = 0; i < placed.row->items.size(); ++i) {
        GObject* object = placed.row->items[i].object.Get();
        if (!object) continue;
        object->SetParent(this);
        object->SetPosition(placed.area.x + TextIndent + CellX(*placed.row, i), placed.area.y);
        object->Show();
        shownObjects_.push_back(object);
    }
}

// --- Drawing the list ---

void ListViewObject::Draw() {
    if (stale_ && !TestFlags(FLAGS_INVISIBLE)) UpdateListView();
    WindowBaseObject::Draw();
}

void ListViewObject::UpdateLook() {
    WindowBaseObject::UpdateLook();
    Bitmap& bitmap = *GetBitmap();
    const BitmapLock lock(bitmap);
    const FX& look = *FindFX(STATE_NORMAL);
    const Colour& fore = look.GetForeColour();
    const WString colour = Format("|C%02X%02X%02X", fore.Red(), fore.Green(), fore.Blue());
    const ClipGuard clip(bitmap, {Margin / 2, Margin / 2, GetWidth() - Margin, GetHeight() - Margin});
    for (const PlacedRow& placed : placed_) {
        const ListViewRow& row = *placed.row;
        const bool underMouse = &row == highlighted_ && !noHighlight_;
        if (row.selected || underMouse) {
            const Highlight& light = !row.selected ? UnderMouse : underMouse ? SelectedUnderMouse : Selected;
            bitmap.FillRect(placed.area, light.colour, BLIT_ALPHA, {.alpha = light.alpha});
        }
        for (size_t i = 0; i < row.items.size(); ++i) {
            if (row.items[i].object) continue;
            const Rect cell(placed.area.x + TextIndent + CellX(row, i), placed.area.y, CellWidth(placed, i),
                            placed.area.height);
            const ClipGuard inCell(bitmap, cell);
            bitmap.Text(static_cast<int>(cell.x), static_cast<int>(cell.y), colour + row.items[i].markup,
                        look.GetFontName(), look.GetFontSize());
        }
    }
}

void ListViewObject::Show() {
    WindowBaseObject::Show();
    UpdateListView();
}

void ListViewObject::Resize(const Rect& placement) {
    WindowBaseObject::Resize(placement);
    Changed();
}

// --- Scrolling the list ---

void ListViewObject::ScrollToLine(int line) {
    if (stale_) UpdateListView();
    if (lines_.empty()) return;
    line = std::clamp(line, 0, LastPossibleTopLine());
    if (line == topLine_) return;
    topLine_ = line;
    top_ = lines_[line].firstRow;
    PlaceRows();
    UpdateScrollBar();
    Invalidate();
}

void ListViewObject::SetTop(int index) {
    if (stale_) UpdateListView();
    ScrollToLine(LineIndexOfRow(index));
}

void ListViewObject::MakeVisible(int index) {
    if (index < 0) return;
    if (stale_) UpdateListView();
    if (lines_.empty()) return;
    const int line = LineIndexOfRow(index);
    if (line < topLine_ || line >= topLine_ + CountLinesOnPage(topLine_)) ScrollToLine(line);
}

int ListViewObject::RowOnNextPage(int row) {
    MakeVisible(row);
    const size_t next = lines_.empty() ? 0 : topLine_ + CountLinesOnPage(topLine_);
    return next < lines_.size() ? lines_[next].firstRow : GetRowCount() - 1;
}

int ListViewObject::RowOnPreviousPage(int row) {
    if (stale_) UpdateListView();
    const int line = lines_.empty() ? 0 : LineIndexOfRow(row);
    if (line == 0) return 0;
    const auto first = std::ranges::lower_bound(lines_, lines_[line].y - ViewHeight(), {}, &Line::y);
    return std::min(first->firstRow, lines_[line - 1].firstRow);
}

ListViewRow* ListViewObject::RowAtPoint(double x, double y) {
    if (stale_) UpdateListView();
    const auto found = std::ranges::find_if(placed_, [&](const PlacedRow& placed) {
        const Rect& area = placed.area;
        return x >= area.x && x < area.x + area.width && y >= area.y && y < area.y + area.height;
    });
    return found == placed_.end() ? nullptr : found->row;
}

int ListViewObject::RowIndexUnderMouse() {
    const Vector3 point = GlobalToLocal(mouse.x, mouse.y);
    return RowIndex(RowAtPoint(point.x, point.y));
}

} // namespace ambrel
