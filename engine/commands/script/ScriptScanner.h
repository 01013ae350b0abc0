#pragma once

#include <string_view>

namespace ambrel {

/// Where the statement that begins at `from` ends: at a semicolon, a line end or the end of the text. Texts
/// in quotes, comments and brackets belong to it as a whole, over as many lines as the brackets take.
size_t FindStatementEnd(std::u16string_view script, size_t from);

/// The same for an argument of a call: a comma, the closing bracket or the end of the text.
size_t FindArgumentEnd(std::u16string_view script, size_t from);

/// The position after the text in quotes, or after the comment, that begins at `at`; `at` where none does. A
/// text in quotes ends with its line at the latest.
size_t SkipTextOrComment(std::u16string_view script, size_t at);

} // namespace ambrel
