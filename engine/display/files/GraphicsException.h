#pragma once

#include <stdexcept>

namespace ambrel {

/// Thrown if a picture file is invalid.
class EGraphicsException : public std::logic_error {
public:
    using std::logic_error::logic_error;
};

class EPngError : public EGraphicsException {
public:
    using EGraphicsException::EGraphicsException;
};

} // namespace ambrel
