#pragma once

#include "engine/host/WString.h"

namespace ambrel {

/// Splits the text of a layout description into words, numbers, and texts in apostrophes.
class LayoutReader {
public:
    explicit LayoutReader(const WString& text) : text_(text) {}

    /// Returns the next word, up to the next white space.
    WString ReadWord();
    /// Returns the next text. It is either in apostrophes and may contain white space, or a single word.
    WString ReadText();
    /// Reads the next word as a number. If it is not a number, skips the rest of the text and returns false.
    bool ReadNumber(int& number);
    bool IsAtEnd() const { return at_ >= text_.Length(); }

private:
    WString text_;
    size_t at_ = 0;
};

} // namespace ambrel
