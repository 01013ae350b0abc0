#pragma once

#include <cstdint>

namespace ambrel {

/// A number that identifies an object during one run of the program. Store it instead of a pointer if the
/// object may be deleted meanwhile. Copies get a new number.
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
