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

} // namespace

void MakeUniqueName(WString& name) {
    size_t start = name.Length();
    while (start > 0 && IsDigit(name[start - 1])) --start;
    // A year or the time of a photograph counts nothing: the next number may be another photograph's.
    constexpr size_t fewestOfDates = 4;
    if (name.Length() - start >= fewestOfDates) {
        name += "_01";
        return;
    }
    if (start == 0 && !name.IsEmpty()) start = 1; // something of the name stays
    const int number = name.Substring(start).ToInt();
    name.Erase(start);
    name += Format("%02d", number + 1);
}

WString MakeActorName(WString text) {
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
