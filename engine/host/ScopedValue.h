#pragma once

#include <type_traits>
#include <utility>

namespace ambrel {

/// Changes a variable and restores its old value when this object is destroyed.
template <class T>
class ScopedValue {
public:
    [[nodiscard]] ScopedValue(T& variable, std::type_identity_t<T> value)
        : variable_(variable), before_(std::exchange(variable, std::move(value))) {}
    ~ScopedValue() { variable_ = std::move(before_); }
    ScopedValue(const ScopedValue&) = delete;
    ScopedValue& operator=(const ScopedValue&) = delete;

private:
    T& variable_;
    T before_;
};

} // namespace ambrel
