#pragma once

#include "engine/display/text/TextLayout.h"

#include <optional>

namespace ambrel {

/// Edits a text: moves the caret, selects, types and deletes. Does not use windows and the clipboard, so that
/// it can be tested separately.
class TextEditor {
public:
    enum class Move { Left, Right, Up, Down, WordLeft, WordRight, LineStart, LineEnd, TextStart, TextEnd };

    struct Rules {
        bool multiline = false;
        /// Accept only numbers: digits, a minus at the start and one decimal point. A comma becomes a point.
        bool numeric = false;
        size_t maxCharacters = 0; ///< Longest text that can be typed; 0 for no limit.
    };

    explicit TextEditor(TextDocument& document) : document_(document) {}

    Rules rules;
    bool insertMode = true; ///< If false, typed characters overwrite existing ones.
    GlyphInfo current;      ///< Formatting of text that is typed or pasted.

    TextPosition Caret() const { return caret_; }
    bool HasSelection() const { return anchor_ != caret_; }
    /// Returns start and end of the selected text. If nothing is selected, both are the position of the
    /// caret.
    std::pair<TextPosition, TextPosition> Selection() const;

    /// The following functions move the caret. Text that is typed afterwards gets the formatting of the text
    /// at the new position. If `extend` is true, the selection is extended to the new position.
    void SetCaret(TextPosition position, bool extend = false);
    /// Moves the caret one step in the given direction. Returns false if it could not move.
    bool MoveCaret(Move move, const TextLayout& layout, bool extend);
    void SelectAll();
    void SelectWord(TextPosition position);
    void ClearSelection();
    /// Moves the caret to the start of the text. Must be called after other code has replaced the text.
    void Reset();

    /// Functions that change the text. They return false if nothing has changed.
    bool Type(char32_t character);
    bool InsertLineBreak();
    bool Backspace(bool word = false);
    bool Delete(bool word = false);
    bool DeleteSelection();
    /// Inserts a text with formatting codes. Text typed afterwards has the formatting of the next character,
    /// or at the end of a line, that of the inserted text.
    bool Paste(const WString& markup);

    /// Saves the text and the selection. Must be called before an input method types text that it may still
    /// change.
    void BeginUnfinishedText() { beforeUnfinished_ = {document_, caret_, anchor_, current}; }
    /// Restores what BeginUnfinishedText has saved, so that another text can be typed instead. If the program
    /// has replaced the text since then, saves the new text. Returns false if nothing has changed.
    bool RemoveUnfinishedText();

    /// True if the character can be typed, e.g. because it is a digit in a field for numbers.
    bool CanTypeCharacter(char32_t character) const;
    WString SelectedText() const; ///< Returns the selected text without formatting.
    WString SelectedMarkup() const;

private:
    void SetCaretPosition(TextPosition position, bool extend);
    TextPosition CaretPositionAfterMove(Move move, const TextLayout& layout) const;
    char32_t CharacterAt(TextPosition at) const;
    TextPosition After(TextPosition at) const;
    TextPosition Before(TextPosition at) const;
    TextPosition WordStart(TextPosition at) const;
    TextPosition NextWord(TextPosition at) const;
    bool HasRoomForCharacter() const;
    /// Erases the selected text. Text that is typed next keeps the formatting stored in `current`.
    bool EraseSelection();
    bool EraseFromCaretTo(TextPosition other);
    bool PasteNumber(const TextDocument& pasted);

    TextDocument& document_;
    TextPosition caret_;
    TextPosition anchor_;
    struct Saved {
        TextDocument document;
        TextPosition caret;
        TextPosition anchor;
        GlyphInfo current;
    };
    std::optional<Saved> beforeUnfinished_;
    /// Horizontal position of the caret before it was moved up or down. If it passes a shorter line, it
    /// returns to this position in the next longer one. -1 if not set.
    int columnX_ = -1;
};

} // namespace ambrel
