#include "engine/commands/script/ScriptScanner.h"

#include <algorithm>
#include <string>
#include <utility>

namespace ambrel {

namespace {

constexpr std::u16string_view Blanks = u" \t\r\n", BetweenStatements = u" \t\r\n;";
/// A line that ends or begins with one of these is part of a longer statement.
constexpr std::u16string_view Joints = u",=*%&|?:<>.";
/// Those that hold a statement together. Without those that somebody has forgotten, its blocks still do.
constexpr std::u16string_view AllBrackets = u"([{", Braces = u"{", NoBrackets;

bool IsNameUnit(char16_t unit) {
    return (unit >= u'0' && unit <= u'9') || (unit >= u'a' && unit <= u'z') ||
           (unit >= u'A' && unit <= u'Z') || unit == u'_' || unit == u'$' || unit >= 0x80;
}

std::u16string_view WordAt(std::u16string_view script, size_t at) {
    const auto end = std::ranges::find_if_not(script.substr(at), IsNameUnit);
    return {script.begin() + static_cast<std::ptrdiff_t>(at), end};
}

// The position after the text in quotes, or after the comment, that begins at `at`; `at` where none does. A
// text in quotes ends with its line at the latest.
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

/// Walks through a statement token by token and knows whether it could end where it stands.
class StatementWalk {
public:
    StatementWalk(std::u16string_view script, size_t from) : script_(script), at_(from), from_(from) {}

    size_t At() const { return at_; }
    bool IsInBrackets() const { return !open_.empty(); }
    /// Where the outermost bracket opened last.
    size_t OpenedAt() const { return openedAt_; }

    void Step(std::u16string_view brackets) {
        const char16_t unit = script_[at_];
        if (Blanks.find(unit) != Blanks.npos) {
            at_++;
            return;
        }
        const bool isPattern = BeginsPattern();
        if (const size_t after = isPattern ? PatternEnd() : SkipTextOrComment(script_, at_); after != at_) {
            at_ = after;
            if (isPattern || unit != u'/') Passed({}, u'"');
            return;
        }
        if (IsNameUnit(unit)) {
            const std::u16string_view word = WordAt(script_, at_);
            at_ += word.size();
            Passed(word, unit);
            return;
        }
        if (brackets.find(unit) != brackets.npos) {
            if (open_.empty()) {
                inHead_ = word_ == u"if" || word_ == u"for" || (word_ == u"while" && !IsDo());
                openedAt_ = at_;
            }
            open_ += unit;
        }
        at_++;
        Close(unit);
        Passed({}, unit);
        needsBody_ = inHead_ && open_.empty() && unit == u')';
    }

    /// Whether the semicolon or line break at this place leaves the statement unfinished.
    bool GoesOn() const {
        const size_t next = FindStatement(script_, at_);
        if (next == script_.size()) return false;
        const std::u16string_view word = WordAt(script_, next);
        if (word == u"else") return true;
        if (script_[at_] == u';') return false;
        if (needsBody_ || script_[next] == u'{') return true;
        if (last_ == u'}' && (word == u"catch" || word == u"finally" || (word == u"while" && IsDo())))
            return true;
        // Lists and sums over several lines. ++ and -- belong to one line.
        const char16_t first = script_[next];
        const bool firstIsSign =
            (first == u'+' || first == u'-') && !script_.substr(next + 1).starts_with(first);
        const bool lastIsSign = (last_ == u'+' || last_ == u'-') && beforeLast_ != last_;
        return firstIsSign || lastIsSign || Joints.find(first) != Joints.npos ||
               Joints.find(last_) != Joints.npos;
    }

private:
    bool IsDo() const { return WordAt(script_, from_) == u"do"; }

    // A block ends with its brace, whatever was left open in it.
    void Close(char16_t unit) {
        const char16_t opening = unit == u')' ? u'(' : unit == u']' ? u'[' : unit == u'}' ? u'{' : u'\0';
        if (const size_t last = open_.rfind(opening); last != open_.npos) open_.resize(last);
    }

    // A slash divides only what has a value.
    bool BeginsPattern() const {
        if (script_[at_] != u'/' || script_.substr(at_, 2) == u"//" || script_.substr(at_, 2) == u"/*")
            return false;
        return needsBody_ || word_ == u"return" ||
               !(IsNameUnit(last_) || last_ == u'"' || last_ == u')' || last_ == u']');
    }
    size_t PatternEnd() const {
        bool inSet = false;
        for (size_t i = at_ + 1; i < script_.size() && script_[i] != u'\n'; i++) {
            if (script_[i] == u'/' && !inSet) return i + 1;
            if (script_[i] == u'\\')
                i++;
            else if (script_[i] == u'[' || script_[i] == u']')
                inSet = script_[i] == u'[';
        }
        return at_;
    }
    void Passed(std::u16string_view word, char16_t unit) {
        word_ = word;
        beforeLast_ = std::exchange(last_, unit);
        needsBody_ = word == u"else" || word == u"do";
    }

    const std::u16string_view script_;
    size_t at_;
    const size_t from_;
    std::u16string open_;
    size_t openedAt_ = 0;
    bool inHead_ = false;    ///< in the brackets after if, for or while
    bool needsBody_ = false; ///< after such a head
    std::u16string_view word_;
    char16_t last_ = 0, beforeLast_ = 0;
};

// The first of `ends` that stands outside of quotes, comments and brackets; npos when a bracket is never
// closed. `unclosed` tells where that stands.
size_t FindOutside(std::u16string_view script, size_t from, std::u16string_view ends,
                   std::u16string_view brackets, size_t* unclosed = nullptr) {
    StatementWalk walk(script, from);
    while (walk.At() < script.size()) {
        const char16_t unit = script[walk.At()];
        const bool couldEnd = !walk.IsInBrackets() && ends.find(unit) != ends.npos;
        if (couldEnd && !((unit == u'\n' || unit == u';') && !brackets.empty() && walk.GoesOn()))
            return walk.At();
        walk.Step(brackets);
    }
    if (walk.IsInBrackets() && unclosed) *unclosed = walk.OpenedAt();
    return walk.IsInBrackets() ? script.npos : script.size();
}

size_t FindEnd(std::u16string_view script, size_t from, std::u16string_view ends) {
    const size_t end = FindOutside(script, from, ends, AllBrackets);
    // A forgotten bracket spoils its own line, not the rest of the script.
    return end != script.npos ? end : FindOutside(script, from, ends, NoBrackets);
}

} // namespace

size_t FindStatement(std::u16string_view script, size_t from) {
    while ((from = std::min(script.find_first_not_of(BetweenStatements, from), script.size())) <
           script.size()) {
        const size_t after = script[from] == u'/' ? SkipTextOrComment(script, from) : from;
        if (after == from) break;
        from = after;
    }
    return from;
}
size_t FindStatementEnd(std::u16string_view script, size_t from, size_t* unclosedBlock) {
    size_t unclosed = script.npos;
    size_t end = FindOutside(script, from, u";\n", AllBrackets, &unclosed);
    if (end == script.npos && script[unclosed] != u'{')
        end = FindOutside(script, from, u";\n", Braces, &unclosed);
    if (end == script.npos && unclosedBlock) *unclosedBlock = unclosed;
    return std::min(end, script.size());
}
size_t FindSemicolon(std::u16string_view script, size_t from) {
    return FindEnd(script, from, u";");
}
size_t FindBracketEnd(std::u16string_view script, size_t from) {
    StatementWalk walk(script, from);
    do walk.Step(AllBrackets);
    while (walk.At() < script.size() && walk.IsInBrackets());
    return walk.At();
}
size_t FindBodyEnd(std::u16string_view script, size_t from) {
    if (from >= script.size()) return script.size();
    if (script[from] == u'{') return FindBracketEnd(script, from);
    // An else belongs to the nearest if.
    if (WordAt(script, from) == u"if") return FindStatementEnd(script, from);
    StatementWalk walk(script, from);
    while (walk.At() < script.size() &&
           (walk.IsInBrackets() || (script[walk.At()] != u';' && script[walk.At()] != u'\n')))
        walk.Step(AllBrackets);
    return walk.At();
}
size_t FindArgumentEnd(std::u16string_view script, size_t from) {
    return FindEnd(script, from, u",)");
}
size_t FindHeaderEnd(std::u16string_view script, size_t from) {
    return FindOutside(script, from, u";\n", NoBrackets);
}
std::set<std::u16string_view> FindFunctionNames(std::u16string_view script) {
    constexpr std::u16string_view function = u"function";
    std::set<std::u16string_view> names;
    if (script.find(function) == script.npos) return names;
    std::u16string_view before; // as in: name = function () {}
    for (StatementWalk walk(script, 0); walk.At() < script.size();) {
        const std::u16string_view word = walk.IsInBrackets() ? u"" : WordAt(script, walk.At());
        walk.Step(AllBrackets);
        if (word == function) {
            const size_t next = std::min(script.find_first_not_of(Blanks, walk.At()), script.size());
            const std::u16string_view name = WordAt(script, next);
            names.insert(name.empty() ? before : name);
        }
        if (!word.empty()) before = word;
    }
    return names;
}
std::vector<QuotedText> FindQuotedTexts(std::u16string_view script) {
    std::vector<QuotedText> texts;
    for (StatementWalk walk(script, 0); walk.At() < script.size();) {
        const size_t begin = walk.At();
        walk.Step(NoBrackets);
        if (script[begin] == u'"' || script[begin] == u'\'') texts.push_back({begin, walk.At()});
    }
    return texts;
}

} // namespace ambrel
