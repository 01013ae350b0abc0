#pragma once

#include <cstdint>

namespace ambrel {

/// Grows whenever a name in any NamedList changes, comes or goes. Who shows names looks at it before he
/// compares them.
uint64_t NameChangeCount();

} // namespace ambrel
