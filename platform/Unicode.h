#pragma once

#include <string>
#include <string_view>

namespace ambrel::platform {

/// Converts UTF-8 to UTF-16. Invalid bytes are replaced by U+FFFD.
std::u16string ToUtf16(std::string_view text);
/// Converts UTF-16 to UTF-8. Writes an unpaired surrogate as three bytes, so that converting back restores
/// it.
std::string ToUtf8(std::u16string_view text);
bool IsUtf8(std::string_view text);
/// True for letters of all languages, independent of the user's language.
bool IsLetter(char16_t unit);
/// Converts a character to lower case for comparing names, independent of the user's language.
char16_t FoldCase(char16_t unit);
/// Combines a lower-case letter and a following accent into one character. Returns 0 if there is no such
/// character.
char16_t CombineWithAccent(char16_t letter, char16_t mark);

} // namespace ambrel::platform
