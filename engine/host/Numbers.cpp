#include "engine/host/Numbers.h"

#include "engine/host/Format.h"

namespace ambrel {

namespace {

struct Units {
    int64_t step;
    const char* words[4];
};

constexpr Units units[] = {
    {1000, {" ", " Thousand", " Million", " Billion"}},
    {1024, {" Bytes", " Kilobytes", " Megabytes", " Gigabytes"}},
    {1024, {"  b", " kb", " mb", " gb"}},
    {1000, {" cycles", " Thousand cycles", " Million cycles", " Billion cycles"}},
};

} // namespace

WString FormatQuantity(int64_t value, Quantity kind, int decimals) {
    const auto& [step, words] = units[static_cast<int>(kind) - 1];
    const char16_t sign = value < 0 ? u'-' : u' ';
    // Use a double, because an int64_t cannot contain the absolute value of the smallest integer.
    const double magnitude = std::fabs(static_cast<double>(value));
    if (magnitude < step) return Format("%c%I64d%hs", sign, value < 0 ? -value : value, words[0]);
    if (magnitude < step * step) return Format("%c%.*f%hs", sign, decimals, magnitude / step, words[1]);
    if (magnitude < step * step * step)
        return Format("%c%.*f%hs", sign, decimals, magnitude / (step * step), words[2]);
    return Format("%c%s%hs", sign, FormatNumberWithCommas(magnitude / (step * step * step), decimals),
                  words[3]);
}

WString FormatNumberWithCommas(double value, int decimals) {
    WString text = Format("%.*f", decimals, value);
    const size_t point = std::min(text.FindLast(u'.'), text.Length());
    const size_t first = text[0] == u'-' ? 1 : 0;
    for (size_t at = point; at > first + 3;) text.Insert(at -= 3, u",");
    return text;
}

WString IntToHexString(uint32_t value, int digits) {
    WString text;
    for (int i = digits - 1; i >= 0; --i) text += u"0123456789ABCDEF"[i < 8 ? value >> 4 * i & 15 : 0];
    return text;
}

int32_t HexStringToInt(const WString& text, int count) {
    uint32_t value = 0;
    for (int i = 0; i < count; ++i) {
        const char16_t unit = text[i] & 0xFF;
        uint32_t digit = 0;
        if (unit >= u'0' && unit <= u'9')
            digit = unit - u'0';
        else if (unit >= u'A' && unit <= u'F')
            digit = unit - u'A' + 10;
        else if (unit >= u'a' && unit <= u'f')
            digit = unit - u'a' + 10;
        value = value << 4 | digit;
    }
    return static_cast<int32_t>(value);
}

} // namespace ambrel
