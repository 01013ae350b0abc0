#pragma once

#include <stdexcept>

namespace ambrel {

/// A picture that breaks the rules of its format.
class EGraphicsException : public std::logic_error {
public:
    using std::logic_error::logic_error;
};

class EPngError : public EGraphicsException {
public:
    using EGraphicsException::EGraphicsException;
};

} // namespace ambrel
