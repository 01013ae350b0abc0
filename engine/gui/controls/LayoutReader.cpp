#include "engine/gui/controls/LayoutReader.h"

namespace ambrel {

namespace {

/// True for characters that separate words: white space and control characters.
bool IsGap(char16_t character) {
    return character <= u' ' || (character >= 0x7F && character <= 0xA0);
}

} // namespace

WString LayoutReader::ReadWord() {
    WString word;
    while (!IsAtEnd() && IsGap(text_[at_])) ++at_;
    while (!IsAtEnd() && !IsGap(text_[at_])) word += text_[at_++];
    return word;
}

WString LayoutReader::ReadText() {
    constexpr char16_t quote = u'\'';
    while (!IsAtEnd() && IsGap(text_[at_])) ++at_;
    WString text;
    if (!IsAtEnd() && text_[at_] == quote) {
        for (++at_; !IsAtEnd() && text_[at_] != quote; ++at_) {
            const char16_t character = text_[at_];
            if (!IsGap(character) || character == u' ' || character == u'\t' || character == u'\n')
                text += character;
        }
        if (!IsAtEnd()) ++at_;
        return text;
    }
    for (; !IsAtEnd() && !IsGap(text_[at_]); ++at_) {
        if (text_[at_] != quote) text += text_[at_];
    }
    return text;
}

bool LayoutReader::ReadNumber(int& number) {
    const WString word = ReadWord();
    const bool negative = word.Length() > 1 && word[0] == u'-';
    int64_t value = 0;
    for (size_t i = negative; i < word.Length(); ++i) {
        if (word[i] < u'0' || word[i] > u'9' || value > 1000000) {
            at_ = text_.Length();
            return false;
        }
        value = value * 10 + (word[i] - u'0');
    }
    if (word.IsEmpty()) return false;
    number = static_cast<int>(negative ? -value : value);
    return true;
}

} // namespace ambrel
