#pragma once

#include <array>
#include <string>
#include <string_view>
#include <vector>

namespace ambrel {

/// Splits a text with markup into characters and formatting codes, e.g. "|B" for bold.
class MarkupLexer {
public:
    enum class Token { End, Character, Code, Unknown };

    explicit MarkupLexer(std::u16string_view text) : text_(text) {}

    /// Reads the next character or formatting code. If the text ends in the middle of a code, the incomplete
    /// code is ignored, and DidTextEndEarly returns true.
    Token Next();
    bool DidTextEndEarly() const { return cutShort_; }

    char32_t character = 0; ///< The character that was read, or the letter of an unknown code.
    char letter = 0;
    /// Arguments of the formatting code: numbers, or a single character.
    std::array<int, 5> values{};
    int count = 0;
    std::u16string_view name; ///< Name of the font or texture in the formatting code.
    std::vector<int> stops;

private:
    Token EndTextEarly() {
        position_ = text_.size();
        cutShort_ = true;
        return Token::End;
    }
    bool ReadCommandArguments(const char* pattern);
    bool ReadHex(int digits, int& value);
    bool ReadSignedPair(int& value);
    /// Reads the text up to the character `end` into `part` and continues after this character.
    bool ReadTextUntil(char16_t end, std::u16string_view& part);
    bool ReadFont();
    bool ReadTexture(bool withFlags);
    bool ReadTabStops();
    bool At(char16_t unit) const { return position_ < text_.size() && text_[position_] == unit; }

    std::u16string_view text_;
    size_t position_ = 0;
    bool cutShort_ = false;
};

} // namespace ambrel
