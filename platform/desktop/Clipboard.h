#pragma once

#include <string>

namespace ambrel::platform {

/// The text on the desktop's clipboard, which all programs share.
class Clipboard {
public:
    virtual ~Clipboard() = default;
    virtual bool SetText(const std::string& text) = 0;
    virtual std::string Text() const = 0;
    virtual bool HasClipboardText() const = 0;
};

} // namespace ambrel::platform
