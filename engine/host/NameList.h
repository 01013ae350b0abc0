#pragma once

#include "engine/host/Files.h"

#include <vector>

namespace ambrel {

/// For names that are shown whole.
inline WString AsItIs(const WString& name) {
    return name;
}

/// For messages: the first names of a list below a heading, each as `shown` puts it. Nothing when there are
/// no names.
WString ListNames(const WString& heading, const std::vector<WString>& names,
                  WString (*shown)(const WString& name) = ShownFileName);

} // namespace ambrel
