#include "engine/gui/base/MainLoop.h"
#include "engine/gui/base/MessageQueue.h"
#include "engine/gui/base/input/KeyFocus.h"
#include "engine/gui/base/input/MouseTracking.h"
#include "engine/gui/base/input/PointerNumbers.h"
#include "engine/gui/base/input/Pointers.h"
#include "engine/gui/graphic/TextObject.h"
#include "platform/desktop/Desktop.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <utility>

namespace ambrel {

using Move = TextEditor::Move;
namespace key = platform::key;

namespace {

using platform::IsHeld;

/// Flag in the parameter of MSG_TABFORWARD: the focus moves backwards.
constexpr MessParam Backwards = 0x8000000;

TextObject::ContextMenu contextMenu = nullptr;

/// Set if the current mouse press has selected the whole text. A small movement of the mouse does not change
/// this selection. After a longer movement, only the dragged part is selected.
struct WholeSelection {
    Vector3 place;
    TextPosition position;
};
std::optional<WholeSelection> wholeSelection;

/// The last double click. It is needed to recognise a triple click, because the third click arrives as
/// another press.
struct SecondClick {
    const TextObject* text = nullptr;
    int64_t time = 0;
} secondClick;

/// True if Control is pressed without Alt. On some keyboards, Control and Alt together type special
/// characters.
bool IsCommanding() {
    return IsHeld(key::Control) && !IsHeld(key::Alt);
}

/// True if the key begins a text, i.e. not for a blank, an arrow, Delete or Ctrl + C.
bool BeginsText(int message, MessParam code) {
    if (message != MSG_CHARKEYDOWN) return false;
    const MessParam letter = code | 0x20; // in lower case
    return IsCommanding() ? letter == u'a' || letter == u'v' : code != u' ';
}

} // namespace

void TextObject::SetContextMenu(ContextMenu menu) {
    contextMenu = menu;
}

void TextObject::OnMess(GObject* sender, int message, MessParam p1, MessParam, MessParam) {
    SetHandled(false);
    if (!IsVisible() || !DisplayingObject().IsVisible()) return;
    switch (message) {
    case MSG_CLEARFOCUSUP:
    case MSG_CLEARFOCUSDOWN: return EndEditingOnOutsideClick(sender, message);
    case MSG_INTELLIWHEEL:
        if (!editor_.rules.multiline) return NotifyParent(message, p1);
        for (int i = 0; i < 2; i++) WheelDelta > 0 ? ScrollLineUp() : ScrollLineDown();
        return;
    }
    if (!editable_) return;
    switch (message) {
    case MSG_MOUSEENTER:
        AddMessageListener(this, MSG_MOUSEEXIT);
        if (!editing_ && !noHoverState_) SetState(press_.IsActive() ? STATE_SELECTED : STATE_HIGHLIGHTED);
        break;
    case MSG_MOUSEEXIT:
        RemoveMessageListener(this, MSG_MOUSEEXIT);
        VeltroGUI::SetCursor(pointer::Arrow);
        if (!editing_) SetState(STATE_NORMAL);
        break;
    case MSG_MOUSEMOVE: MouseMove(); break;
    case MSG_MBUTTON1DOWN: MouseDown(); break;
    case MSG_DBLCLICK: DoubleClick(); break;
    case MSG_MBUTTON2DOWN:
        isTypingOffered_ = false;
        if (!IsMouseOnText()) EndEditingByClick();
        break;
    case MSG_MBUTTON2UP:
        if (contextMenu && !GetDisplayingHost()) contextMenu(*this);
        break;
    case MSG_SETFOCUS: pressedOutside_ = false; break;
    case MSG_RESIZE:
        if (editing_) ShowCaret();
        break;
    case MSG_TEXT_UNDO: { // another object requests undo or redo
        if (!editing_) return;
        const WString before = GetFormattedString();
        HasOwnUndoHistory() ? UndoOrRedo(p1 == 0) : NotifyMainScreen(MSG_TEXT_UNDO, p1);
        SetHandled(!HasOwnUndoHistory() || GetFormattedString() != before);
        break;
    }
    case MSG_KEYDOWN:
    case MSG_KEYUP:
    case MSG_CHARKEYDOWN:
        if (!editing_) return;
        // Do not handle Ctrl + S, so that the user can save the presentation while typing.
        if (message == MSG_CHARKEYDOWN && IsCommanding() && (p1 | 0x20) == u's') return;
        if (message != MSG_KEYUP && std::exchange(isTypingOffered_, false) && !BeginsText(message, p1)) {
            ExitEditFocus(true);
            return SetHandled(false);
        }
        // If the viewer of a presentation presses Escape but has not changed the text, leave the key to the
        // presentation.
        if (field_ && p1 == key::Escape && !IsTextTyped()) return;
        untouched_ &= message == MSG_KEYUP;
        if (message == MSG_KEYDOWN) KeyDown(static_cast<int>(p1));
        if (message == MSG_CHARKEYDOWN) Character(static_cast<char16_t>(p1));
        if (message == MSG_KEYUP && p1 == key::Escape)
            field_ ? RestoreTextBeforeTyping() : ExitEditFocus(true, true);
        SetHandled(true); // Mark the key as handled again, because message handlers may have reset this flag.
        break;
    }
}

// --- Mouse input ---

TextPosition TextObject::PositionAtMouse() const {
    const Vector3 point = MouseInTextPixels();
    return Layout().NearestTextPosition(document_, int(point.x) - TextStartX(), int(point.y) - TextStartY());
}

void TextObject::MouseDown() {
    if (press_.IsActive()) return;
    if (!IsMouseOnText()) return EndEditingByClick();
    if (doubleClickEdits_ && !editing_) return NotifyParent(MSG_PRESSED);
    const bool entered = EnterEditFocus();
    VeltroGUI::SetCursor(pointer::Text);
    // Receive all mouse input until the button is released, so that the user can also drag the selection
    // outside of the text.
    press_.Begin(DisplayingObject());
    SetState(noHoverState_ ? STATE_NORMAL : STATE_SELECTED);
    SetSelectionAnimated(false);
    const bool untouched = std::exchange(untouched_, false);
    isTypingOffered_ = false;
    constexpr int64_t quick = 500;
    const bool third = std::exchange(secondClick.text, nullptr) == this &&
                       FrameStartTime - secondClick.time < quick && !editor_.rules.multiline;
    wholeSelection.reset();
    if (third || IsProposal() || ((selectAllOnEdit_ || field_) && (entered || untouched))) {
        wholeSelection = {MouseInTextPixels(), PositionAtMouse()};
        editor_.SelectAll();
    } else {
        editor_.SetCaret(PositionAtMouse(), !entered && IsHeld(key::Shift));
    }
    Repaint();
    ScrollToCaret();
    NotifyParent(MSG_PRESSED);
}

void TextObject::MouseMove() {
    if (!editing_) return;
    VeltroGUI::SetCursor(IsMouseOnText() || press_.IsActive() ? pointer::Text : pointer::Arrow);
    if (!press_.IsActive()) return;
    if (wholeSelection) {
        constexpr double clickTravel = 4;
        const Vector3 way = MouseInTextPixels() - wholeSelection->place;
        if (std::hypot(way.x, way.y) <= clickTravel) return;
        editor_.SetCaret(std::exchange(wholeSelection, std::nullopt)->position);
    }
    const TextPosition position = PositionAtMouse();
    if (position == editor_.Caret()) return;
    editor_.SetCaret(position, true);
    Repaint();
    ScrollToCaret();
}

void TextObject::DoubleClick() {
    if (!IsMouseOnText()) return EndEditingByClick();
    const bool entered = EnterEditFocus();
    VeltroGUI::SetCursor(pointer::Text);
    SetSelectionAnimated(false);
    const WString text = editor_.rules.multiline ? WString() : GetText();
    const bool isPlaceholder = text.StartsWith(u"(") && text.EndsWith(u")"); // texts such as "(None)"
    // True if this double click has started editing. In this case, it only places the caret and selects
    // nothing.
    const bool starts = entered && doubleClickEdits_;
    secondClick = {starts ? nullptr : this, FrameStartTime};
    if (starts)
        editor_.SetCaret(PositionAtMouse());
    else if (editor_.rules.numeric || isPlaceholder || IsProposal())
        editor_.SelectAll();
    else
        editor_.SelectWord(PositionAtMouse());
    Repaint();
    ScrollToCaret();
    NotifyParent(MSG_RELEASED);
    if (entered) NotifyParent(MSG_SETFOCUS);
}

namespace {

/// True if the object is part of a menu. A click there must not end editing, because menus act on the edited
/// text.
bool IsInMenu(const GObject* object) {
    while (object && object->GetType() != ObjectType::Menu) object = object->GetParent();
    return object != nullptr;
}

} // namespace

void TextObject::EndEditingByClick() {
    if (editing_ && !field_) ExitEditFocus(true);
}

/// Ends editing when the user clicks elsewhere. A field of a window or tool bar closes immediately. A text in
/// a scene only closes after a click on the scene, so that the author can format it with tool bars and menus.
/// The main screen is informed of the click, so that the editor can end editing if the click affects
/// something else.
void TextObject::EndEditingOnOutsideClick(const GObject* sender, int message) {
    if (!editing_) return;
    if (sender == this) return ExitEditFocus(true);
    if (field_) return; // the presentation decides when a text into which viewers type closes
    const GObject* over = GOver.Get();
    if (IsInMenu(over)) return;
    if (!GetDisplayingHost()) {
        if (over != this) ExitEditFocus(true);
        return;
    }
    if (message == MSG_CLEARFOCUSDOWN) {
        pressedOutside_ = true;
        return NotifyMainScreen(MSG_CLEARFOCUSDOWN);
    }
    const ObjectType type = over ? over->GetType() : ObjectType::Default;
    if (over == GetDisplayingHost() || type == ObjectType::ResizeBar || type == ObjectType::DragBar) return;
    if (type == ObjectType::View && pressedOutside_) {
        pressedOutside_ = false;
        ExitEditFocus(true);
    }
}

// --- Keyboard input ---

void TextObject::MoveCaret(Move move, int number) {
    const TextPosition before = editor_.Caret();
    const bool selected = editor_.HasSelection();
    editor_.MoveCaret(move, Layout(), IsHeld(key::Shift));
    if (selected || editor_.HasSelection()) Repaint();
    if (editor_.Caret() == before && !selected) return;
    ScrollToCaret();
    if (number != key::Home && number != key::End) NotifyParent(MSG_TEXTCHANGING, 0, number);
}

void TextObject::KeyDown(int number) {
    const bool word = IsCommanding();
    switch (number) {
    case key::Left: return MoveCaret(word ? Move::WordLeft : Move::Left, number);
    case key::Right: return MoveCaret(word ? Move::WordRight : Move::Right, number);
    case key::Up: return MoveCaret(Move::Up, number);
    case key::Down: return MoveCaret(Move::Down, number);
    case key::PageUp:
    case key::PageDown: {
        if (!editor_.rules.multiline) return;
        const int lineHeight =
            std::max(1, Layout().Lines()[Layout().LineIndexOfPosition(editor_.Caret())].height);
        for (int room = int(GetHeight()); room >= lineHeight; room -= lineHeight)
            MoveCaret(number == key::PageUp ? Move::Up : Move::Down, number);
        return;
    }
    case key::Home: return MoveCaret(word ? Move::TextStart : Move::LineStart, number);
    case key::End: return MoveCaret(word ? Move::TextEnd : Move::LineEnd, number);
    case key::Insert:
        if (word)
            CopyToClipboard();
        else if (IsHeld(key::Shift))
            PasteFromClipboard();
        else
            editor_.insertMode = !editor_.insertMode;
        return;
    case key::Delete:
        if (IsHeld(key::Shift) && editor_.HasSelection())
            CutToClipboard();
        else
            Edit(number, [&] { return editor_.Delete(word); });
        return;
    }
}

void TextObject::Character(char16_t character) {
    switch (character) {
    case key::BeginUnfinishedText: return editor_.BeginUnfinishedText();
    case key::ReplaceUnfinishedText: return RemoveUnfinishedText();
    case key::Backspace: Edit(character, [this] { return editor_.Backspace(IsCommanding()); }); return;
    case key::Escape:
        // Only inform the parent that Escape was pressed. The key takes effect when it is released
        // (MSG_KEYUP).
        return NotifyParent(MSG_TEXTCHANGING, 0, key::Escape);
    case key::Enter:
        if (editor_.rules.multiline) {
            Edit(character, [this] { return editor_.InsertLineBreak(); });
            return;
        }
        ExitEditFocus(false);
        NotifyParent(MSG_TEXTCHANGED, 1);
        NotifyParent(MSG_TEXTCHANGING, 1);
        return;
    case key::Tab: {
        if (field_ && !editor_.rules.multiline) return Character(key::Enter);
        if (GetDisplayingHost() || (editor_.rules.multiline && !tabMovesFocus_)) break;
        const GuiRef<> parent = GetParent();
        ExitEditFocus(true);
        // Send this message immediately instead of queuing it, so that the next key already reaches the next
        // field.
        SendGUIMessage(parent.Get(), this, MSG_TABFORWARD, IsHeld(key::Shift) ? Backwards : 0);
        return;
    }
    }
    if (IsCommanding()) return RunEditingShortcut(character);

    char32_t whole = character;
    if ((character & 0xFC00) == 0xD800) {
        highSurrogate_ = character;
        return;
    }
    if ((character & 0xFC00) == 0xDC00)
        whole = 0x10000 + ((highSurrogate_ & 0x3FF) << 10) + (character & 0x3FF);
    if (!editor_.CanTypeCharacter(whole)) return;
    const bool overwrites = !editor_.insertMode && !editor_.HasSelection();
    if (Edit(
            character, [&] { return editor_.Type(whole); }, true) &&
        overwrites)
        NotifyListener(MSG_TEXTLINECHANGED);
}

void TextObject::RunEditingShortcut(char16_t character) {
    switch (character | 0x20) {
    case u'a': return SelectAll();
    case u'n': return ClearSelection();
    case u'c': CopyToClipboard(); return;
    case u'v': PasteFromClipboard(); return;
    case u'x': CutToClipboard(); return;
    case u'y':
    case u'z': {
        const bool again = (character | 0x20) == u'y' || IsHeld(key::Shift);
        return HasOwnUndoHistory() ? UndoOrRedo(!again) : NotifyMainScreen(MSG_TEXT_UNDO, again);
    }
    }
}

} // namespace ambrel
