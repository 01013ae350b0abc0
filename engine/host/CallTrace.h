#pragma once

#include "engine/host/SourcePlace.h"

namespace ambrel {

extern bool TracingEnabled;
/// Writes each traced call to the log as it happens.
extern bool TraceEcho;

/// One frame of the call trace. Each function worth seeing in a trace-back opens one as its first act:
///
///     CallTrace trace("Actor::ReadFromFile()", this);
///
/// Main thread only.
class CallTrace {
public:
    /// The name must outlive the frame: a literal.
    explicit CallTrace(const char* name, SourcePlace where = SourcePlace::Here())
        : name_(name), object_(FreeFunction()), where_(where) {
        if (!TracingEnabled) return;
        Push();
        if (TraceEcho) Echo();
    }
    CallTrace(const char* name, const void* object, SourcePlace where = SourcePlace::Here())
        : name_(name), object_(object), where_(where) {
        if (TracingEnabled) Push();
    }
    ~CallTrace() {
        if (recorded_) newest_ = previous_;
    }
    CallTrace(const CallTrace&) = delete;
    CallTrace& operator=(const CallTrace&) = delete;

    static const CallTrace* Newest() { return newest_; }
    const CallTrace* Previous() const { return previous_; }
    const char* Name() const { return name_; }
    const SourcePlace& Where() const { return where_; }
    const void* Object() const { return object_; }
    bool IsMethod() const { return object_ != FreeFunction(); }

private:
    static const void* FreeFunction() { return &newest_; }
    void Push() {
        previous_ = newest_;
        recorded_ = true;
        // g++ does not see that the destructor always takes the address back.
#if defined(__GNUC__) && !defined(__clang__)
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wdangling-pointer"
#endif
        newest_ = this;
#if defined(__GNUC__) && !defined(__clang__)
#pragma GCC diagnostic pop
#endif
    }
    void Echo() const;

    inline static const CallTrace* newest_ = nullptr;

    const char* name_;
    const void* object_;
    SourcePlace where_;
    const CallTrace* previous_ = nullptr;
    bool recorded_ = false;
};

} // namespace ambrel
