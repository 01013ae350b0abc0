#pragma once

#include <memory>
#include <utility>

namespace ambrel {

// Members of these kinds let the compiler copy their class, so that nobody has to list the others.

/// Owns a T, which is copied together with its owner.
template <class T>
class CopiedPtr : public std::unique_ptr<T> {
public:
    CopiedPtr() = default;
    CopiedPtr(std::unique_ptr<T> other) : std::unique_ptr<T>(std::move(other)) {}
    CopiedPtr(CopiedPtr&&) noexcept = default;
    CopiedPtr(const CopiedPtr& other) : std::unique_ptr<T>(other ? std::make_unique<T>(*other) : nullptr) {}
    CopiedPtr& operator=(CopiedPtr&&) noexcept = default;
};

/// Belongs to one owner alone. A copy of the owner begins with a new one.
template <class T>
class Uncopied : public T {
public:
    Uncopied() = default;
    Uncopied(const Uncopied&) : T() {}
    using T::operator=;
};

} // namespace ambrel
