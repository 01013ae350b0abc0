#pragma once

#include "engine/host/log/SourcePlace.h"

namespace ambrel {

extern bool TracingEnabled;
/// True if calls are written to the log at once, not only after an error. Only applies to a CallTrace without
/// an object.
extern bool TraceEcho;

/// Records that a function is running. If an error occurs, the log lists all running functions. Only for
/// functions that run on the main thread. Create a CallTrace in the first line of the function:
///
///     CallTrace trace("Actor::ReadFromFile()", this);
class CallTrace {
public:
    /// `name` must be a string literal, because only the pointer is stored.
    explicit CallTrace(const char* name, SourcePlace where = SourcePlace::Here())
        : name_(name), object_(FreeFunctionMarker()), where_(where) {
        if (!TracingEnabled) return;
        Push();
        if (TraceEcho) WriteToLog();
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
    bool IsMethod() const { return object_ != FreeFunctionMarker(); }

private:
    static const void* FreeFunctionMarker() { return &newest_; }
    void Push() {
        previous_ = newest_;
        recorded_ = true;
        // Disables a GCC warning about a dangling pointer. GCC does not see that the destructor always resets
        // the pointer.
#if defined(__GNUC__) && !defined(__clang__)
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wdangling-pointer"
#endif
        newest_ = this;
#if defined(__GNUC__) && !defined(__clang__)
#pragma GCC diagnostic pop
#endif
    }
    void WriteToLog() const;

    inline static const CallTrace* newest_ = nullptr;

    const char* name_;
    const void* object_;
    SourcePlace where_;
    const CallTrace* previous_ = nullptr;
    bool recorded_ = false;
};

} // namespace ambrel
