#pragma once

#include "engine/host/WString.h"

namespace ambrel {

/// The data built into a program has the names of the files that it comes from, besides its numbers.
void NameResource(uint16_t number, const char* fileName);
/// 0 for a file that is not built in.
uint16_t FindResource(const WString& fileName);

} // namespace ambrel
