#pragma once

#include <cstdint>

namespace ambrel {

/// Returns a number that increases whenever an item of any NamedList is added, removed or renamed. Code that
/// displays names only has to update them if this number has changed.
uint64_t NameChangeCount();

} // namespace ambrel
