#pragma once

#include "engine/host/WString.h"

namespace ambrel {

/// Gives built-in data a file name in addition to its number.
void SetResourceFileName(uint16_t number, const char* fileName);
/// Returns 0 if no built-in data has this name.
uint16_t FindResource(const WString& fileName);

} // namespace ambrel
