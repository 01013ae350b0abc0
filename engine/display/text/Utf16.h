#pragma once

#include <string>
#include <string_view>

namespace ambrel {

/// Returns the character at `index` and moves `index` to the next one. Combines the two halves of a surrogate
/// pair.
inline char32_t NextCharacter(std::u16string_view text, size_t& index) {
    const char16_t unit = text[index++];
    if ((unit & 0xFC00) != 0xD800 || index >= text.size() || (text[index] & 0xFC00) != 0xDC00) return unit;
    return 0x10000 + ((unit & 0x3FF) << 10) + (text[index++] & 0x3FF);
}

inline void AppendUtf16(std::u16string& text, char32_t character) {
    if (character >= 0x10000) {
        text += static_cast<char16_t>(0xD800 + ((character - 0x10000) >> 10));
        text += static_cast<char16_t>(0xDC00 + (character & 0x3FF));
    } else {
        text += static_cast<char16_t>(character);
    }
}

constexpr char32_t SoftHyphen = 0xAD, LineSeparator = 0x2028, ParagraphSeparator = 0x2029;

/// True for invisible characters that control how letters join, the writing direction or line breaks. Also
/// true for the skin tones that follow an emoji, because emoji are drawn in the colour of the text.
inline bool IsInvisibleCharacter(char32_t character) {
    if (character < SoftHyphen) return false;
    const auto isIn = [character](char32_t first, char32_t last) {
        return character >= first && character <= last;
    };
    return character == SoftHyphen || character == 0x061C || isIn(0x200B, 0x200F) || isIn(0x2028, 0x202E) ||
           isIn(0x2060, 0x206F) || isIn(0xFE00, 0xFE0F) || character == 0xFEFF || isIn(0x1F3FB, 0x1F3FF) ||
           isIn(0xE0000, 0xE01EF);
}

} // namespace ambrel
