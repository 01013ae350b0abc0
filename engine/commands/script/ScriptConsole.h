#pragma once

#include "engine/host/WString.h"

namespace ambrel {

/// Shows the output of scripts. The window of the script editor overrides these functions. Without this
/// window, the output is not shown.
class ScriptConsole {
public:
    virtual ~ScriptConsole() = default;
    /// Prints one line, which may contain markup.
    virtual void Print(const WString& /*line*/) {}
    virtual void Clear() {}
    /// Shows an error. Returns false if it is not shown, so that the caller must show it in another way.
    virtual bool PrintError(const WString& /*script*/, int /*line*/, const WString& /*description*/) {
        return false;
    }
    /// Must be called before several lines are printed, and EndOutput() after them. The window is then only
    /// redrawn once.
    virtual void BeginOutput() {}
    virtual void EndOutput() {}

    static ScriptConsole& Current();
    /// Sets the object that shows the output. If `console` is null, the output is not shown.
    static void Install(ScriptConsole* console);
};

} // namespace ambrel
