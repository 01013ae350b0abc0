#pragma once

#include "engine/host/WString.h"

namespace ambrel {

/// Gives built-in data a file name in addition to its number.
void SetResourceFileName(uint16_t number, const char* fileName);
/// Returns the number of the built-in data with this file name, or 0 if there is none.
uint16_t FindResource(const WString& fileName);

} // namespace ambrel
