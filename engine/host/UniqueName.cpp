#include "engine/host/UniqueName.h"

#include "engine/host/Format.h"
#include "platform/Unicode.h"

#include <algorithm>

namespace ambrel {

using platform::IsLetter;

namespace {

bool IsDigit(char16_t unit) {
    return unit >= u'0' && unit <= u'9';
}

size_t DigitsAtEnd(std::u16string_view name) {
    return std::find_if_not(name.rbegin(), name.rend(), IsDigit) - name.rbegin();
}

} // namespace

bool EndsWithDate(std::u16string_view name) {
    return DigitsAtEnd(name) >= 4;
}

void MakeUniqueName(WString& name) {
    size_t start = name.Length() - DigitsAtEnd(name.View());
    if (EndsWithDate(name.View())) {
        name += "_01";
        return;
    }
    if (start == 0 && !name.IsEmpty()) start = 1; // keep at least one character of the name
    const int number = name.Substring(start).ToInt();
    name.Erase(start);
    name += Format("%02d", number + 1);
}

WString NameWithoutNumber(const WString& name) {
    constexpr size_t Digits = 2;
    std::u16string_view before = name.View();
    if (DigitsAtEnd(before) != Digits || before.size() == Digits) return name;
    before.remove_suffix(Digits);
    if (before.ends_with(u'_') && EndsWithDate(before.substr(0, before.size() - 1))) before.remove_suffix(1);
    return WString(before);
}

WString MakeNameForScripts(WString text) {
    text.ReplaceAll(u"\"", u"'");
    return text;
}

bool IsValidVariableName(const WString& name) {
    return IsLetter(name[0]) && std::ranges::all_of(name.View(), [](char16_t unit) {
               return IsLetter(unit) || IsDigit(unit) || unit == u'_';
           });
}

WString MakeValidVariableName(const WString& text) {
    if (text.IsEmpty()) return "???";
    WString name = text;
    for (size_t i = 0; i < name.Length(); ++i)
        if (!IsLetter(name[i]) && !IsDigit(name[i])) name.SetAt(i, u'_');
    if (!IsLetter(name[0])) name.SetAt(0, u'V');
    return name;
}

} // namespace ambrel
