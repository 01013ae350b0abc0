#include "engine/gui/controls/ComboObject.h"

#include "engine/gui/base/Depths.h"
#include "engine/gui/base/MessageQueue.h"
#include "engine/gui/base/input/KeyFocus.h"
#include "engine/gui/base/input/LastInput.h"
#include "engine/gui/base/input/MouseTracking.h"
#include "engine/gui/base/looks/StyleTable.h"
#include "engine/gui/base/screen/Screen.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/gui/controls/ControlLooks.h"
#include "engine/gui/controls/menus/MenuObject.h"
#include "engine/host/ScopedValue.h"
#include "platform/desktop/Desktop.h"

#include <algorithm>
#include <utility>

namespace ambrel {

namespace key = platform::key;

namespace {

constexpr int ButtonWidth = 20;
constexpr int ListFrame = 8;
constexpr int BeginningInAnyCase = ListViewObject::MATCH_ANYCASE | ListViewObject::MATCH_BEGINNING;
constexpr int HeardMessages[] = {MSG_MBUTTON1DOWN, MSG_MBUTTON2DOWN, MSG_MBUTTON3DOWN};

} // namespace

/// The text field of a combo box. It passes keys that select a row to the combo box, and stays in editing
/// mode while the mouse is on the list.
class ComboObject::Field : public TextObject {
public:
    explicit Field(ComboObject& combo) : combo_(combo) {}

    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override {
        const bool leaves = message == MSG_CLEARFOCUSDOWN || message == MSG_CLEARFOCUSUP;
        if (leaves && (combo_.IsMouseOnList() || combo_.IsMouseOver())) return;
        if (combo_.HandleKey(message, static_cast<int>(p1), static_cast<char16_t>(p2)))
            SetHandled(true);
        else
            TextObject::OnMess(sender, message, p1, p2, p3);
    }

private:
    ComboObject& combo_;
};

ComboObject::ComboObject() {
    SetFlags(FLAG_OWNTEXTONLY | FLAG_TAKESKEYS);
}

ComboObject::~ComboObject() {
    Uninitialise();
}

bool ComboObject::Create(GObject* parent, const TagList& tags) {
    PreparePressableControl(parent, AddAlwaysRedrawTag(tags), style::ComboBox, ObjectType::ComboBox);
    if (!IsAlwaysRedrawn() && !MakeControlSurface(*this)) return false;
    for (const int state : PressableStates) FindFX(state)->SetFrameType(FRM_FANCY3 | FRM_FILLED);
    if (maxDropHeight_ <= 0) maxDropHeight_ = 1.3 * GetWidth();

    const FX& look = *FindFX(STATE_NORMAL);
    button_ = NewObject<ButtonObject>(
        this, {tag::Compact(true), ButtonObject::KindOf(ButtonObject::ArrowDown), OwnSurface});
    list_ = NewObject<ListViewObject>(
        vscreen.GetScreen(),
        {tag::Width(GetWidth()), tag::Height(maxDropHeight_), tag::Z(depth::Menus), tag::Hidden(true),
         tag::Font(look.GetFontName(), look.GetFontSize()), ListViewObject::Numeric(numeric_),
         ListViewObject::Mode(ListViewObject::LIST_KEEPSELECTED)});
    field_ = GuiPtr<TextObject>(new Field(*this));
    const bool fieldMade = field_->Create(
        this,
        {tag::Width(GetWidth()), tag::Height(GetHeight()), TextObject::Editable(CanTypeText()),
         tag::Boxed(false), tag::Dead(!CanTypeText()), TextObject::Numeric(numeric_),
         TextObject::SelectAllOnEdit(true), tag::Id(GetId()), tag::OfNormal.Look(FindFX(STATE_NORMAL)),
         tag::OfHighlighted.Look(FindFX(STATE_HIGHLIGHTED)), tag::OfSelected.Look(FindFX(STATE_SELECTED))});
    if (!button_ || !list_ || !fieldMade) return false;
    // Connect the list with the combo box. Otherwise, the list would not react to the mouse in a modal
    // window, because a modal window blocks all objects that do not belong to it.
    list_->SetHost(this);
    list_->SetListener(this);
    return FinishCreation();
}

void ComboObject::ParseTag(const TagItem& item) {
    ParseWindowBaseTag(item);
    switch (item.id) {
    case Editable.id: editable_ = Editable.Of(item); break;
    case Minimum.id: minimum_ = Minimum.Of(item); break;
    case Maximum.id: maximum_ = Maximum.Of(item); break;
    case Selected.id: selected_ = known_.row = Selected.Of(item); break;
    case Numeric.id: numeric_ = Numeric.Of(item); break;
    case MaxDropHeight.id: maxDropHeight_ = MaxDropHeight.Of(item); break;
    case DropWidth.id: dropWidth_ = DropWidth.Of(item); break;
    case RenamesRows.id: renames_ = RenamesRows.Of(item); break;
    case FreeText.id: freeText_ = FreeText.Of(item); break;
    case AddsTyped.id: addsTyped_ = AddsTyped.Of(item); break;
    default: break;
    }
}

void ComboObject::Resize(const Rect& placement) {
    WindowBaseObject::Resize(placement);
    if (!field_) return; // the combo box is still being created
    const double left = GetWidth() - ButtonWidth;
    field_->Resize({0, 0, left, GetHeight()});
    button_->Resize({left, 0, ButtonWidth, GetHeight()});
}

void ComboObject::Hide() {
    CloseDropDownList();
    WindowBaseObject::Hide();
}

void ComboObject::Disable() {
    CloseDropDownList();
    WindowBaseObject::Disable();
}

std::vector<GObject*> ComboObject::GetControlParts() const {
    return {field_.get(), button_.get()};
}

// --- Rows and selection ---

ListViewRow* ComboObject::AddItem(const WString& text, intptr_t id, int position) {
    ListViewRow* row = list_->AddItem(text, position);
    if (row) row->id = id;
    return row;
}

void ComboObject::DeleteAllRows() {
    list_->DeleteAllRows();
    selected_ = known_.row = -1;
}

void ComboObject::ShowMarkup(const WString& text) {
    const ScopedValue changing(changing_, true);
    field_->SetTextString(text);
    typed_ = field_->GetText();
}

void ComboObject::SetEditText(const WString& text) {
    ShowMarkup(text);
    selected_ = -1;
    Remember();
}

void ComboObject::Remember() {
    known_ = {selected_, field_->GetText()};
}

void ComboObject::SelectAndShowRow(int index) {
    selected_ = index;
    list_->SelectRow(index);
    ShowChosenText();
}

void ComboObject::ShowChosenText() {
    ShowMarkup(PlainTextToMarkup(selected_ >= 0 ? list_->GetItemText(selected_, 0) : known_.text));
}

bool ComboObject::SelectIndex(int index) {
    if (!list_->GetRowPointer(index)) return false;
    SelectAndShowRow(index);
    Remember();
    return true;
}

bool ComboObject::SelectText(const WString& text) {
    if (text.IsEmpty()) return false;
    if (SelectIndex(list_->FindIndexFromText(text))) return true;
    selected_ = known_.row = -1;
    if (freeText_) SetEditText(PlainTextToMarkup(text));
    return freeText_;
}

bool ComboObject::SelectItemId(intptr_t id) {
    return SelectIndex(list_->FindIndexFromId(id));
}

void ComboObject::SetSelectedItemText(const WString& text, bool alsoField) {
    if (!list_->SetItemText(selected_, 0, text)) return;
    if (alsoField) {
        ShowMarkup(text);
        Remember();
    }
    const WString plain = list_->GetItemText(selected_, 0);
    Tell(MSG_TEXTCHANGING, PointerToMessageParam(plain.Text()));
}

// --- Opening and closing the list ---

/// Puts the list below the field, or above it if there is too little space below and more above.
void ComboObject::PositionDropDownList() {
    const Vector3 corner = LocalToGlobal(0, 0);
    const double below = vscreen.GetScreenHeight() - corner.y - GetHeight();
    const int total = list_->GetTotalHeight();
    const int row = std::max(1, total / list_->GetRowCount());
    const double wanted = std::min<double>(total + ListFrame, maxDropHeight_);
    const bool above = wanted > below && corner.y > below;
    double height = std::min(wanted, above ? corner.y : below);
    if (height < total + ListFrame) height = static_cast<int>(height - ListFrame) / row * row + ListFrame;
    const double y = above ? corner.y - height : corner.y + GetHeight();
    const double width = std::max(GetWidth(), dropWidth_);
    const double x = std::clamp(corner.x, 0.0, std::max(0.0, vscreen.GetScreenWidth() - width));
    list_->Resize({x, y, width, height});
}

void ComboObject::SetListVisible(bool visible) {
    list_->SetVisible(visible);
}

void ComboObject::OpenDropDownList() {
    if (openListener_) SendGUIMessage(openListener_.Get(), this, MSG_LOCAL);
    // An empty list is not opened, but the user can still type into the field.
    const bool isEmpty = list_->GetRowCount() == 0;
    if (isEmpty && !CanTypeText()) return;
    if (!isEmpty && !open_) {
        PositionDropDownList();
        open_ = true;
        if (known_.row >= 0) known_.text = list_->GetItemText(known_.row, 0);
        for (const int message : HeardMessages) AddMessageListener(this, message);
    }
    SetListVisible(!isEmpty);
    if (CanTypeText()) {
        field_->EnterEditFocus();
        field_->SelectAll();
    } else {
        SetKeyboardFocus(this);
    }
    list_->SelectRow(selected_);
    list_->MakeVisible(selected_);
}

void ComboObject::CloseDropDownList() {
    if (std::exchange(open_, false)) {
        SetListVisible(false);
        for (const int message : HeardMessages) RemoveMessageListener(this, message);
        RemoveKeyboardFocus(this);
    } else if (!field_ || !field_->IsEditing()) {
        return; // the list is closed, and the user is not typing
    }
    const ScopedValue changing(changing_, true);
    field_->ExitEditFocus(false);
    if (!freeText_) ShowChosenText();
}

// --- Reporting the choice ---

void ComboObject::Tell(int message, MessParam p1) {
    SendGUIMessage(GetParent(), this, message, p1);
}

int ComboObject::FindRowForTypedText() const {
    const WString& text = field_->GetText();
    // Several rows may have the same text. Prefer the selected one.
    if (selected_ >= 0 && text == list_->GetItemText(selected_, 0)) return selected_;
    const int exact = list_->FindIndexFromText(text);
    const int whole = exact >= 0 ? exact : list_->FindIndexFromText(text, ListViewObject::MATCH_ANYCASE);
    if (renames_ || addsTyped_ || whole >= 0) return whole;
    if (numeric_) return list_->FindIndexFromText(text, ListViewObject::MATCH_ATORAFTER);
    return list_->FindIndexFromText(text, BeginningInAnyCase);
}

bool ComboObject::IsTextInList() const {
    return field_->GetText().IsEmpty() || FindRowForTypedText() >= 0 ||
           list_->FindIndexFromText(field_->GetText(), BeginningInAnyCase) >= 0;
}

int ComboObject::AddTypedText() {
    const WString text = field_->GetText();
    const double number = text.ToDouble();
    if (!addsTyped_ || text.IsEmpty() || (numeric_ && (number <= minimum_ || number >= maximum_))) return -1;
    return list_->RowIndex(list_->AddItem(PlainTextToMarkup(text)));
}

/// Selects the row that has the typed text, if there is one. Only for combo boxes that accept any text.
void ComboObject::SelectTypedRow() {
    if (freeText_) selected_ = list_->FindIndexFromText(field_->GetText());
}

/// Reports the selected row to the parent if it has changed since the last report.
void ComboObject::ReportChangedSelection() {
    if (selected_ == known_.row) return;
    Remember();
    if (CanTypeText()) Tell(MSG_VALUECHANGED, selected_);
    Tell(MSG_SELECTED, selected_);
}

void ComboObject::ConfirmTypedText() {
    const GuiRef<> self = this;
    int index = selected_;
    if (renames_ || freeText_) {
        if (selected_ == known_.row) index = -1;
        SelectTypedRow();
    } else {
        index = FindRowForTypedText();
        if (index < 0) index = AddTypedText();
        if (index < 0) return CloseDropDownList();
        SelectAndShowRow(index);
    }
    Remember();
    CloseDropDownList();
    Tell(MSG_VALUECHANGED, index);
    if (self) Tell(MSG_SELECTED, index);
}

void ComboObject::RestorePreviousSelection() {
    if (renames_ && selected_ == known_.row)
        SetSelectedItemText(PlainTextToMarkup(known_.text));
    else
        SelectAndShowRow(known_.row);
    CloseDropDownList();
}

void ComboObject::PickFromList() {
    const GuiRef<> self = this;
    const int index = list_->SelectedRowIndex();
    if (index >= 0) SelectAndShowRow(index);
    Remember();
    CloseDropDownList();
    if (CanTypeText()) Tell(MSG_VALUECHANGED, index);
    if (self) Tell(MSG_SELECTED, index);
}

/// Selects the row on which the mouse button was released. As in menus, the user can press the button on the
/// arrow, drag to a row, and release.
void ComboObject::SelectRowOnRelease(bool released) {
    if (!released || !IsMouseOnList() || list_->RowIndexUnderMouse() < 0) return;
    list_->SelectRow(list_->RowIndexUnderMouse());
    PickFromList();
}

/// Returns the first row whose number is greater than the number in the field, or the number of rows if there
/// is none.
int ComboObject::FirstRowAboveTypedNumber() const {
    const double number = field_->GetText().ToDouble();
    int row = 0;
    while (row < list_->GetRowCount() && list_->GetItemText(row, 0).ToDouble() <= number) ++row;
    return row;
}

void ComboObject::HandleMouseWheel() {
    const int last = list_->GetRowCount() - 1;
    const int next = selected_ >= 0 ? selected_ + 1 : FirstRowAboveTypedNumber();
    const int previous = selected_ >= 0 ? selected_ - 1 : next - 1;
    const int index = std::clamp(WheelDelta < 0 ? next : previous, 0, std::max(0, last));
    if (last < 1 || index == selected_ || list_->GetRowPointer(index)->id == ActionId) return;
    SelectAndShowRow(index);
    CloseDropDownList();
    Remember();
    Tell(MSG_SELECTED, index);
}

bool ComboObject::MoveSelection(int number) {
    // In a field for typing, Home and End move the cursor.
    if (CanTypeText() && (number == key::Home || number == key::End)) return false;
    const int last = list_->GetRowCount() - 1;
    int index = selected_;
    switch (number) {
    case key::Up: index = selected_ > 0 ? selected_ - 1 : last; break;
    case key::Down: index = selected_ < last ? selected_ + 1 : 0; break;
    case key::PageUp: index = list_->RowOnPreviousPage(selected_); break;
    case key::PageDown: index = list_->RowOnNextPage(selected_); break;
    case key::Home: index = 0; break;
    case key::End: index = last; break;
    default: return false;
    }
    if (index < 0 || index == selected_) return true;
    SelectAndShowRow(index);
    if (open_) SetListVisible(true);
    list_->MakeVisible(index);
    if (field_->IsEditing()) field_->SelectAll();
    return true;
}

/// Selects the row that begins with the letters typed so far. A single letter selects the next row that
/// begins with it. Typing the same letter again does the same, unless a row begins with all these letters.
void ComboObject::SelectRowByTyping(char16_t letter) {
    if (platform::IsHeld(key::Control)) return;
    constexpr int64_t longestPause = 1000;
    const int64_t now = LastInputTime();
    if (now - std::exchange(lastLetter_, now) > longestPause) letters_.Clear();
    const WString text(std::u16string(1, letter));
    letters_ += text;
    int index = letters_ == text ? -1 : list_->FindIndexFromText(letters_, BeginningInAnyCase);
    if (index < 0 && letters_.View().find_first_not_of(letter) == WString::npos) {
        index = list_->FindIndexFromText(text, BeginningInAnyCase, selected_ + 1);
        if (index < 0) index = list_->FindIndexFromText(text, BeginningInAnyCase);
    }
    if (index < 0) return;
    SelectAndShowRow(index);
    list_->MakeVisible(index);
}

bool ComboObject::HandleKey(int message, int number, char16_t typed) {
    // True if the list gets all keys, because it is open and the user cannot type into the field.
    const bool takesAll = open_ && !CanTypeText();
    switch (message) {
    case MSG_KEYDOWN: return MoveSelection(number) || takesAll;
    case MSG_CHARKEYDOWN:
        if (number == key::Enter)
            ConfirmTypedText();
        else if (takesAll)
            SelectRowByTyping(typed ? typed : static_cast<char16_t>(number));
        return number == key::Enter || number == key::Escape || takesAll;
    case MSG_KEYUP:
        if (number == key::Escape) RestorePreviousSelection();
        return number == key::Escape || takesAll;
    default: return takesAll;
    }
}

// --- Typing into the text field ---

void ComboObject::TextTyped() {
    // This function is also called when only the text cursor has moved. In this case, there is nothing to do.
    if (changing_ || field_->GetText() == typed_) return;
    typed_ = field_->GetText();
    if (renames_) {
        SetSelectedItemText(field_->GetFormattedString(), false);
        return;
    }
    // An empty list does not open, but OpenDropDownList() would move the caret to the end of the text.
    if (!open_ && !freeText_ && list_->GetRowCount() > 0) {
        const WString text = typed_;
        OpenDropDownList();
        // Opening the list may change its rows. The field may then show the selected row instead of the typed
        // text, so restore the typed text.
        if (field_->GetText() != text) {
            ShowMarkup(PlainTextToMarkup(text));
            field_->SelectAll();
        }
        field_->ClearSelection(); // continue typing at the end
    }
    if (open_) SetListVisible(IsTextInList());
    if (freeText_) return;
    const int index = FindRowForTypedText();
    list_->SelectRow(index);
    list_->MakeVisible(index);
}

void ComboObject::EditingEnded(bool aborted) {
    if (changing_) return;
    if (freeText_ || renames_) {
        CloseDropDownList();
        SelectTypedRow();
        Remember();
        Tell(MSG_VALUECHANGED);
        return;
    }
    const WString& typed = field_->GetText();
    const bool counts = addsTyped_ || list_->FindIndexFromText(typed, ListViewObject::MATCH_ANYCASE) >= 0;
    if (counts && !aborted && !typed.IsEmpty() && typed != list_->GetItemText(selected_, 0))
        return ConfirmTypedText();
    CloseDropDownList();
    ShowChosenText();
    ReportChangedSelection();
}

void ComboObject::OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam) {
    switch (message) {
    case MSG_MBUTTON1DOWN:
        // Keep the list open after a click on a tool bar, because the user can use tool bars while typing.
        if (field_->IsEditing() && GOver && ClickKeepsKeyboardFocus(*GOver.Get())) break;
        if (!IsMouseOver() && !IsMouseOnList()) {
            CloseDropDownList();
            ReportChangedSelection();
        } else if (!CanTypeText() && !open_ && GOver == this) {
            OpenDropDownList();
            pull_.BeginSharedMousePress(*this);
        }
        break;
    case MSG_MBUTTON2DOWN:
    case MSG_MBUTTON3DOWN:
        if (IsMouseOver() || IsMouseOnList()) break;
        CloseDropDownList();
        ReportChangedSelection();
        break;
    case MSG_PRESSED: {
        const GuiRef<> self = this;
        if (sender == list_.get()) {
            PickFromList();
        } else if (sender == button_.get() && IsOpen()) {
            CloseDropDownList();
        } else {
            OpenDropDownList();
            if (sender == button_.get()) pull_.BeginSharedMousePress(*this);
        }
        if (self) Tell(MSG_NOTSELECTED);
        break;
    }
    case MSG_TABFORWARD: SendGUIMessage(GetParent(), this, message, p1); break;
    case MSG_TEXTCHANGING: TextTyped(); break;
    case MSG_TEXTCHANGED: EditingEnded(p2 != 0); break;
    case MSG_INTELLIWHEEL:
        if (!IsMouseOnList()) HandleMouseWheel();
        break;
    case MSG_KEYDOWN:
    case MSG_KEYUP:
    case MSG_CHARKEYDOWN:
        SetHandled(HandleKey(message, static_cast<int>(p1), static_cast<char16_t>(p2)));
        break;
    default: break;
    }
}

} // namespace ambrel
