#include "platform/ScriptLoops.h"

#include <algorithm>
#include <array>
#include <vector>

namespace ambrel::platform {

namespace {

bool IsDigit(char16_t unit) {
    return unit >= u'0' && unit <= u'9';
}
bool IsNameUnit(char16_t unit) {
    return IsDigit(unit) || (unit >= u'a' && unit <= u'z') || (unit >= u'A' && unit <= u'Z') ||
           unit == u'_' || unit == u'$' || unit >= 0x80;
}

/// Takes a script apart. Patterns such as /a"b/ count as texts.
class Tokens {
public:
    enum Kind { End, Word, Number, Text, Sign };

    explicit Tokens(std::u16string_view source) : source_(source) {}

    bool Next() {
        SkipBlanksAndComments();
        const size_t from = at_;
        kind_ = from < source_.size() ? Take() : End;
        text_ = source_.substr(from, at_ - from);
        return kind_ != End;
    }
    Kind GetKind() const { return kind_; }
    std::u16string_view GetText() const { return text_; }
    bool Is(std::u16string_view text) const { return kind_ != Text && text_ == text; }
    /// Behind the token.
    size_t At() const { return at_; }

private:
    void SkipBlanksAndComments() {
        for (; at_ < source_.size(); ++at_) {
            const std::u16string_view start = source_.substr(at_, 2);
            if (start == u"//")
                at_ = source_.find(u'\n', at_);
            else if (start == u"/*")
                at_ = std::min(source_.find(u"*/", at_ + 2), source_.size()) + 1;
            else if (start[0] > u' ')
                return;
            if (at_ >= source_.size()) break;
        }
        at_ = source_.size();
    }

    Kind Take() {
        const char16_t first = source_[at_];
        const bool isNumber =
            IsDigit(first) || (first == u'.' && at_ + 1 < source_.size() && IsDigit(source_[at_ + 1]));
        if (isNumber || IsNameUnit(first)) {
            while (at_ < source_.size() && (IsNameUnit(source_[at_]) || (isNumber && source_[at_] == u'.')))
                ++at_;
            return isNumber ? Number : Word;
        }
        const bool isText = first == u'"' || first == u'\'' || (first == u'/' && !HasValue());
        ++at_;
        if (!isText) return Sign;
        bool inSet = false; // of a pattern, where a slash means itself
        for (; at_ < source_.size() && source_[at_] != u'\n'; ++at_) {
            const char16_t unit = source_[at_];
            if (unit == first && !inSet) {
                ++at_;
                break;
            }
            if (first == u'/' && (unit == u'[' || unit == u']')) inSet = unit == u'[';
            if (unit == u'\\' && at_ + 1 < source_.size()) ++at_;
        }
        return Text;
    }

    /// The last token; a slash behind it divides.
    bool HasValue() const {
        constexpr std::array<std::u16string_view, 8> without = {u"return", u"typeof", u"case", u"in",
                                                                u"delete", u"void",   u"else", u"do"};
        if (kind_ == Word) return std::ranges::find(without, text_) == without.end();
        return kind_ == Number || kind_ == Text || Is(u")") || Is(u"]") || Is(u"}");
    }

    const std::u16string_view source_;
    size_t at_ = 0;
    Kind kind_ = End;
    std::u16string_view text_;
};

} // namespace

std::u16string CheckTurns(std::u16string_view source, std::u16string_view check) {
    std::u16string checked;
    size_t copied = 0;
    const std::u16string call = std::u16string(check) + u"()";
    const auto insert = [&](size_t at, std::u16string_view text) {
        checked += source.substr(copied, at - copied);
        checked += text;
        copied = at;
    };

    constexpr int noLoop = -1;
    /// The brackets around the token.
    struct Bracket {
        int semicolons = noLoop;     ///< so far, in the head of a "for"
        bool beginsFunction = false; ///< its end, with a brace behind it
    };
    constexpr std::array<std::u16string_view, 6> others = {u"if",     u"for",  u"while",
                                                           u"switch", u"with", u"catch"};
    std::vector<Bracket> open;
    std::u16string_view before;
    bool isMember = false; // named "while" or "for" as in x.for(1)
    bool endsHead = false;
    bool beginsFunction = false, beginsBody = false;
    for (Tokens tokens(source); tokens.Next();) {
        const size_t start = tokens.At() - tokens.GetText().size();
        if (endsHead) {
            // The third part of the head, which may be empty.
            insert(start, tokens.Is(u")") ? call : call + u",");
            endsHead = false;
        }
        if (beginsBody) {
            // "use strict" counts only as the first thing in a function.
            const bool isStrict = tokens.GetText().substr(1).starts_with(u"use strict");
            isStrict ? insert(tokens.At(), u";" + call + u";") : insert(start, call + u";");
            beginsBody = false;
        }
        beginsBody = beginsFunction && tokens.Is(u"{");
        beginsFunction = false;
        if (tokens.Is(u"(")) {
            const bool isLoop = !isMember && (before == u"while" || before == u"for");
            if (isLoop && before == u"while") insert(tokens.At(), call + u",");
            open.push_back({isLoop && before == u"for" ? 0 : noLoop,
                            isMember || std::ranges::find(others, before) == others.end()});
        } else if (tokens.Is(u"[") || tokens.Is(u"{")) {
            open.push_back({});
        } else if ((tokens.Is(u")") || tokens.Is(u"]") || tokens.Is(u"}")) && !open.empty()) {
            beginsFunction = open.back().beginsFunction;
            open.pop_back();
        } else if (tokens.Is(u";") && !open.empty() && open.back().semicolons != noLoop) {
            endsHead = ++open.back().semicolons == 2;
        }
        isMember = before == u"." && tokens.GetKind() == Tokens::Word;
        before = tokens.GetKind() == Tokens::Text ? std::u16string_view() : tokens.GetText();
    }
    checked += source.substr(copied);
    return checked;
}

bool HasFractionLiteral(std::u16string_view source) {
    for (Tokens tokens(source); tokens.Next();) {
        const std::u16string_view text = tokens.GetText();
        const bool isHex = text.size() > 1 && (text[1] | 0x20) == u'x';
        if (tokens.GetKind() == Tokens::Number && !isHex && text.find_first_of(u".eE") != text.npos)
            return true;
    }
    return false;
}

} // namespace ambrel::platform
