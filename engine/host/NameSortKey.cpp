#include "engine/host/NameSortKey.h"

namespace ambrel {

WString NameSortKey(const WString& name) {
    const auto isDigit = [](char16_t unit) { return unit >= u'0' && unit <= u'9'; };
    WString order;
    for (size_t i = 0; i < name.Length();) {
        if (!isDigit(name[i])) {
            order += WString(name[i++]).Lowered();
            continue;
        }
        while (name[i] == u'0' && isDigit(name[i + 1])) ++i;
        size_t end = i;
        while (isDigit(name[end])) ++end;
        // Write each number as "0", its number of digits, and the digits. Numbers with fewer digits then come
        // first, e.g. "Picture 9" before "Picture 10".
        order += u'0';
        order += static_cast<char16_t>(end - i);
        order += name.Substring(i, end - i);
        i = end;
    }
    order += u'\0';
    return order + name;
}

} // namespace ambrel
