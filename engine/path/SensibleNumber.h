#pragma once

namespace ambrel {

/// True unless a number is extremely large. Such numbers come from damaged files and would cause overflows.
constexpr bool IsPlausibleNumber(double value) {
    constexpr double Most = 1e9;
    return value >= -Most && value <= Most;
}

} // namespace ambrel
