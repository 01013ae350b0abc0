#pragma once

#include <map>
#include <set>
#include <string_view>
#include <vector>

namespace ambrel {

/// Skips blanks, semicolons and comments, and returns the position where the next statement begins. Returns
/// the end of the text if there is none.
size_t FindStatement(std::u16string_view script, size_t from);

/// Returns the end of the statement that begins at `from`. This is normally a semicolon or the end of a line,
/// but a statement may also continue on the next line. An if or a loop ends after its last inner statement.
/// If the bracket } is missing, the statement ends with the text, and `unclosedBlock` receives the position
/// of the bracket {.
size_t FindStatementEnd(std::u16string_view script, size_t from, size_t* unclosedBlock = nullptr);

/// The first line of a script is its header. Returns the end of the header that begins at `from`.
size_t FindHeaderEnd(std::u16string_view script, size_t from);

/// Returns the names of all functions that the script defines. Functions inside other functions are left out.
std::set<std::u16string_view> FindFunctionNames(std::u16string_view script);

/// Variables and functions that a script shares with other scripts, i.e. all that are not declared inside a
/// function.
struct GlobalNames {
    /// The names that this script defines, each with the statement that defines it. The statement is empty if
    /// it is inside a function.
    std::map<std::u16string_view, std::u16string_view> defined;
    /// Names that this script uses before it gives them a value. Other scripts may define them.
    std::set<std::u16string_view> used;
};
GlobalNames FindGlobalNames(std::u16string_view script);

/// Returns the position after the closing bracket that belongs to the opening bracket at `from`. If there is
/// none, returns the end of the text.
size_t FindBracketEnd(std::u16string_view script, size_t from);

/// Returns the end of the statements that belong to an if or a loop. They begin at `from`, and are either a
/// single statement or a block in brackets.
size_t FindBodyEnd(std::u16string_view script, size_t from);

/// Returns the position of the next semicolon that is not inside quotes, comments or brackets. Returns the
/// end of the text if there is none.
size_t FindSemicolon(std::u16string_view script, size_t from);

/// Returns the end of the function argument that begins at `from`. This is the next comma or the closing
/// bracket.
size_t FindArgumentEnd(std::u16string_view script, size_t from);

/// The position of a text in quotes. The quotes are included.
struct QuotedText {
    size_t begin = 0, end = 0;
};
/// Returns the positions of all texts in quotes, except those in comments.
std::vector<QuotedText> FindQuotedTexts(std::u16string_view script);

} // namespace ambrel
