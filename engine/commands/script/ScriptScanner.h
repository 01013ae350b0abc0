#pragma once

#include <map>
#include <set>
#include <string_view>
#include <vector>

namespace ambrel {

/// Returns the start of the next statement, after blanks, semicolons and comments. Returns the end of the
/// text if there is none.
size_t FindStatement(std::u16string_view script, size_t from);

/// Returns the end of the statement that begins at `from`: a semicolon, a line end, the end of the text, or
/// the end of the last block of an if or a loop. Texts in quotes, comments and brackets are skipped as a
/// whole, and the statement may continue on the next line. A block that is never closed extends to the end of
/// the text. Its position is then stored in `unclosedBlock`.
size_t FindStatementEnd(std::u16string_view script, size_t from, size_t* unclosedBlock = nullptr);

/// Returns the end of the header line that begins at `from`. Unlike a statement, it never continues on the
/// next line.
size_t FindHeaderEnd(std::u16string_view script, size_t from);

/// Returns the names of all functions that the script defines, except functions inside of other functions.
std::set<std::u16string_view> FindFunctionNames(std::u16string_view script);

/// Names that a script shares with other scripts. All scripts have common variables and functions, except
/// those declared inside of a function.
struct GlobalNames {
    /// Names that the script defines, each with the statement that defines it. The statement is empty if a
    /// variable gets its value only when a function is called.
    std::map<std::u16string_view, std::u16string_view> defined;
    std::set<std::u16string_view> used; ///< names used before the script gives them a value
};
GlobalNames FindGlobalNames(std::u16string_view script);

/// Returns the position after the bracket that closes the one at `from`, or the end of the text if it is
/// never closed.
size_t FindBracketEnd(std::u16string_view script, size_t from);

/// Returns the end of the block or the single statement at `from`, such as the body of an if or a loop.
/// Unlike FindStatementEnd, it also stops before an else and at the end of the surrounding block.
size_t FindBodyEnd(std::u16string_view script, size_t from);

/// Returns the next semicolon outside of quotes, comments and brackets, or the end of the text if there is
/// none.
size_t FindSemicolon(std::u16string_view script, size_t from);

/// Like FindStatementEnd, but for an argument of a function call, which ends at a comma, the closing bracket
/// or the end of the text.
size_t FindArgumentEnd(std::u16string_view script, size_t from);

/// Range of a text in quotes, including the quotes.
struct QuotedText {
    size_t begin = 0, end = 0;
};
/// Returns all texts in quotes in their order, except those in comments.
std::vector<QuotedText> FindQuotedTexts(std::u16string_view script);

} // namespace ambrel
