#pragma once

#include "engine/host/WString.h"

#include <algorithm>

namespace ambrel {

/// Shows a name, and shortens it if there is not enough room. `show` is called with different texts. It must
/// display the text and return true if there was enough room.
template <class Show>
void ShowShortenedName(const WString& name, const Show& show) {
    if (show(name)) return;
    // Largest number of characters that are left of a shortened name.
    constexpr size_t narrowest = 60;
    size_t length = 0, most = std::min(name.Length(), narrowest);
    while (length < most) {
        const size_t tried = (length + most + 1) / 2;
        if (show(name.Substring(0, tried) + "..."))
            length = tried;
        else
            most = tried - 1;
    }
    show(name.Substring(0, length) + "...");
}

} // namespace ambrel
