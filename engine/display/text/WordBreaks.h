#pragma once

#include "engine/display/text/TextDocument.h"

namespace ambrel {

/// Lines can be broken there; at the end of one it is left out.
bool IsLineBreakBlank(char32_t character);

/// Whether a line can be broken between two letters, the second of which stands in that column: behind a
/// hyphen, and nearly everywhere in Chinese and Japanese.
bool CanBreakBefore(const TextLine& line, int column);

} // namespace ambrel
