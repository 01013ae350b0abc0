#pragma once

#include "engine/host/WString.h"

#include <span>

namespace ambrel {

/// A function call in a script, e.g. move(10, 20, 0). The function belongs to a scene, an actor or a module.
/// The values of the arguments are only calculated when ParseArgument() is called.
class ABFunction {
public:
    explicit ABFunction(const WString& method) : method_(method) {}
    virtual ~ABFunction() = default;

    /// Returns the name of the function, e.g. "move". Upper and lower case are different.
    const WString& Method() const { return method_; }
    /// Calculates the value of the next argument. Returns false if there is no further one, or if its value
    /// cannot be calculated.
    virtual bool ParseArgument(WString& value) = 0;
    /// True if the value of an argument could not be calculated.
    virtual bool HasArgumentError() const { return false; }
    /// Calculates as many arguments as `values` has elements. Returns false if the call has fewer, or if a
    /// value cannot be calculated.
    bool ParseArguments(std::span<WString> values);
    /// Returns an error message if ParseArguments() has found too few arguments. Otherwise, returns an empty
    /// text.
    const WString& Error() const { return error_; }

private:
    WString method_, error_;
};

} // namespace ambrel
