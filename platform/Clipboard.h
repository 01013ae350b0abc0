#pragma once

#include <string>

namespace ambrel::platform {

/// The text that the user copied, here or in another program.
class Clipboard {
public:
    virtual ~Clipboard() = default;
    virtual bool SetText(const std::string& text) = 0;
    virtual std::string Text() const = 0;
    virtual bool HasText() const = 0;
};

} // namespace ambrel::platform
