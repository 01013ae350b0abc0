#pragma once

#include <string>
#include <string_view>

namespace ambrel::platform {

/// The script with a call of the function `check` in every turn of its loops and at the start of its
/// functions; lines keep their numbers. Loops over the properties of an object end by themselves and stay as
/// they are.
std::u16string CheckTurns(std::u16string_view source, std::u16string_view check);

/// Whether a number in the script is written with a point or an exponent.
bool HasFractionLiteral(std::u16string_view source);

} // namespace ambrel::platform
