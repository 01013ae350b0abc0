#pragma once

#include "engine/host/WString.h"

namespace ambrel {

/// Sorts names as people count, when it stands for them in a comparison: run2 comes before run10, and letter
/// case decides only between names that are the same otherwise.
WString NameOrder(const WString& name);

} // namespace ambrel
