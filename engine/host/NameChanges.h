#pragma once

#include <cstdint>

namespace ambrel {

/// Returns a counter that grows whenever an item of any NamedList is added, removed or renamed. Code that
/// displays names need not check them for changes while the counter stays the same.
uint64_t NameChangeCount();

} // namespace ambrel
