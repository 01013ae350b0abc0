#pragma once

#include "engine/host/WString.h"

#include <span>

namespace ambrel {

/// A word of the script language and its description.
struct ScriptCall {
    const char* name;
    const char* arguments;
    const char* description;
};

/// The functions that scripts can call on one kind of object, e.g. on scenes.
struct ScriptReceiverCalls {
    const char* title;
    /// The object as it is written before the call.
    const char* receiver;
    std::span<const ScriptCall> calls;
};

/// Returns the functions that scripts can call on the presentation, on scenes, and on each kind of actor.
std::span<const ScriptReceiverCalls> ScriptCalls();
bool IsSceneCall(const WString& method);
bool IsActorCall(const WString& method);

/// Returns the statements of the language itself, e.g. "if".
std::span<const ScriptCall> ScriptStatements();

} // namespace ambrel
