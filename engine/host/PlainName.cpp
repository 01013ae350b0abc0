#include "engine/host/PlainName.h"

namespace ambrel {

WString PlainFileName(const WString& name) {
    if (name.IsEmpty()) return name;
    std::u16string plain(name.View());
    for (char16_t& unit : plain) {
        const bool isLetter = (unit | 0x20) >= 'a' && (unit | 0x20) <= 'z';
        if (!isLetter && !(unit >= '0' && unit <= '9') && unit != '-' && unit != '.') unit = '_';
    }
    // Hidden here, cut there.
    if (plain.front() == '.') plain.front() = '_';
    if (plain.back() == '.') plain.back() = '_';
    return plain;
}

} // namespace ambrel
