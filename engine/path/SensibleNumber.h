#pragma once

namespace ambrel {

/// False for extremely large numbers, which come from damaged files and would cause overflows. They are
/// treated as missing.
constexpr bool IsPlausibleNumber(double value) {
    constexpr double Most = 1e9;
    return value >= -Most && value <= Most;
}

} // namespace ambrel
