#include "engine/host/NameList.h"

#include "engine/host/Format.h"

namespace ambrel {

WString ListNames(const WString& heading, const std::vector<WString>& names,
                  WString (*shown)(const WString& name)) {
    constexpr size_t Most = 10;
    if (names.empty()) return {};
    WString text = heading;
    for (size_t index = 0; index < names.size() && index < Most; ++index) text << "\n" << shown(names[index]);
    if (names.size() > Most) text << Format("\nand %d more", names.size() - Most);
    return text;
}

} // namespace ambrel
