#pragma once

#include <cstdint>

namespace ambrel {

/// Tells an object from all others that exist or ever existed in this run. Who must not point at something
/// that may be gone keeps its number and looks it up. A copy is another object and has another number.
class SerialNumber {
public:
    SerialNumber() : value_(++last_) {}
    SerialNumber(const SerialNumber&) : SerialNumber() {}
    SerialNumber& operator=(const SerialNumber&) { return *this; }
    operator uint64_t() const { return value_; }

private:
    inline static uint64_t last_ = 0;
    uint64_t value_;
};

} // namespace ambrel
