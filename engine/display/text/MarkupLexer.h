#pragma once

#include <array>
#include <string>
#include <string_view>
#include <vector>

namespace ambrel {

/// Takes a marked-up text apart into characters and codes. It alone knows how long each code is.
class MarkupLexer {
public:
    enum class Token { End, Character, Code, Unknown };

    explicit MarkupLexer(std::u16string_view text) : text_(text) {}

    /// A code that the text's end cuts short is the end.
    Token Next();
    bool WasCutShort() const { return cutShort_; }

    char32_t character = 0; ///< Of a character, and what followed the bar of an unknown code.
    char letter = 0;
    /// The code's numbers, or the one letter that is its argument. How many there are depends on the code.
    std::array<int, 5> values{};
    int count = 0;
    std::u16string_view name; ///< Of a font or texture.
    std::vector<int> stops;

private:
    Token CutShort() {
        position_ = text_.size();
        cutShort_ = true;
        return Token::End;
    }
    bool ReadArguments(const char* pattern);
    bool ReadHex(int digits, int& value);
    bool ReadSignedPair(int& value);
    /// Up to the end mark, which is skipped.
    bool ReadUntil(char16_t end, std::u16string_view& part);
    bool ReadFont();
    bool ReadTexture(bool withFlags);
    bool ReadStops();
    bool At(char16_t unit) const { return position_ < text_.size() && text_[position_] == unit; }

    std::u16string_view text_;
    size_t position_ = 0;
    bool cutShort_ = false;
};

} // namespace ambrel
