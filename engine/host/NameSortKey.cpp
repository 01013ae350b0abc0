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
        // For each number in the name, add "0", then how many digits it has, then the digits. So "Picture 10"
        // comes after "Picture 9".
        order += u'0';
        order += static_cast<char16_t>(end - i);
        order += name.Substring(i, end - i);
        i = end;
    }
    order += u'\0';
    return order + name;
}

} // namespace ambrel
