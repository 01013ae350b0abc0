#pragma once

#include <cstdint>

namespace ambrel {

/// Returns a counter that grows whenever an item of any NamedList is added, removed or renamed. Code that
/// displays names can skip its comparison while the counter is unchanged.
uint64_t NameChangeCount();

} // namespace ambrel
