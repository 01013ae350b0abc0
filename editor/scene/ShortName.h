#pragma once

#include "engine/host/WString.h"

#include <algorithm>

namespace ambrel {

/// Shows a name, or as much of it as there is room for, with dots at its end. `show` answers whether the text
/// that it shows fits.
template <class Show>
void ShowShortened(const WString& name, const Show& show) {
    if (show(name)) return;
    constexpr size_t narrowest = 60; // letters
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
