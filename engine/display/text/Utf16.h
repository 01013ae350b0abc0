#pragma once

#include <string>
#include <string_view>

namespace ambrel {

/// The character at `index`, which moves on past it: one unit, or two that form a pair.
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

} // namespace ambrel
