#pragma once

#include "engine/host/WString.h"

namespace ambrel {

/// Takes a small layout description apart: words between blanks, and texts between apostrophes.
class LayoutReader {
public:
    explicit LayoutReader(const WString& text) : text_(text) {}

    /// Up to the next white space.
    WString ReadWord();
    /// A text in apostrophes, with its blanks and line feeds, or one word without its apostrophes.
    WString ReadText();
    /// False when there is no number; the reader then stands at its end.
    bool ReadNumber(int& number);
    bool IsAtEnd() const { return at_ >= text_.Length(); }

private:
    WString text_;
    size_t at_ = 0;
};

} // namespace ambrel
