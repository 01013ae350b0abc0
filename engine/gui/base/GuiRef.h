#pragma once

#include <cstdint>
#include <memory>
#include <type_traits>

namespace ambrel {

class GObject;

/// A weak reference to a GUI object. Becomes null when the object is uninitialised or deleted.
///
/// Use it for objects that are owned by other code, and for pointers that are used after sending a message or
/// calling the main loop, because the object may be deleted meanwhile.
template <class T = GObject>
class GuiRef;

template <>
class GuiRef<GObject> {
public:
    GuiRef() = default;
    GuiRef(std::nullptr_t) {}
    GuiRef(const GObject* object);

    GObject* Get() const;
    GObject* operator->() const { return Get(); }
    explicit operator bool() const { return Get() != nullptr; }
    friend bool operator==(const GuiRef& a, const GuiRef& b) { return a.Get() == b.Get(); }
    friend bool operator==(const GuiRef& ref, const GObject* object) { return ref.Get() == object; }

private:
    uint32_t slot_ = 0;
    uint32_t generation_ = 0;
};

template <class T>
class GuiRef {
public:
    GuiRef() = default;
    GuiRef(std::nullptr_t) {}
    GuiRef(const T* object) : ref_(object) {}

    T* Get() const { return static_cast<T*>(ref_.Get()); }
    T* operator->() const { return Get(); }
    explicit operator bool() const { return Get() != nullptr; }
    operator GuiRef<GObject>() const { return ref_; }
    friend bool operator==(const GuiRef& ref, const GObject* object) { return ref.ref_.Get() == object; }

private:
    GuiRef<GObject> ref_;
};

/// Hides an object, stops its timer, and deletes it later, when no message handler can be using it.
void HideAndDeleteLater(GObject* object);

struct RetireObject {
    void operator()(GObject* object) const { HideAndDeleteLater(object); }
};

/// Owns a GUI object. Parents do not own their children, so the code that creates an object stores it in a
/// GuiPtr.
template <class T = GObject>
using GuiPtr = std::unique_ptr<T, RetireObject>;

} // namespace ambrel
