#pragma once

#include "engine/host/WString.h"

namespace ambrel {

/// Receives the output of scripts. The script editor's window implements this interface. The default
/// implementation discards the output.
class ScriptConsole {
public:
    virtual ~ScriptConsole() = default;
    /// Prints one line, which may contain markup.
    virtual void Print(const WString& /*line*/) {}
    virtual void Clear() {}
    /// Returns false if the error is not displayed, so the caller must show it in another way.
    virtual bool PrintError(const WString& /*script*/, int /*line*/, const WString& /*description*/) {
        return false;
    }
    /// BeginOutput and EndOutput are called before and after printing several lines, so that the console only
    /// needs to be redrawn once.
    virtual void BeginOutput() {}
    virtual void EndOutput() {}

    static ScriptConsole& Current();
    /// Sets the object that receives the output. Null restores the default.
    static void Install(ScriptConsole* console);
};

} // namespace ambrel
