#pragma once

#include "engine/host/WString.h"

#include <span>

namespace ambrel {

/// A word of the script language, with its description for the help.
struct ScriptCall {
    const char* name;
    const char* arguments;
    const char* description;
};

/// The functions that scripts can call for one kind of object, e.g. for scenes.
struct ScriptReceiverCalls {
    const char* title;
    /// An example of such an object, as scripts write it before the function.
    const char* receiver;
    std::span<const ScriptCall> calls;
};

/// Returns all functions that scripts can call for the presentation, for scenes and for actors.
std::span<const ScriptReceiverCalls> ScriptCalls();
bool IsSceneCall(const WString& method);
bool IsActorCall(const WString& method);

/// Returns the statements of the script language, e.g. "if".
std::span<const ScriptCall> ScriptStatements();

} // namespace ambrel
