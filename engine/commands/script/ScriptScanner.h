#pragma once

#include <string_view>

namespace ambrel {

/// Where the next statement begins, behind blanks, semicolons and comments; the end of the text without one.
size_t FindStatement(std::u16string_view script, size_t from);

/// Where the statement that begins at `from` ends: at a semicolon, a line end or the end of the text. Texts
/// in quotes, comments and brackets belong to it as a whole, over as many lines as the brackets take; so do
/// the lines that go on with it, such as the body of an if.
size_t FindStatementEnd(std::u16string_view script, size_t from);

/// The same for an argument of a call: a comma, the closing bracket or the end of the text.
size_t FindArgumentEnd(std::u16string_view script, size_t from);

} // namespace ambrel
