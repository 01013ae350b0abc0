#pragma once

#include "engine/host/WString.h"

namespace ambrel {

/// Where scripts print. The script editor's window fills it; elsewhere the output is dropped.
class ScriptConsole {
public:
    virtual ~ScriptConsole() = default;
    /// One line, with GUI text markup.
    virtual void Print(const WString& /*line*/) {}
    virtual void Clear() {}
    /// False when the user has to be told in another way.
    virtual bool PrintError(const WString& /*script*/, int /*line*/, const WString& /*description*/) {
        return false;
    }
    /// Between these two the console need not redraw.
    virtual void BeginOutput() {}
    virtual void EndOutput() {}

    static ScriptConsole& Current();
    /// Null drops the output again.
    static void Install(ScriptConsole* console);
};

} // namespace ambrel
