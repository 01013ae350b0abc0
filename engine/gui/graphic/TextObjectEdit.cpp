#include "engine/gui/base/MessageQueue.h"
#include "engine/gui/base/ObjectTimer.h"
#include "engine/gui/base/input/KeyFocus.h"
#include "engine/gui/base/input/PointerNumbers.h"
#include "engine/gui/base/input/Pointers.h"
#include "engine/gui/base/screen/Screen.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/gui/graphic/CursorObject.h"
#include "engine/gui/graphic/TextObject.h"
#include "engine/host/log/Log.h"
#include "platform/desktop/Desktop.h"

#include <algorithm>

namespace ambrel {

namespace {

constexpr int SelectionPeriod = 60; // milliseconds between two steps of the moving selection

/// The text that was last copied in this program. The clipboard contains only the letters. If the user pastes
/// them into a text of this program, the formatting is taken from here.
struct {
    std::string text;
    WString markup;
} copied;

} // namespace

void TextObject::NotifyParent(int message, MessParam p1, MessParam p2) {
    SendGUIMessage(GetParent(), this, message, p1, p2);
}

/// Sends a message about this text to the main screen, e.g. that editing has begun. The editor receives the
/// messages of all texts there.
void TextObject::NotifyMainScreen(int message, MessParam p1, MessParam p2) {
    Screen* root = vscreen.GetScreen();
    if (root && MessageBlockCount == 0) root->SendMess(this, message, p1, p2);
}

void TextObject::NotifyListener(int message) {
    if (lineListener_) SendGUIMessage(lineListener_.Get(), this, message);
}

bool TextObject::EnterEditFocus() {
    SetState(STATE_SELECTED);
    if (editing_) return false;
    editing_ = true;
    SendGUIMessage(this, this, MSG_SETFOCUS);
    NotifyParent(MSG_SETFOCUS);
    NotifyMainScreen(MSG_SETFOCUS);
    NotifyParent(MSG_TEXT_RESIZING);

    editStartText_ = GetFormattedString();
    textTyped_ = false;
    editPosition_ = {DisplayingObject().GetX(), DisplayingObject().GetY(), 0};
    animatedSelection_ = false;
    editor_.insertMode = true;
    editor_.Reset();
    caret_ = NewObject<CursorObject>(nullptr);
    if (!caret_) LogError("no cursor object");
    ShowCaret();
    GetOrCreateTimer().Start(SelectionPeriod);

    // End editing of the previous text. This must happen after the messages above, which announce the new
    // text. A text in a scene stays open while the user types into a field of a tool bar.
    GObject* other = GetKeyboardFocus();
    if (other && other != this && other->IsEditing() && (GetDisplayingHost() || !other->GetDisplayingHost()))
        SendGUIMessage(other, other, MSG_CLEARFOCUSUP);
    SetKeyboardFocus(this);
    NotifyListener(MSG_TEXTCURSORMOVED);
    Repaint();
    return true;
}

void TextObject::BeginTyping() {
    EnterEditFocus();
    // Do not select a text with several lines, because users rarely replace it as a whole.
    if (editor_.rules.multiline) return;
    SelectAll();
    untouched_ = true;
}

void TextObject::OfferTyping() {
    BeginTyping();
    isTypingOffered_ = true;
}

void TextObject::ExitEditFocus(bool notify, bool aborted) {
    if (!editing_) return;
    editing_ = untouched_ = isTypingOffered_ = false;
    press_.End();
    caret_.reset();
    RemoveKeyboardFocus(this);
    GetOrCreateTimer().Stop();
    SetState(STATE_NORMAL);
    editor_.ClearSelection();
    // If the user cancels, a field with a single line shows its previous text again. Texts in a scene use the
    // undo history of the scene instead. Longer texts are not discarded, because they are too valuable.
    if (aborted && !GetDisplayingHost() && !editor_.rules.multiline) SetTextString(editStartText_);
    // Scroll back to the beginning. Only a field with several lines keeps its scroll position.
    if (GetDisplayingHost() || !editor_.rules.multiline) ScrollToPos(0, 0);
    Repaint();
    VeltroGUI::SetCursor(pointer::Arrow);
    NotifyMainScreen(MSG_ENDFOCUS, PointerToMessageParam(GetDisplayingHost()), aborted);
    if (GetDisplayingHost()) NotifyMainScreen(MSG_TEXTEDITDONE, 0, aborted);
    if (!notify) return;
    NotifyParent(MSG_TEXTCHANGED, 0, aborted);
    NotifyParent(MSG_TEXT_RESIZING, 0, aborted);
}

void TextObject::RestoreTextBeforeTyping() {
    SetTextString(editStartText_);
    textTyped_ = false;
    SelectAll();
    NotifyParent(MSG_TEXTCHANGING, 0, platform::key::Escape);
}

void TextObject::ApplyFieldInput() {
    // Only single-line fields need this function. Other texts are applied with every typed letter.
    if (!editing_ || GetDisplayingHost() || editor_.rules.multiline) return;
    const TextPosition caret = editor_.Caret();
    ExitEditFocus(true);
    if (!IsVisible() || TestFlags(FLAG_DISABLED)) return;
    editor_.SetCaret(document_.Clamped(caret));
    ContinueEditing();
    ScrollToCaret();
}

void TextObject::ContinueEditing() {
    const TextPosition caret = editor_.Caret();
    EnterEditFocus();
    editor_.SetCaret(document_.Clamped(caret));
    ShowCaret();
    NotifyListener(MSG_TEXTCURSORMOVED);
}

/// Calls `action`, which changes the text. Saves the previous text for undo, and notifies the parent of the
/// change.
bool TextObject::Edit(int key, const std::function<bool()>& action, bool typing) {
    NotifyMainScreen(MSG_TEXT_ADDUNDO, typing);
    std::optional<TextHistory::State> before;
    if (HasOwnUndoHistory() && history_.StartsNewUndoStep(editor_.Caret(), typing && !editor_.HasSelection()))
        before = TextHistory::State{document_, editor_.Caret()};
    if (!action()) return false;
    textTyped_ = true;
    if (HasOwnUndoHistory()) history_.Changed(std::move(before), editor_.Caret(), typing);
    HandleTextEdited(key);
    return true;
}

void TextObject::HandleTextEdited(int key) {
    setText_.Clear();
    breaks_.reset();
    GObject::SetText(document_.PlainText());
    resized_ = true;
    Changed();
    if (autoSizes_) AutoSize();
    ScrollToCaret();
    NotifyParent(MSG_TEXTCHANGING, 0, key);
}

void TextObject::UndoOrRedo(bool back) {
    TextHistory::State present{document_, editor_.Caret()};
    auto state = back ? history_.Undo(std::move(present)) : history_.Redo(std::move(present));
    if (!state) return;
    document_ = std::move(state->document);
    editor_.SetCaret(state->caret);
    textTyped_ = GetFormattedString() != editStartText_;
    HandleTextEdited(0);
}

void TextObject::RemoveUnfinishedText() {
    if (!editor_.RemoveUnfinishedText()) return;
    if (HasOwnUndoHistory()) history_.Changed(std::nullopt, editor_.Caret(), true);
    textTyped_ = GetFormattedString() != editStartText_;
    HandleTextEdited(0);
}

/// Scrolls just far enough to show the caret. The listener is notified, because it may want to show the
/// formatting at the caret.
void TextObject::ScrollToCaret() {
    const TextPosition caret = editor_.Caret();
    const LineLayout& line = Layout().Lines()[Layout().LineIndexOfPosition(caret)];
    const int width = int(GetWidth()) - 2 * margin_, height = int(GetHeight()) - 2 * margin_;
    const int x = Layout().CharacterX(document_, caret);
    const int caretWidth = int(CursorObject::LeastSize);
    int left = scrollX_, top = scrollY_;
    if (x + left + caretWidth > width) left = width - x - caretWidth;
    if (x + left < 0) left = -x;
    if (editor_.rules.multiline) {
        if (line.y + line.height + top > height) top = height - line.y - line.height;
        if (line.y + top < 0) top = -line.y;
    }
    if (field_ || !editor_.rules.multiline) { // do not scroll beyond the end of the text
        left = std::clamp(left, std::min(0, width - Layout().Width() - caretWidth), 0);
        top = std::clamp(top, std::min(0, height - Layout().Height()), 0);
        if (Layout().Width() <= width) left = 0;
    }
    if (left != scrollX_ || top != scrollY_) ScrollToPos(left, top);
    ShowCaret();
    NotifyListener(MSG_TEXTCURSORMOVED);
}

void TextObject::ShowCaret() {
    if (!caret_ || !DisplayingObject().IsVisible()) return;
    const TextPosition at = editor_.Caret();
    const LineLayout& line = Layout().Lines()[Layout().LineIndexOfPosition(at)];
    const TextStyle& style = *document_.StyleAt(at);
    const FontEntry& font = style.Font();
    const int rim = style.outline ? style.outlineWidth : 0;
    const double x = std::clamp(TextStartX() + Layout().CharacterX(document_, at) - 1, 0,
                                std::max(0, int(GetWidth()) - 2));
    // If the text is scrolled, its field may cut off the line with the caret.
    const double lineTop = TextStartY() + line.y + line.baseline - font.ascent - rim;
    const double y = std::max(lineTop, 0.0);
    const double end = std::min(lineTop + font.height + 2 * rim, GetHeight());
    if (y >= end) return caret_->Hide();

    // `shown` is the object that displays the text, maybe at another size. So the position of the text cursor
    // must be scaled.
    GObject& shown = DisplayingObject();
    const double scaleX = shown.GetWidth() / GetWidth(), scaleY = shown.GetHeight() / GetHeight();
    const Vector3 top = shown.LocalToGlobal(x * scaleX, y * scaleY);
    const Vector3 bottom = shown.LocalToGlobal(x * scaleX, end * scaleY);
    caret_->MoveTo(shown, top.x, top.y, bottom.y - top.y);
}

Rect TextObject::CaretRectangle() const {
    return caret_ ? caret_->GetPlacement() : Rect();
}

void TextObject::SelectAll() {
    editor_.SelectAll();
    ScrollToCaret();
    Repaint();
}

void TextObject::ClearSelection() {
    editor_.ClearSelection();
    Repaint();
}

void TextObject::DeleteSelection() {
    if (editor_.HasSelection()) Edit(0, [this] { return editor_.DeleteSelection(); });
}

bool TextObject::CopyToClipboard() {
    if (!editor_.HasSelection() || password_) return false;
    const WString letters = editor_.SelectedText();
    const std::string text = letters.ToUtf8();
    if (!platform::Desktop::Current().GetClipboard().SetText(text)) {
        LogPrintfLn("could not open clipboard");
        return false;
    }
    copied = {text, GetDisplayingHost() ? editor_.SelectedMarkup() : PlainTextToMarkup(letters)};
    return true;
}

bool TextObject::CutToClipboard() {
    if (!CopyToClipboard()) return false;
    DeleteSelection();
    return true;
}

bool TextObject::PasteFromClipboard() {
    const platform::Clipboard& clipboard = platform::Desktop::Current().GetClipboard();
    if (!clipboard.HasClipboardText()) return false;
    const std::string letters = clipboard.Text();
    const bool takesLooks = GetDisplayingHost() && !plainText_ && !password_;
    WString text = WString::FromUtf8(letters);
    if (takesLooks && letters == copied.text)
        text = copied.markup;
    else if (!takesLooks || !IsMarkup(text))
        text = PlainTextToMarkup(text);
    return Edit(0, [&] { return editor_.Paste(text); });
}

void TextObject::SetGlyphInfo(const GlyphInfo& info) {
    editor_.current = info;
    TextStyle& style = editor_.current.style;
    style.outlineWidth = std::min(style.outlineWidth, LargestOutlineWidth(style.font->Size()));
}

GlyphInfo TextObject::GetFormattingAtCaret() const {
    GlyphInfo info = editor_.current;
    if (!editing_) {
        info.style = *document_.StyleAt({});
        info.alignment = document_.lines[0].alignment;
    }
    if (const FX* look = FindFX(STATE_NORMAL)) info.backColour = look->GetBackColour();
    info.changed = 0;
    return info;
}

void TextObject::SetRangeAttributes(const GlyphInfo& info) {
    const auto [first, last] = editing_ ? editor_.Selection() : std::pair(TextPosition(), document_.End());
    document_.Apply(first, last, info);
    if (FX* look = FindFX(STATE_NORMAL); look && (info.changed & GI_BACK_COLOUR))
        look->SetBackColour(info.backColour);
    setText_.Clear();
    breaks_.reset();
    resized_ = true;
    Changed();
    if (editing_) ShowCaret();
}

namespace {

/// Returns the position after the part of the text that differs from `before`.
TextPosition EndOfChange(const WString& before, const TextDocument& document) {
    const WString present = document.PlainText();
    const std::u16string_view old = before.View(), text = present.View();
    const auto shorter = static_cast<std::ptrdiff_t>(std::min(old.size(), text.size()));
    const auto same = std::mismatch(old.begin(), old.begin() + shorter, text.begin()).first - old.begin();
    const auto sameAtEnd =
        std::mismatch(old.rbegin(), old.rbegin() + (shorter - same), text.rbegin()).first - old.rbegin();
    const std::u16string_view head = text.substr(0, text.size() - static_cast<size_t>(sameAtEnd));
    const std::u16string_view line = head.substr(head.rfind(u'\n') + 1); // text after the last line break
    const auto isWhole = [](char16_t unit) { return (unit & 0xFC00) != 0xDC00; };
    return document.Clamped({static_cast<int>(std::ranges::count(head, u'\n')),
                             static_cast<int>(std::ranges::count_if(line, isWhole))});
}

} // namespace

void TextObject::Undo(const EditedText& earlier, double x, double y, double width, double height) {
    const WString letters = document_.PlainText();
    const auto [first, last] = editor_.Selection();
    ReplaceText(earlier);
    const bool sameLetters = document_.PlainText() == letters;
    resized_ = true;
    if (autoSizes_) AutoSize();
    DisplayingObject().Resize({IsUnset(x) ? editPosition_.x : x, IsUnset(y) ? editPosition_.y : y,
                               COORD_UNSET, width, height, COORD_UNSET});
    if (!editing_) return;
    if (sameLetters) {
        editor_.SetCaret(first);
        editor_.SetCaret(last, true);
        Repaint();
    } else {
        editor_.SetCaret(EndOfChange(letters, document_));
    }
    ScrollToCaret();
}

} // namespace ambrel
