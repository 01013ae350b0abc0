#include "engine/commands/script/ScriptScanner.h"

#include <algorithm>

namespace ambrel {

namespace {

constexpr std::u16string_view Blanks = u" \t\r\n";

// A line break before a block, or between a block and its "else", does not end the statement yet.
bool GoesOnInNextLine(std::u16string_view script, size_t from, size_t lineEnd) {
    const size_t next = script.find_first_not_of(Blanks, lineEnd);
    if (next == script.npos) return false;
    if (script[next] == u'{') return true;
    const size_t last = script.find_last_not_of(Blanks, lineEnd);
    if (last == script.npos || last < from || script[last] != u'}') return false;
    const std::u16string_view rest = script.substr(next);
    return rest.starts_with(u"else") || rest.starts_with(u"catch") || rest.starts_with(u"finally");
}

// The first of `ends` that stands outside of quotes, comments and brackets; npos when a bracket is never
// closed.
size_t FindOutside(std::u16string_view script, size_t from, std::u16string_view ends, bool withBrackets) {
    int open = 0;
    for (size_t i = from; i < script.size();) {
        if (const size_t after = SkipTextOrComment(script, i); after != i) {
            i = after;
            continue;
        }
        const char16_t unit = script[i];
        if (open == 0 && ends.find(unit) != ends.npos &&
            !(unit == u'\n' && GoesOnInNextLine(script, from, i)))
            return i;
        if (withBrackets) {
            if (unit == u'(' || unit == u'[' || unit == u'{') open++;
            if (open > 0 && (unit == u')' || unit == u']' || unit == u'}')) open--;
        }
        i++;
    }
    return open > 0 ? script.npos : script.size();
}

size_t FindEnd(std::u16string_view script, size_t from, std::u16string_view ends) {
    const size_t end = FindOutside(script, from, ends, true);
    // A forgotten bracket spoils its own line, not the rest of the script.
    return end != script.npos ? end : FindOutside(script, from, ends, false);
}

} // namespace

size_t SkipTextOrComment(std::u16string_view script, size_t at) {
    const char16_t first = script[at];
    if (first == u'"' || first == u'\'') {
        for (size_t i = at + 1; i < script.size() && script[i] != u'\n'; i++) {
            if (script[i] == first) return i + 1;
            if (script[i] == u'\\' && i + 1 < script.size() && script[i + 1] != u'\n') i++;
        }
        return std::min(script.find(u'\n', at), script.size());
    }
    if (script.substr(at, 2) == u"//") return std::min(script.find(u'\n', at), script.size());
    if (script.substr(at, 2) == u"/*") {
        const size_t end = script.find(u"*/", at + 2);
        return end == script.npos ? script.size() : end + 2;
    }
    return at;
}

size_t FindStatementEnd(std::u16string_view script, size_t from) {
    return FindEnd(script, from, u";\n");
}
size_t FindArgumentEnd(std::u16string_view script, size_t from) {
    return FindEnd(script, from, u",)");
}

} // namespace ambrel
