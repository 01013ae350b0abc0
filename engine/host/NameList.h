#pragma once

#include "engine/host/Files.h"

#include <vector>

namespace ambrel {

/// Returns the name unchanged. Used as a parameter of ListNames.
inline WString UnchangedName(const WString& name) {
    return name;
}

/// Returns a heading followed by the first names of the list, for messages. Each name is converted with
/// `shown`. Empty if there are no names.
WString ListNames(const WString& heading, const std::vector<WString>& names,
                  WString (*shown)(const WString& name) = PathOrNameForDisplay);

} // namespace ambrel
