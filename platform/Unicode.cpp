#include "platform/Unicode.h"

#include <algorithm>
#include <clocale>
#include <cwctype>
#include <iterator>

namespace ambrel::platform {

namespace {

/// Reads one character. Returns its length in bytes, or 0 if it is not valid UTF-8.
int Decode(std::string_view text, char32_t& code) {
    const unsigned char lead = text[0];
    int length = 0;
    if (lead < 0x80)
        length = 1;
    else if (lead >= 0xC2 && lead < 0xE0)
        length = 2;
    else if (lead >= 0xE0 && lead < 0xF0)
        length = 3;
    else if (lead >= 0xF0 && lead < 0xF5)
        length = 4;
    if (length == 0 || text.size() < static_cast<size_t>(length)) return 0;
    code = length == 1 ? lead : lead & (0x7F >> length);
    for (int i = 1; i < length; ++i) {
        const unsigned char next = text[i];
        if ((next & 0xC0) != 0x80) return 0;
        code = code << 6 | (next & 0x3F);
    }
    if ((length == 3 && code < 0x800) || (length == 4 && (code < 0x10000 || code > 0x10FFFF))) return 0;
    return length;
}

} // namespace

std::u16string ToUtf16(std::string_view text) {
    std::u16string units;
    units.reserve(text.size());
    while (!text.empty()) {
        char32_t code = 0;
        const int length = Decode(text, code);
        if (length == 0) {
            units.push_back(0xFFFD);
        } else if (code >= 0x10000) {
            units.push_back(static_cast<char16_t>(0xD7C0 + (code >> 10)));
            units.push_back(static_cast<char16_t>(0xDC00 + (code & 0x3FF)));
        } else {
            units.push_back(static_cast<char16_t>(code));
        }
        text.remove_prefix(length == 0 ? 1 : length);
    }
    return units;
}

std::string ToUtf8(std::u16string_view units) {
    std::string text;
    text.reserve(units.size());
    for (size_t i = 0; i < units.size(); ++i) {
        char32_t code = units[i];
        const bool pair = code >= 0xD800 && code < 0xDC00 && i + 1 < units.size() && units[i + 1] >= 0xDC00 &&
                          units[i + 1] < 0xE000;
        if (pair) code = ((code - 0xD7C0) << 10) + (units[++i] - 0xDC00);
        if (code < 0x80) {
            text.push_back(static_cast<char>(code));
            continue;
        }
        const int following = code < 0x800 ? 1 : code < 0x10000 ? 2 : 3;
        text.push_back(static_cast<char>((0xFF00 >> (following + 1) & 0xFF) | code >> 6 * following));
        for (int k = following - 1; k >= 0; --k)
            text.push_back(static_cast<char>(0x80 | (code >> 6 * k & 0x3F)));
    }
    return text;
}

bool IsUtf8(std::string_view text) {
    while (!text.empty()) {
        char32_t code = 0;
        const int length = Decode(text, code);
        if (length == 0) return false;
        text.remove_prefix(length);
    }
    return true;
}

namespace {

locale_t AnyLanguage() {
    static const locale_t unicode = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    return unicode;
}

} // namespace

bool IsLetter(char16_t unit) {
    if (unit < 0x80) return (unit >= u'a' && unit <= u'z') || (unit >= u'A' && unit <= u'Z');
    return AnyLanguage() && iswalpha_l(unit, AnyLanguage());
}

char16_t FoldCase(char16_t unit) {
    if (unit < 0x80) return unit >= u'A' && unit <= u'Z' ? unit + (u'a' - u'A') : unit;
    return AnyLanguage() ? static_cast<char16_t>(towlower_l(unit, AnyLanguage())) : unit;
}

char16_t CombineWithAccent(char16_t letter, char16_t mark) {
    struct Mark {
        char16_t mark;
        /// Pairs of letters: first the plain letter, then the letter with this accent.
        std::u16string_view letters;
    };
    static constexpr Mark Marks[] = {
        {0x0300, u"aàeèiìoòuùüǜnǹеѐиѝēḕōṑwẁâầăằêềôồơờưừyỳ"},
        {0x0301, u"aáeéiíoóuúyýcćlĺnńrŕsśzźüǘgǵåǻæǽøǿϊΐαάεέηήιίϋΰοόυύωώгѓкќçḉēḗïḯkḱmḿõṍōṓpṕũṹwẃâấăắêếôốơớưứ"},
        {0x0302, u"aâeêiîoôuûcĉgĝhĥjĵsŝwŵyŷzẑạậẹệọộ"},
        {0x0303, u"aãnñoõiĩuũvṽâẫăẵeẽêễôỗơỡưữyỹ"},
        {0x0304, u"aāeēiīoōuūüǖäǟȧǡæǣǫǭöȫõȭȯȱyȳgḡḷḹṛṝ"},
        {0x0306, u"aăeĕgğiĭoŏuŭийуўȩḝạặ"},
        {0x0307, u"cċeėgġzżaȧoȯbḃdḋfḟhḣmṁnṅpṗrṙsṡśṥšṧṣṩtṫwẇxẋyẏſẛ"},
        {0x0308, u"aäeëiïoöuüyÿιϊυϋеёіїhḧõṏūṻwẅxẍtẗ"},
        {0x0309, u"aảâẩăẳeẻêểiỉoỏôổơởuủưửyỷ"},
        {0x030A, u"aåuůwẘyẙ"},
        {0x030B, u"oőuű"},
        {0x030C, u"cčdďeělľnňrřsštťzžaǎiǐoǒuǔüǚgǧkǩʒǯjǰhȟ"},
        {0x031B, u"oơuư"},
        {0x0323, u"bḅdḍhḥkḳlḷmṃnṇrṛsṣtṭvṿwẉzẓaạeẹiịoọơợuụưựyỵ"},
        {0x0326, u"sștț"},
        {0x0327, u"cçgģkķlļnņrŗsştţeȩdḑhḩ"},
        {0x0328, u"aąeęiįuųoǫ"},
        {0x3099,
         u"かがきぎくぐけげこごさざしじすずせぜそぞただちぢつづてでとどはばひびふぶへべほぼうゔゝゞカガキギク"
         u"グケゲコゴサザシジスズセゼソゾタダチヂツヅテデトドハバヒビフブヘベホボウヴワヷヰヸヱヹヲヺヽヾ"},
        {0x309A, u"はぱひぴふぷへぺほぽハパヒピフプヘペホポ"},
    };
    const auto found = std::ranges::find(Marks, mark, &Mark::mark);
    if (found == std::end(Marks)) return 0;
    for (size_t i = 0; i < found->letters.size(); i += 2)
        if (found->letters[i] == letter) return found->letters[i + 1];
    return 0;
}

} // namespace ambrel::platform
