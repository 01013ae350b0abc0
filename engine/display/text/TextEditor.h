#pragma once

#include "engine/display/text/TextLayout.h"

namespace ambrel {

/// What keys and the mouse do to a text: caret, selection, typing. Knows neither window nor clipboard, so
/// every rule of editing can be tried without them.
class TextEditor {
public:
    enum class Move { Left, Right, Up, Down, WordLeft, WordRight, LineStart, LineEnd, TextStart, TextEnd };

    struct Rules {
        bool multiline = false;
        /// Digits, one point or comma, which becomes a point, and one minus at the start.
        bool numeric = false;
        size_t maxCharacters = 0; ///< 0: no limit.
    };

    explicit TextEditor(TextDocument& document) : document_(document) {}

    Rules rules;
    bool insertMode = true; ///< False: a typed character replaces the one at the caret.
    GlyphInfo current;      ///< Given to typed and pasted characters.

    TextPosition Caret() const { return caret_; }
    bool HasSelection() const { return anchor_ != caret_; }
    /// The selection's ends in the order of the text; both the caret where nothing is selected.
    std::pair<TextPosition, TextPosition> Selection() const;

    /// `extend` keeps the selection's other end. Each takes over the attributes found at the caret.
    void SetCaret(TextPosition position, bool extend = false);
    /// False when the caret could not move.
    bool MoveCaret(Move move, const TextLayout& layout, bool extend);
    void SelectAll();
    void SelectWord(TextPosition position);
    void ClearSelection();
    /// After the document was replaced.
    void Reset();

    /// Each answers whether the text changed.
    bool Type(char32_t character);
    bool BreakLine();
    bool Backspace(bool word = false);
    bool Delete(bool word = false);
    bool DeleteSelection();
    /// Codes in the markup change the attributes from there on.
    bool Paste(const WString& markup);

    /// Whether typing the character would be taken at all.
    bool Accepts(char32_t character) const;
    WString SelectedText() const; ///< As one reads it.
    WString SelectedMarkup() const;

private:
    void Place(TextPosition position, bool extend);
    TextPosition Target(Move move, const TextLayout& layout) const;
    char32_t CharacterAt(TextPosition at) const;
    TextPosition After(TextPosition at) const;
    TextPosition Before(TextPosition at) const;
    TextPosition WordStart(TextPosition at) const;
    TextPosition NextWord(TextPosition at) const;
    bool HasRoom() const;
    /// Keeps the attributes that typing goes on with.
    bool EraseSelection();
    bool EraseTo(TextPosition other);
    bool PasteNumber(const TextDocument& pasted);

    TextDocument& document_;
    TextPosition caret_;
    TextPosition anchor_;
    int columnX_ = -1; ///< The pen's x that a run of up and down moves keeps to.
};

} // namespace ambrel
