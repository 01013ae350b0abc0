#pragma once

#include "engine/host/Geometry.h"
#include "engine/host/WString.h"

namespace ambrel {

enum class Quantity { Counts = 1, Bytes = 2, ShortBytes = 3, Cycles = 4 };

/// A value with its unit word: " 1.5 Kilobytes". The first character is a blank or the minus sign.
WString FormatQuantity(int64_t value, Quantity kind, int decimals);
WString FormatNumberWithCommas(double value, int decimals);

/// Upper-case, with leading zeros.
WString IntToHexString(uint32_t value, int digits);
/// Reads the first units of the text; a unit that is no digit counts as 0.
int32_t HexStringToInt(const WString& text, int count);

} // namespace ambrel
