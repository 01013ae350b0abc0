#pragma once

#include "engine/host/Files.h"

#include <vector>

namespace ambrel {

/// For messages: the first names of a list below a heading, each as `shown` puts it. Nothing when there are
/// no names.
WString ListNames(const char* heading, const std::vector<WString>& names,
                  WString (*shown)(const WString& name) = ShownFileName);

} // namespace ambrel
