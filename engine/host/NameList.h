#pragma once

#include "engine/host/files/Files.h"

#include <vector>

namespace ambrel {

/// Returns the name unchanged. Pass this function to ListNames if the names are not file names.
inline WString UnchangedName(const WString& name) {
    return name;
}

/// Returns a text for a message: the heading, the first ten names, and how many more there are. Each name is
/// converted by the function `shown`. Returns an empty text if there are no names.
WString ListNames(const WString& heading, const std::vector<WString>& names,
                  WString (*shown)(const WString& name) = PathOrNameForDisplay);

} // namespace ambrel
