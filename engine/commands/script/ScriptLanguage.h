#pragma once

#include "engine/host/WString.h"

#include <span>

namespace ambrel {

/// A word of the language, as lists show it.
struct ScriptCall {
    const char* name;
    const char* arguments;
    const char* description;
};

/// What one kind of thing understands.
struct ScriptReceiverCalls {
    const char* title;
    const char* receiver; ///< what stands before the call
    std::span<const ScriptCall> calls;
};

/// The presentation, scenes, and then all kinds of actors.
std::span<const ScriptReceiverCalls> ScriptCalls();
bool IsSceneCall(const WString& method);
bool IsActorCall(const WString& method);

/// Words for the run of a script itself.
std::span<const ScriptCall> ScriptStatements();

} // namespace ambrel
