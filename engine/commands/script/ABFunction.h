#pragma once

#include "engine/host/WString.h"

#include <span>

namespace ambrel {

/// A call such as move(10, 20, 0) that a script makes on a scene, an actor or a module. Arguments are
/// evaluated when they are asked for, in order.
class ABFunction {
public:
    explicit ABFunction(const WString& method) : method_(method) {}
    virtual ~ABFunction() = default;

    /// Letter case counts.
    const WString& Method() const { return method_; }
    /// Evaluates the next argument into `value`; false when there is none left.
    virtual bool ParseArgument(WString& value) = 0;
    /// An argument was there, but could not be evaluated.
    virtual bool HasFailed() const { return false; }
    /// False when there are fewer arguments than places.
    bool ParseArguments(std::span<WString> values);

private:
    WString method_;
};

} // namespace ambrel
