#pragma once

#include <map>
#include <set>
#include <string_view>
#include <vector>

namespace ambrel {

/// Where the next statement begins, behind blanks, semicolons and comments; the end of the text without one.
size_t FindStatement(std::u16string_view script, size_t from);

/// Returns the end of the statement that begins at `from`: a semicolon, a line end, the end of the text, or
/// the end of the last block of an if or a loop. Texts in quotes, comments and brackets are skipped as a
/// whole, and the statement may continue on the next line. A block that is never closed extends to the end of
/// the text. Its position is then stored in `unclosedBlock`.
size_t FindStatementEnd(std::u16string_view script, size_t from, size_t* unclosedBlock = nullptr);

/// Where the header line that begins at `from` ends, whatever the script begins with.
size_t FindHeaderEnd(std::u16string_view script, size_t from);

/// Of all functions that the script itself defines, but for those inside of others.
std::set<std::u16string_view> FindFunctionNames(std::u16string_view script);

/// All scripts have one set of variables and functions, but for those that a function declares for itself.
struct SharedNames {
    /// With the statement that does; without one where only a call of a function gives a value.
    std::map<std::u16string_view, std::u16string_view> defined;
    std::set<std::u16string_view> used; ///< and not given a value by the script before
};
SharedNames FindSharedNames(std::u16string_view script);

/// Behind the bracket that closes the one at `from`; the end of the text when none does.
size_t FindBracketEnd(std::u16string_view script, size_t from);

/// Returns the end of the block or the single statement at `from`, such as the body of an if or a loop.
/// Unlike with FindStatementEnd, an else after it or the end of the block around it ends it, too.
size_t FindBodyEnd(std::u16string_view script, size_t from);

/// The next semicolon outside of quotes, comments and brackets; the end of the text without one.
size_t FindSemicolon(std::u16string_view script, size_t from);

/// As FindStatementEnd, for an argument of a call: a comma, the closing bracket or the end of the text.
size_t FindArgumentEnd(std::u16string_view script, size_t from);

/// From its opening quote to behind the closing one.
struct QuotedText {
    size_t begin = 0, end = 0;
};
/// All texts of a script, in their order; none of those in comments.
std::vector<QuotedText> FindQuotedTexts(std::u16string_view script);

} // namespace ambrel
