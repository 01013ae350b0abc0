#include "engine/gui/base/MessageQueue.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/base/input/KeyFocus.h"
#include "engine/gui/base/input/MouseTracking.h"
#include "engine/gui/base/input/PointerNumbers.h"
#include "engine/gui/base/input/Pointers.h"
#include "engine/gui/controls/ListViewObject.h"
#include "engine/host/ScopedValue.h"
#include "platform/desktop/Desktop.h"

#include <algorithm>
#include <string_view>
#include <utility>

namespace ambrel {

namespace key = platform::key;

void ListViewObject::SetKeyboardActive(bool active) {
    if (!(mode_ & LIST_KEYBOARD)) return;
    if (active)
        SetKeyboardFocus(this);
    else
        RemoveKeyboardFocus(this);
    for (const Column& column : columns_) column.title->SetState(active ? STATE_HIGHLIGHTED : STATE_NORMAL);
}

/// True if the mouse is over the rows of the list. The list also receives mouse messages if the mouse is over
/// its scroll bar or outside.
bool ListViewObject::IsMouseOnRows() const {
    const GObject* over = GOver.Get();
    const ObjectType type = over ? over->GetType() : ObjectType::Default;
    return IsMouseOver() && type != ObjectType::ScrollBar && type != ObjectType::Slider &&
           type != ObjectType::Button;
}

void ListViewObject::OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam) {
    switch (message) {
    case MSG_KEYDOWN:
    case MSG_CHARKEYDOWN:
        // Do not handle MSG_CHARKEYDOWN. Its parameter is a character, and the number of a character can be
        // the same as that of another key.
        if (message == MSG_KEYDOWN) KeyDown(static_cast<int>(p1));
        ForwardToListener(sender, message, p1, p2);
        return;
    case MSG_KEYUP:
    case MSG_CHARKEYUP:
        if (p1 == key::Escape) SetKeyboardActive(false);
        ForwardToListener(sender, message, p1, p2);
        return;
    case MSG_CLEARFOCUSDOWN: SetKeyboardActive(false); return;
    case MSG_SLIDERMOVING:
    case MSG_SLIDERMOVED: ScrollBarMoved(); return;
    case MSG_MOUSEEXIT: HighlightRow(nullptr); return;
    case MSG_PRESSED: {
        const GuiRef<> listener = listener_;
        SendGUIMessage(GetParent(), this, message, p1);
        if (listener) SendGUIMessage(listener.Get(), this, message, p1);
        return;
    }
    default: break;
    }
    if (!IsMouseOnRows()) return;
    const Vector3 point = GlobalToLocal(mouse.x, mouse.y);
    switch (message) {
    case MSG_MBUTTON1DOWN:
        SetKeyboardActive(true);
        pressed_ = RowAtPoint(point.x, point.y);
        press_.BeginSharedMousePress(*this);
        break;
    case MSG_MBUTTON2DOWN:
    case MSG_MBUTTON3DOWN: SetKeyboardActive(true); break;
    case MSG_MOUSEMOVE:
        VeltroGUI::SetCursor(pointer::Arrow);
        if (ListViewRow* row = RowAtPoint(point.x, point.y)) HighlightRow(row);
        break;
    case MSG_INTELLIWHEEL: HandleMouseWheel(); break;
    case MSG_DBLCLICK: SendGUIMessage(GetParent(), this, message); break;
    default: break;
    }
}

/// Tells how the list reacts to the second of two quick clicks. It is a double click only if both clicks are
/// on the same row.
QuickPress ListViewObject::MessagesOnDoubleClick() {
    const Vector3 point = GlobalToLocal(mouse.x, mouse.y);
    const ListViewRow* row = IsMouseOnRows() ? RowAtPoint(point.x, point.y) : nullptr;
    return row && (!clicked_ || row == clicked_) ? QuickPress::DoubleClick : QuickPress::Press;
}

/// Selects the row under the mouse if the mouse button was pressed and released on the same row. If the row
/// is already selected, unselects it, except with the option LIST_KEEPSELECTED.
void ListViewObject::Click() {
    const Vector3 point = GlobalToLocal(mouse.x, mouse.y);
    ListViewRow* row = std::exchange(pressed_, nullptr);
    clicked_ = row;
    if (!row || row != RowAtPoint(point.x, point.y)) return;
    if (mode_ & LIST_MULTIPLE && anchor_ && platform::IsHeld(key::Shift)) {
        const auto [first, last] = std::minmax({RowIndex(anchor_), RowIndex(row)});
        for (int i = first; i <= last; ++i) SelectRow(i);
    } else if (!row->selected) {
        SelectRow(row);
        anchor_ = row;
    } else if (!(mode_ & LIST_KEEPSELECTED)) {
        UnSelectRow(row);
    }
    HighlightRow(row);
    SendGUIMessage(this, this, MSG_PRESSED, selection_.empty() ? -1 : 0);
}

void ListViewObject::HandleMouseWheel() {
    ScrollToLine(WheelDelta > 0 ? topLine_ - 1 : topLine_ + 1);
    const Vector3 point = GlobalToLocal(mouse.x, mouse.y);
    HighlightRow(RowAtPoint(point.x, point.y));
}

void ListViewObject::ScrollBarMoved() {
    if (!scrollBar_->GetSlider()) return;
    const ScopedValue byBar(scrolledByBar_, true);
    ScrollToLine(RoundCoordinate(scrollBar_->GetSlider()->GetValue()));
}

// --- Keyboard input ---

namespace {

/// True for function keys and shortcuts with Ctrl, e.g. save and undo. They must also work while the list has
/// the keyboard focus.
bool IsForProgram(int message, MessParam number) {
    if (message == MSG_KEYDOWN) return number >= key::F1 && number <= key::F12;
    constexpr std::u16string_view letters = u"nolpswyz";
    return message == MSG_CHARKEYDOWN && platform::IsHeld(key::Control) &&
           letters.find(static_cast<char16_t>(number | 0x20)) != letters.npos;
}

} // namespace

/// Passes a key to the object that listens to this list. If the list has the keyboard focus, other objects do
/// not receive the key.
void ListViewObject::ForwardToListener(GObject* sender, int message, MessParam p1, MessParam p2) {
    SetHandled(mode_ & LIST_KEYBOARD && !IsForProgram(message, p1));
    if (mode_ & LIST_KEYBOARD && listener_) listener_->OnMess(sender, message, p1, p2, 0);
}

void ListViewObject::KeyDown(int number) {
    if (rows_.empty()) return;
    if (stale_) UpdateListView();
    const int current = RowIndex(highlighted_ ? highlighted_ : anchor_);
    const int next = RowSelectedByKey(number, current);
    if (next < 0) return;
    MakeVisible(next);
    HighlightRow(GetRowPointer(next));
}

bool ListViewObject::SelectRowByKey(int number) {
    if (rows_.empty()) return false;
    if (stale_) UpdateListView();
    const int next = RowSelectedByKey(number, SelectedRowIndex());
    if (next < 0) return false;
    UnSelectSelected();
    SelectRow(next);
    anchor_ = GetRowPointer(next);
    MakeVisible(next);
    // Otherwise, another highlighted row would look as if it were selected, too.
    HighlightRow(nullptr);
    SendGUIMessage(this, this, MSG_PRESSED);
    return true;
}

/// Returns the index of the row to which a key moves the selection or the highlight. `current` is the index
/// of the present row. Returns -1 for other keys.
int ListViewObject::RowSelectedByKey(int number, int current) {
    const int last = GetRowCount() - 1;
    const bool flows = view_ == View::Flow;
    switch (number) {
    case key::PageUp: return RowOnPreviousPage(std::max(0, current));
    case key::PageDown: return RowOnNextPage(current);
    case key::Home: return 0;
    case key::End: return last;
    case key::Left: return flows ? std::max(0, current - 1) : -1;
    case key::Right: return flows ? std::min(last, current + 1) : -1;
    case key::Up: return RowAtLineDistance(current, -1);
    case key::Down: return RowAtLineDistance(current, 1);
    default: return -1;
    }
}

/// Returns the first row of the line that is `lines` below the line with `row`, or above it if `lines` is
/// negative. In some lists, a line contains several rows.
int ListViewObject::RowAtLineDistance(int row, int lines) const {
    if (row < 0) return 0;
    const int line = LineIndexOfRow(row) + lines;
    if (line >= static_cast<int>(lines_.size())) return row;
    return lines_[std::max(0, line)].firstRow;
}

} // namespace ambrel
