#include "engine/commands/script/ScriptScanner.h"

#include <algorithm>
#include <iterator>
#include <string>
#include <utility>

namespace ambrel {

namespace {

constexpr std::u16string_view Blanks = u" \t\r\n", BetweenStatements = u" \t\r\n;";
/// If a line ends with one of these characters, or the next line begins with one, the statement continues on
/// the next line.
constexpr std::u16string_view Joints = u",=*%&|?:<>.";
/// A statement does not end inside brackets. These are the kinds of brackets that are considered. If a
/// closing bracket is missing, the end of the statement is searched for again with fewer kinds.
constexpr std::u16string_view AllBrackets = u"([{", Braces = u"{", NoBrackets;

bool IsNameUnit(char16_t unit) {
    return (unit >= u'0' && unit <= u'9') || (unit >= u'a' && unit <= u'z') ||
           (unit >= u'A' && unit <= u'Z') || unit == u'_' || unit == u'$' || unit >= 0x80;
}

std::u16string_view WordAt(std::u16string_view script, size_t at) {
    const auto end = std::ranges::find_if_not(script.substr(at), IsNameUnit);
    return {script.begin() + static_cast<std::ptrdiff_t>(at), end};
}

// If a text in quotes or a comment begins at the position `at`, returns the position after it. Otherwise,
// returns `at`.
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

/// True for words that are followed by a condition in brackets and further statements.
bool HasBody(std::u16string_view word) {
    return word == u"if" || word == u"for" || word == u"while";
}

/// Moves through a statement word by word. At each position, it can tell whether the statement may end there.
class StatementWalk {
public:
    StatementWalk(std::u16string_view script, size_t from) : script_(script), at_(from), from_(from) {}

    size_t At() const { return at_; }
    bool IsInBrackets() const { return !open_.empty(); }
    /// Returns the position of the outermost open bracket.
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

    bool IsBeforeElse() const { return WordAt(script_, FindStatement(script_, at_)) == u"else"; }

    /// True if the statement does not end at the line break or semicolon at this position. Does not check
    /// whether an else follows.
    bool GoesOn() const {
        const size_t next = FindStatement(script_, at_);
        if (next == script_.size() || script_[at_] == u';') return false;
        const std::u16string_view word = WordAt(script_, next);
        if (needsBody_ || script_[next] == u'{') return true;
        if (last_ == u'}' && (word == u"catch" || word == u"finally" || (word == u"while" && IsDo())))
            return true;
        // The first character of the next line. If it is e.g. a comma or a plus, the statement continues
        // there. Exception: "++" and "--" belong to the variable after them.
        const char16_t first = script_[next];
        const bool firstIsSign =
            (first == u'+' || first == u'-') && !script_.substr(next + 1).starts_with(first);
        const bool lastIsSign = (last_ == u'+' || last_ == u'-') && beforeLast_ != last_;
        return firstIsSign || lastIsSign || Joints.find(first) != Joints.npos ||
               Joints.find(last_) != Joints.npos;
    }

private:
    bool IsDo() const { return WordAt(script_, from_) == u"do"; }

    // Closes a bracket. Also closes brackets inside it that have no closing bracket.
    void Close(char16_t unit) {
        const char16_t opening = unit == u')' ? u'(' : unit == u']' ? u'[' : unit == u'}' ? u'{' : u'\0';
        if (const size_t last = open_.rfind(opening); last != open_.npos) open_.resize(last);
    }

    // True if a regular expression begins here. A slash after a value means division instead.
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
    bool inHead_ = false;    ///< true inside the brackets after if, for or while
    bool needsBody_ = false; ///< true if the statements after an if, else or loop must begin here
    std::u16string_view word_;
    char16_t last_ = 0, beforeLast_ = 0;
};

/// Finds the names of variables and functions that a script shares with other scripts. Names that are only
/// valid inside a function are left out.
class SharedNamesWalk {
public:
    explicit SharedNamesWalk(std::u16string_view script) : script_(script) {}

    void Visit(size_t from, size_t end) {
        statement_ = script_.substr(from, end - from);
        open_.clear();
        before_ = 0;
        isDeclaring_ = expectsName_ = false;
        size_t behindHead = 0;
        for (StatementWalk walk(script_.substr(0, end), from); walk.At() < end;) {
            const size_t at = walk.At();
            const std::u16string_view word = WordAt(script_, at);
            walk.Step(AllBrackets);
            const bool isComment = script_.substr(at, 2) == u"//" || script_.substr(at, 2) == u"/*";
            if (isComment || at < behindHead) continue;
            if (word == u"function")
                behindHead = BeginFunction(walk.At());
            else if (word.empty())
                VisitMark(script_[at]);
            else
                VisitWord(word, walk.At());
            if (Blanks.find(script_[at]) == Blanks.npos) before_ = script_[at];
        }
        while (functions_.size() > 1) EndFunction();
        TakeValues();
    }

    GlobalNames Names() {
        const Function& outside = functions_.front();
        names_.used = outside.used;
        for (const std::u16string_view name : outside.inner.used)
            if (!outside.given.contains(name)) names_.used.insert(name);
        for (const std::u16string_view name : outside.own) names_.used.erase(name);
        return std::move(names_);
    }

private:
    using NameSet = std::set<std::u16string_view>;
    /// The names in a function. The first element of `functions_` is for the code outside of all functions.
    struct Function {
        /// Number of brackets that were open where the function began.
        size_t depth = 0;
        NameSet own{};   ///< variables and functions that are declared in this function
        NameSet given{}; ///< variables that have got a value so far
        NameSet used{}, defined{};
        struct {
            NameSet used{}, defined{};
        } inner{}; ///< names in functions inside this one
    };
    struct Value {
        std::u16string_view name;
        bool isInHead; ///< true for the counter of a loop, which other scripts do not use
    };

    size_t BeginFunction(size_t at) {
        TakeValues();
        const size_t bracket = std::min(script_.find(u'(', at), script_.size());
        const size_t begin = std::min(script_.find_first_not_of(Blanks, at), bracket);
        if (const std::u16string_view name = WordAt(script_, begin); !name.empty()) {
            functions_.back().own.insert(name);
            if (functions_.size() == 1) Define(name);
        }
        Function& function = functions_.emplace_back();
        function.depth = open_.size();
        if (bracket == script_.size()) return bracket;
        const size_t end = FindBracketEnd(script_, bracket);
        for (size_t i = bracket + 1; i < end; ++i) {
            const std::u16string_view parameter = WordAt(script_, i);
            if (!parameter.empty()) function.own.insert(parameter);
            i += parameter.size();
        }
        return end;
    }

    void EndFunction() {
        TakeValues();
        const Function ended = std::move(functions_.back());
        functions_.pop_back();
        Function& around = functions_.back();
        const auto hand = [&ended](const NameSet& names, NameSet& to) {
            std::ranges::copy_if(names, std::inserter(to, to.end()),
                                 [&](std::u16string_view name) { return !ended.own.contains(name); });
        };
        hand(ended.used, around.inner.used);
        hand(ended.inner.used, around.inner.used);
        hand(ended.defined, around.inner.defined);
        hand(ended.inner.defined, around.inner.defined);
        if (functions_.size() > 1) return;
        for (const std::u16string_view name : around.inner.defined) names_.defined.try_emplace(name);
    }

    void VisitWord(std::u16string_view word, size_t end) {
        const size_t next = std::min(script_.find_first_not_of(Blanks, end), script_.size());
        const std::u16string_view behind = script_.substr(next, 2);
        const bool isKey = behind.starts_with(u':') && (before_ == u'{' || before_ == u',');
        if (word == u"var") {
            isDeclaring_ = expectsName_ = true;
            declaredAt_ = open_.size();
        } else if (std::exchange(expectsName_, false)) {
            if (functions_.size() > 1) functions_.back().own.insert(word);
            values_.push_back({word, open_.ends_with(u'(')});
        } else if (behind.starts_with(u'=') && behind != u"==" && before_ != u'.') {
            values_.push_back({word, open_.ends_with(u'(')});
        } else if (before_ != u'.' && !isKey && !functions_.back().given.contains(word)) {
            functions_.back().used.insert(word);
        }
    }

    void VisitMark(char16_t unit) {
        const bool isNextName = unit == u',' && isDeclaring_ && open_.size() == declaredAt_;
        if (isNextName || unit == u';' || unit == u'\n' || unit == u'{' || unit == u'}') TakeValues();
        if (isNextName) expectsName_ = true;
        if (AllBrackets.find(unit) != AllBrackets.npos) open_ += unit;
        const bool closes = unit == u')' || unit == u']' || unit == u'}';
        if (closes && !open_.empty()) open_.pop_back();
        if (unit == u';' || (unit == u'\n' && before_ != u',') || open_.size() < declaredAt_)
            isDeclaring_ = expectsName_ = false;
        if (unit == u'}' && functions_.size() > 1 && functions_.back().depth == open_.size()) EndFunction();
    }

    /// Notes which variables have got a value in the statement. Must be called at the end of the statement,
    /// because e.g. n = n + 1 first reads the old value.
    void TakeValues() {
        Function& function = functions_.back();
        for (const auto& [name, isInHead] : std::exchange(values_, {})) {
            if (function.used.contains(name)) continue;
            function.given.insert(name);
            if (isInHead) continue;
            function.defined.insert(name);
            if (functions_.size() == 1) Define(name);
        }
    }

    void Define(std::u16string_view name) {
        std::u16string_view& statement = names_.defined[name];
        if (statement.empty()) statement = statement_;
    }

    const std::u16string_view script_;
    std::u16string_view statement_;
    GlobalNames names_;
    std::vector<Function> functions_{1};
    std::vector<Value> values_; ///< variables that get a value in this statement
    std::u16string open_;       ///< opening brackets that are not closed yet
    char16_t before_ = 0;
    bool isDeclaring_ = false, expectsName_ = false; ///< true after the word "var"
    size_t declaredAt_ = 0;
};

// Returns the position of the first of the characters `ends` that is outside of quotes, comments and
// brackets. If a closing bracket is missing, returns npos, and `unclosed` receives the position of the
// opening bracket.
size_t FindOutside(std::u16string_view script, size_t from, std::u16string_view ends,
                   std::u16string_view brackets, size_t* unclosed = nullptr) {
    StatementWalk walk(script, from);
    while (walk.At() < script.size()) {
        const char16_t unit = script[walk.At()];
        const bool couldEnd = !walk.IsInBrackets() && ends.find(unit) != ends.npos;
        const bool mayGoOn = (unit == u'\n' || unit == u';') && !brackets.empty();
        if (couldEnd && !(mayGoOn && (walk.IsBeforeElse() || walk.GoesOn()))) return walk.At();
        walk.Step(brackets);
    }
    if (walk.IsInBrackets() && unclosed) *unclosed = walk.OpenedAt();
    return walk.IsInBrackets() ? script.npos : script.size();
}

size_t FindEnd(std::u16string_view script, size_t from, std::u16string_view ends) {
    const size_t end = FindOutside(script, from, ends, AllBrackets);
    // If a closing bracket is missing, ignore brackets and search again. The error then only affects this
    // line and not the rest of the script.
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
    // An if or a loop ends with its last inner statement. Another statement may follow in the same line.
    if (HasBody(WordAt(script, from))) script = script.substr(0, FindBodyEnd(script, from));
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
    while (walk.At() < script.size()) {
        walk.Step(AllBrackets);
        if (!walk.IsInBrackets()) break;
    }
    return walk.At();
}
size_t FindBodyEnd(std::u16string_view script, size_t from) {
    if (from >= script.size()) return script.size();
    if (script[from] == u'{') return FindBracketEnd(script, from);
    const std::u16string_view word = WordAt(script, from);
    if (HasBody(word)) {
        const size_t head = FindStatement(script, from + word.size());
        const size_t end = FindBodyEnd(script, FindStatement(script, FindBracketEnd(script, head)));
        // If there is an else, it belongs to this if.
        const size_t next = FindStatement(script, end);
        constexpr std::u16string_view otherwise = u"else";
        if (word != u"if" || WordAt(script, next) != otherwise) return end;
        return FindBodyEnd(script, FindStatement(script, next + otherwise.size()));
    }
    StatementWalk walk(script, from);
    const auto ends = [&] {
        const char16_t unit = script[walk.At()];
        return unit == u';' || unit == u'}' || (unit == u'\n' && (walk.IsBeforeElse() || !walk.GoesOn()));
    };
    while (walk.At() < script.size() && (walk.IsInBrackets() || !ends())) walk.Step(AllBrackets);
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
    // The previous word. In "name = function () {}", it is the name of the function.
    std::u16string_view before;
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
GlobalNames FindGlobalNames(std::u16string_view script) {
    SharedNamesWalk walk(script);
    for (size_t at = FindStatement(script, 0), end; at < script.size(); at = FindStatement(script, end)) {
        end = FindStatementEnd(script, at);
        walk.Visit(at, end);
    }
    return walk.Names();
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
