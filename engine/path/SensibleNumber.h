#pragma once

namespace ambrel {

/// Numbers beyond this, which no author can have meant, would only do harm to those who count pixels and
/// milliseconds. They count as none where a file has them.
constexpr bool IsSensible(double value) {
    constexpr double Most = 1e9;
    return value >= -Most && value <= Most;
}

} // namespace ambrel
