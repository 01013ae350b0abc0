#include "engine/display/text/TextEditor.h"

#include "engine/display/text/TextMarkup.h"

#include <algorithm>

namespace ambrel {

namespace {

enum class Kind { Blank, Word, Sign };

bool IsCombining(char32_t c) {
    return (c >= 0x300 && c < 0x370) || (c >= 0x1AB0 && c < 0x1B00) || (c >= 0x20D0 && c < 0x2100) ||
           (c >= 0xFE00 && c < 0xFE10) || c == 0x200D;
}

Kind KindOf(char32_t c) {
    if (c <= U' ' || c == 0xA0 || c == 0x3000) return Kind::Blank;
    const bool letter =
        (c >= U'0' && c <= U'9') || (c >= U'A' && c <= U'Z') || (c >= U'a' && c <= U'z') || c == U'_';
    // True for characters that do not belong to words, such as blanks and punctuation marks.
    const bool punctuation = (c < 0xC0 && c != 0xAA && c != 0xB5 && c != 0xBA) || c == 0xD7 || c == 0xF7 ||
                             (c >= 0x2010 && c < 0x2070) || (c >= 0x3001 && c < 0x3004);
    return letter || !punctuation ? Kind::Word : Kind::Sign;
}

} // namespace

std::pair<TextPosition, TextPosition> TextEditor::Selection() const {
    return std::minmax(anchor_, caret_);
}

void TextEditor::SetCaretPosition(TextPosition position, bool extend) {
    caret_ = document_.Clamped(position);
    if (!extend) anchor_ = caret_;
    current.style = *document_.StyleAt(Selection().first);
    current.alignment = document_.lines[caret_.line].alignment;
    current.backColour = document_.backColour;
}

void TextEditor::SetCaret(TextPosition position, bool extend) {
    columnX_ = -1;
    SetCaretPosition(position, extend);
}

bool TextEditor::MoveCaret(Move move, const TextLayout& layout, bool extend) {
    const TextPosition before = caret_;
    const bool vertical = move == Move::Up || move == Move::Down;
    if (!vertical) {
        // If a text is selected and Shift is not pressed, the left and right arrow keys move the caret to the
        // start or end of the selection.
        const bool leave = HasSelection() && !extend;
        const auto [first, last] = Selection();
        if (leave && move == Move::Left)
            SetCaret(first);
        else if (leave && move == Move::Right)
            SetCaret(last);
        else
            SetCaret(CaretPositionAfterMove(move, layout), extend);
        return leave || caret_ != before;
    }
    const int line = layout.LineIndexOfPosition(caret_) + (move == Move::Down ? 1 : -1);
    if (line < 0 || line >= static_cast<int>(layout.Lines().size())) {
        if (!extend) anchor_ = caret_;
        return false;
    }
    const int x = columnX_ >= 0 ? columnX_ : layout.CharacterX(document_, caret_);
    SetCaretPosition(layout.NearestTextPosition(document_, x, layout.Lines()[line].y), extend);
    columnX_ = x;
    return true;
}

TextPosition TextEditor::CaretPositionAfterMove(Move move, const TextLayout& layout) const {
    switch (move) {
    case Move::Left: return Before(caret_);
    case Move::Right: return After(caret_);
    case Move::WordLeft: return WordStart(caret_);
    case Move::WordRight: return NextWord(caret_);
    case Move::LineStart: return layout.Lines()[layout.LineIndexOfPosition(caret_)].first;
    case Move::LineEnd: return layout.EndOfLine(layout.LineIndexOfPosition(caret_));
    case Move::TextStart: return {};
    case Move::TextEnd: return document_.End();
    default: return caret_;
    }
}

/// Returns the character after this position, or 0 at the end of a line.
char32_t TextEditor::CharacterAt(TextPosition at) const {
    const auto& glyphs = document_.lines[at.line].glyphs;
    return at.column < static_cast<int>(glyphs.size()) ? glyphs[at.column].character : 0;
}

// Returns the position after the next letter. Accents that are stored as separate characters belong to the
// letter.
TextPosition TextEditor::After(TextPosition at) const {
    at = document_.Next(at);
    while (IsCombining(CharacterAt(at))) at.column++;
    return at;
}

TextPosition TextEditor::Before(TextPosition at) const {
    at = document_.Previous(at);
    while (at.column > 0 && IsCombining(CharacterAt(at))) at.column--;
    return at;
}

TextPosition TextEditor::WordStart(TextPosition at) const {
    if (at.column == 0) return document_.Previous(at);
    const auto& glyphs = document_.lines[at.line].glyphs;
    while (at.column > 0 && KindOf(glyphs[at.column - 1].character) == Kind::Blank) at.column--;
    if (at.column == 0) return at;
    const Kind kind = KindOf(glyphs[at.column - 1].character);
    while (at.column > 0 && KindOf(glyphs[at.column - 1].character) == kind) at.column--;
    return at;
}

TextPosition TextEditor::NextWord(TextPosition at) const {
    const char32_t first = CharacterAt(at);
    if (!first) return document_.Next(at);
    const Kind kind = KindOf(first);
    while (CharacterAt(at) && KindOf(CharacterAt(at)) == kind) at.column++;
    while (CharacterAt(at) && KindOf(CharacterAt(at)) == Kind::Blank) at.column++;
    return at;
}

void TextEditor::SelectAll() {
    SetCaret({});
    SetCaret(document_.End(), true);
}

void TextEditor::SelectWord(TextPosition position) {
    position = document_.Clamped(position);
    if (!CharacterAt(position) && position.column > 0) position.column--;
    if (!CharacterAt(position)) return SetCaret(position);
    const auto& glyphs = document_.lines[position.line].glyphs;
    const Kind kind = KindOf(glyphs[position.column].character);
    TextPosition start = position, end = position;
    while (start.column > 0 && KindOf(glyphs[start.column - 1].character) == kind) start.column--;
    while (CharacterAt(end) && KindOf(CharacterAt(end)) == kind) end.column++;
    SetCaret(start);
    SetCaret(end, true);
}

void TextEditor::ClearSelection() {
    anchor_ = caret_;
}

void TextEditor::Reset() {
    beforeUnfinished_.reset();
    anchor_ = {};
    SetCaret({});
}

bool TextEditor::HasRoomForCharacter() const {
    return rules.maxCharacters == 0 || document_.CharacterCount() < rules.maxCharacters;
}

bool TextEditor::CanTypeCharacter(char32_t character) const {
    if (character < U' ' && !(character == U'\t' && rules.multiline)) return false;
    if (!rules.numeric) return true;
    if (character >= U'0' && character <= U'9') return true;
    // If a text is selected, typing replaces it. So check only the text that remains.
    const auto [first, last] = Selection();
    TextDocument rest = document_;
    rest.Erase(first, last);
    const WString text = rest.PlainText();
    if (character == U'.' || character == U',') return text.Find(u'.') == WString::npos;
    return character == U'-' && first.column == 0 && text.Find(u'-') == WString::npos;
}

bool TextEditor::Type(char32_t character) {
    if (!CanTypeCharacter(character)) return false;
    if (rules.numeric && character == U',') character = U'.';
    const StylePtr style = GetSharedStyle(current.style);
    const bool replaces = !HasSelection() && !insertMode && CharacterAt(caret_);
    if (!HasSelection() && !replaces && !HasRoomForCharacter()) return false;
    EraseSelection();
    if (replaces) document_.Erase(caret_, After(caret_));
    const TextPosition after = document_.Insert(caret_, TextGlyph{character, style});
    const GlyphInfo kept = current;
    SetCaret(after);
    // Restore the formatting that the user has chosen for new text. SetCaret has replaced it by that of the
    // existing text.
    current = kept;
    return true;
}

bool TextEditor::InsertLineBreak() {
    if (!rules.multiline || (!HasSelection() && !HasRoomForCharacter())) return false;
    EraseSelection();
    const GlyphInfo kept = current;
    SetCaret(document_.SplitLine(caret_));
    current = kept;
    return true;
}

bool TextEditor::EraseSelection() {
    if (!HasSelection()) return false;
    const auto [first, last] = Selection();
    document_.Erase(first, last);
    const GlyphInfo kept = current;
    SetCaret(first);
    current = kept;
    return true;
}

bool TextEditor::DeleteSelection() {
    if (!EraseSelection()) return false;
    SetCaret(caret_);
    return true;
}

bool TextEditor::EraseFromCaretTo(TextPosition other) {
    if (other == caret_) return false;
    const auto [first, last] = std::minmax(caret_, other);
    document_.Erase(first, last);
    SetCaret(first);
    return true;
}

bool TextEditor::Backspace(bool word) {
    if (HasSelection()) return DeleteSelection();
    // Delete the word or character before the caret. If a letter has accents, delete only the last accent,
    // because accents are typed separately.
    return EraseFromCaretTo(word ? WordStart(caret_) : document_.Previous(caret_));
}

bool TextEditor::Delete(bool word) {
    if (HasSelection()) return DeleteSelection();
    return EraseFromCaretTo(word ? NextWord(caret_) : After(caret_));
}

bool TextEditor::Paste(const WString& markup) {
    WString text = markup;
    if (!rules.multiline) { // join the lines with spaces, because this text field has only one line
        while (text.EndsWith(u"\n") || text.EndsWith(u"\r")) text.Erase(text.Length() - 1);
        text.ReplaceAll(u"\n", u" ");
        // Web pages contain invisible characters. With them, e.g. the answer to a question would never match.
        // Keep them in paths, because names of files that were saved from web pages contain them, too.
        if (!text.StartsWith(u"/")) {
            for (const char16_t* invisible : {u"\u00AD", u"\u200B", u"\uFEFF"})
                text.ReplaceAll(invisible, u"");
            text.ReplaceAll(u"\u00A0", u" ");
        }
    }
    TextDocument pasted = ConvertTextToGlyphs(text, current.style);
    if (rules.numeric) return PasteNumber(pasted);
    if (rules.maxCharacters) {
        const auto [first, last] = Selection();
        const size_t present = document_.CharacterCount() - document_.Copy(first, last).CharacterCount();
        const size_t room = rules.maxCharacters - std::min(rules.maxCharacters, present);
        while (pasted.CharacterCount() > room) pasted.Erase(pasted.Previous(pasted.End()), pasted.End());
    }
    if (pasted.IsEmpty()) return false;
    EraseSelection();
    SetCaret(document_.Insert(caret_, pasted));
    return true;
}

bool TextEditor::RemoveUnfinishedText() {
    if (!beforeUnfinished_) BeginUnfinishedText();
    if (document_ == beforeUnfinished_->document) return false;
    document_ = beforeUnfinished_->document;
    caret_ = beforeUnfinished_->caret;
    anchor_ = beforeUnfinished_->anchor;
    current = beforeUnfinished_->current;
    return true;
}

bool TextEditor::PasteNumber(const TextDocument& pasted) {
    bool changed = false;
    for (const TextGlyph& glyph : pasted.lines[0].glyphs) changed |= Type(glyph.character);
    return changed;
}

WString TextEditor::SelectedText() const {
    const auto [first, last] = Selection();
    return document_.Copy(first, last).PlainText();
}

WString TextEditor::SelectedMarkup() const {
    const auto [first, last] = Selection();
    return GetFormattedString(document_.Copy(first, last));
}

} // namespace ambrel
