#pragma once

#include "engine/display/text/TextDocument.h"

namespace ambrel {

/// True for spaces and similar characters at which a line can be broken. At the end of a line, they are not
/// shown.
bool IsLineBreakBlank(char32_t character);

/// True if a line can be broken before the character in this column although there is no blank, e.g. after a
/// hyphen or between Chinese characters.
bool CanBreakBefore(const TextLine& line, int column);

} // namespace ambrel
