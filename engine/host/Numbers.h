#pragma once

#include "engine/host/Geometry.h"
#include "engine/host/WString.h"

namespace ambrel {

enum class Quantity { Counts = 1, Bytes = 2, ShortBytes = 3, Cycles = 4 };

/// Returns a value with its unit, e.g. " 1.5 Kilobytes". The first character is a space or a minus sign.
WString FormatQuantity(int64_t value, Quantity kind, int decimals);
WString FormatNumberWithCommas(double value, int decimals);

/// Returns upper-case digits with leading zeros.
WString IntToHexString(uint32_t value, int digits);
/// Converts the first `count` hexadecimal digits of the text. Invalid digits count as 0.
int32_t HexStringToInt(const WString& text, int count);

} // namespace ambrel
