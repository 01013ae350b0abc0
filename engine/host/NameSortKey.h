#pragma once

#include "engine/host/WString.h"

namespace ambrel {

/// Returns a sort key that orders names with numbers naturally: "run2" comes before "run10". Letter case only
/// matters if the names are otherwise equal.
WString NameSortKey(const WString& name);

} // namespace ambrel
