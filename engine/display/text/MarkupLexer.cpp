#include "engine/display/text/MarkupLexer.h"

#include "engine/display/text/Utf16.h"
#include "engine/host/WString.h"

namespace ambrel {

namespace {

struct CodeShape {
    char letter;
    /// Arguments that follow the letter of a formatting code.
    /// h: two hexadecimal digits
    /// s: like h, but may be negative
    /// o: optional colon and two digits
    /// u: any character
    /// F, T, X, G: arguments that are read by a function of their own
    const char* arguments;
};

constexpr CodeShape Codes[] = {
    {'A', ""},     {'a', ""},  {'B', ""},      {'b', ""},  {'L', "h"}, {'I', ""},  {'i', ""},    {'U', "o"},
    {'u', ""},     {'e', "s"}, {'K', "o"},     {'k', ""},  {'g', "s"}, {'p', "s"}, {'C', "hhh"}, {'c', "hhh"},
    {'O', "hhhh"}, {'o', ""},  {'S', "sshhh"}, {'s', ""},  {'F', "F"}, {'T', "T"}, {'X', "X"},   {'Y', "X"},
    {'t', ""},     {'l', "u"}, {'j', "u"},     {'G', "G"}, {'d', ""},
};

int HexDigit(char16_t unit) {
    if (unit >= u'0' && unit <= u'9') return unit - u'0';
    if (unit >= u'A' && unit <= u'F') return unit - u'A' + 10;
    if (unit >= u'a' && unit <= u'f') return unit - u'a' + 10;
    return 0;
}

} // namespace

MarkupLexer::Token MarkupLexer::Next() {
    if (position_ >= text_.size()) return Token::End;
    character = NextCharacter(text_, position_);
    if (character != u'|') return Token::Character;
    if (position_ >= text_.size()) return EndTextEarly();
    character = NextCharacter(text_, position_);
    if (character == u'|') return Token::Character;
    for (const CodeShape& code : Codes) {
        if (character != static_cast<char32_t>(code.letter)) continue;
        letter = code.letter;
        count = 0;
        return ReadCommandArguments(code.arguments) ? Token::Code : EndTextEarly();
    }
    return Token::Unknown;
}

bool MarkupLexer::ReadCommandArguments(const char* pattern) {
    for (; *pattern; pattern++) {
        int value = 0;
        switch (*pattern) {
        case 'F': return ReadFont();
        case 'T': return ReadTexture(false);
        case 'X': return ReadTexture(true);
        case 'G': return ReadTabStops();
        case 'h':
            if (!ReadHex(2, value)) return false;
            break;
        case 's':
            if (!ReadSignedPair(value)) return false;
            break;
        case 'o':
            if (!At(u':')) return true;
            position_++;
            if (!ReadHex(2, value)) return false;
            break;
        case 'u':
            if (position_ >= text_.size()) return false;
            value = text_[position_++];
            break;
        }
        values[count++] = value;
    }
    return true;
}

bool MarkupLexer::ReadHex(int digits, int& value) {
    if (text_.size() - position_ < static_cast<size_t>(digits)) return false;
    for (value = 0; digits > 0; digits--) value = value * 16 + HexDigit(text_[position_++]);
    return true;
}

bool MarkupLexer::ReadSignedPair(int& value) {
    const bool negative = At(u'-');
    if (negative) position_++;
    if (!ReadHex(2, value)) return false;
    if (negative) value = -value;
    return true;
}

bool MarkupLexer::ReadTextUntil(char16_t end, std::u16string_view& part) {
    const size_t found = text_.find(end, position_);
    if (found == std::u16string_view::npos) return false;
    part = text_.substr(position_, found - position_);
    position_ = found + 1;
    return true;
}

/// Reads the arguments of a font code: 'name'size: or X'name'size:weight:charset:. If the first quote is
/// missing, the code and the character after it are ignored.
bool MarkupLexer::ReadFont() {
    const int numbers = At(u'X') ? 3 : 1;
    if (numbers == 3) position_++;
    const bool quoted = At(u'\'');
    if (position_ < text_.size()) position_++;
    name = {};
    if (!quoted) return true;
    if (!ReadTextUntil(u'\'', name)) return false;
    while (count < numbers) {
        std::u16string_view number;
        if (!ReadTextUntil(u':', number)) return false;
        values[count++] = WString(number).ToInt();
    }
    return true;
}

/// Reads the name of a texture (a picture that fills letters) in quotes. It is the name of a file or an
/// actor. If `withFlags` is true, also reads two numbers in the form :x:y. They tell whether the texture is
/// repeated horizontally and vertically.
bool MarkupLexer::ReadTexture(bool withFlags) {
    if (position_ >= text_.size()) return false;
    position_++;
    if (!ReadTextUntil(u'"', name)) return false;
    if (!withFlags) return true;
    if (text_.size() - position_ < 4) return false;
    values[0] = text_[position_ + 1] != u'0';
    values[1] = text_[position_ + 3] != u'0';
    count = 2;
    position_ += 4;
    return true;
}

bool MarkupLexer::ReadTabStops() {
    stops.clear();
    while (!At(u':')) {
        int stop = 0;
        if (!ReadHex(3, stop)) return false;
        stops.push_back(stop);
        if (At(u',')) position_++;
    }
    position_++;
    return true;
}

} // namespace ambrel
