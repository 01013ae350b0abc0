#pragma once

#include <memory>
#include <utility>

namespace ambrel {

// Types for members of a class. They determine what happens to the member when the object is copied.

/// A unique_ptr that can be copied. Copying it also copies the object that it points to.
template <class T>
class CopiedPtr : public std::unique_ptr<T> {
public:
    CopiedPtr() = default;
    CopiedPtr(std::unique_ptr<T> other) : std::unique_ptr<T>(std::move(other)) {}
    CopiedPtr(CopiedPtr&&) noexcept = default;
    CopiedPtr(const CopiedPtr& other) : std::unique_ptr<T>(other ? std::make_unique<T>(*other) : nullptr) {}
    CopiedPtr& operator=(CopiedPtr&&) noexcept = default;
};

/// A member that is not copied. In a copy of the object, this member has its default value.
template <class T>
class Uncopied : public T {
public:
    Uncopied() = default;
    Uncopied(const Uncopied&) : T() {}
    using T::operator=;
};

} // namespace ambrel
