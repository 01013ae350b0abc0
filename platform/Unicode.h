#pragma once

#include <string>
#include <string_view>

namespace ambrel::platform {

/// A byte that is no UTF-8 becomes U+FFFD.
std::u16string ToUtf16(std::string_view text);
/// Half of a surrogate pair comes out as its own three bytes, so that nothing is lost on the way back.
std::string ToUtf8(std::u16string_view text);
bool IsUtf8(std::string_view text);
/// A letter of any language, whatever the user's is.
bool IsLetter(char16_t unit);
/// Lower case for comparing names, independent of the user's language.
char16_t FoldCase(char16_t unit);
/// The one sign for a small letter and the mark that stands behind it; 0 when there is none.
char16_t JoinMark(char16_t letter, char16_t mark);

} // namespace ambrel::platform
