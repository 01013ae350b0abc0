#include "engine/display/text/WordBreaks.h"

#include <algorithm>
#include <string_view>

namespace ambrel {

namespace {

constexpr std::u32string_view Joiners = U"\u00A0\u2011\u200D\u202F\u2060";
constexpr std::u32string_view Hyphens = U"-‐–—";
constexpr std::u32string_view Openers = U"([{‘“«‹（［｛〈《「『【〔〖〘〚〝｟｢";
/// Characters that must not be at the start of a line, including small Japanese letters that change the sound
/// of the previous letter.
constexpr std::u32string_view Followers =
    U")]}’”»›.,:;!?%…‥）］｝〉》」』】〕〗〙〛〞〟｠｣、。，．：；！？％・｡､･ー々〻ゝゞヽヾ゛゜ﾞﾟｰ〜"
    U"ぁぃぅぇぉっゃゅょゎゕゖァィゥェォッャュョヮヵヶ"
    U"ㇰㇱㇲㇳㇴㇵㇶㇷㇸㇹㇺㇻㇼㇽㇾㇿｧｨｩｪｫｬｭｮｯ";

bool IsOneOf(char32_t character, std::u32string_view set) {
    return set.find(character) != set.npos;
}

/// True for Chinese and Japanese characters, which have no spaces between words.
bool IsIdeograph(char32_t character) {
    constexpr struct {
        char32_t first, last;
    } ranges[] = {
        {0x2E80, 0x2FFF}, {0x3001, 0x312F}, {0x31A0, 0x31FF}, {0x3400, 0x4DBF},
        {0x4E00, 0x9FFF}, {0xF900, 0xFAFF}, {0xFF01, 0xFF9F}, {0x20000, 0x3FFFF},
    };
    return character >= ranges[0].first && std::ranges::any_of(ranges, [character](const auto& range) {
               return character >= range.first && character <= range.last;
           });
}

/// True for characters that modify the previous character, e.g. accents.
bool IsMark(char32_t character) {
    return (character >= 0x300 && character <= 0x36F) || (character >= 0x302A && character <= 0x302F) ||
           character == 0x3099 || character == 0x309A || (character >= 0xFE00 && character <= 0xFE0F) ||
           (character >= 0xE0100 && character <= 0xE01EF);
}

bool IsDigit(char32_t character) {
    return character >= U'0' && character <= U'9';
}

} // namespace

bool IsLineBreakBlank(char32_t character) {
    return character == U' ' || character == U'\t' || character == 0x3000;
}

bool CanBreakBefore(const TextLine& line, int column) {
    const auto characterAt = [&line](int at) { return at < 0 ? U' ' : line.glyphs[at].character; };
    const char32_t before = characterAt(column - 1), after = characterAt(column);
    const bool isHyphen = IsOneOf(before, Hyphens);
    if (!isHyphen && !IsIdeograph(before) && !IsIdeograph(after)) return false;
    if (IsLineBreakBlank(before) || IsLineBreakBlank(after) || IsMark(after)) return false;
    if (IsOneOf(before, Joiners) || IsOneOf(before, Openers)) return false;
    if (IsOneOf(after, Joiners) || IsOneOf(after, Hyphens) || IsOneOf(after, Followers)) return false;
    if (!isHyphen) return true;
    // A line can be broken after a hyphen between two words, but not after that in "-5", "-ish" or "1990-95".
    const char32_t first = characterAt(column - 2);
    return !IsLineBreakBlank(first) && !IsOneOf(first, Openers) && !IsDigit(after);
}

} // namespace ambrel
