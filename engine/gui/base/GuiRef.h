#pragma once

#include <cstdint>
#include <memory>
#include <type_traits>

namespace ambrel {

class GObject;

/// A weak handle of a GUI object: null as soon as the object is uninitialised or destroyed.
///
/// Every link to an object that somebody else owns is one of these, and so is every pointer that must survive
/// a message, a hook or a nested pass of the main loop.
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

/// Takes an object out of use: hides it, stops its timer, and destroys it once no handler can still be
/// using it.
void Retire(GObject* object);

struct RetireObject {
    void operator()(GObject* object) const { Retire(object); }
};

/// Owns a GUI object. A parent never owns its children; whoever creates an object does, in one of these.
template <class T = GObject>
using GuiPtr = std::unique_ptr<T, RetireObject>;

} // namespace ambrel
