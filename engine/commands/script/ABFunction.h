#pragma once

#include "engine/host/WString.h"

#include <span>

namespace ambrel {

/// A call in a script such as move(10, 20, 0). Its receiver is a scene, an actor or a module. Arguments are
/// evaluated one by one when ParseArgument() is called.
class ABFunction {
public:
    explicit ABFunction(const WString& method) : method_(method) {}
    virtual ~ABFunction() = default;

    /// Returns the name of the method. It is case-sensitive.
    const WString& Method() const { return method_; }
    /// Evaluates the next argument. Returns false if there is none.
    virtual bool ParseArgument(WString& value) = 0;
    /// True if an argument could not be evaluated.
    virtual bool HasArgumentError() const { return false; }
    /// Evaluates as many arguments as `values` has elements. Returns false if there are fewer.
    bool ParseArguments(std::span<WString> values);

private:
    WString method_;
};

} // namespace ambrel
