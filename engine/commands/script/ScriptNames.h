#pragma once

#include "engine/host/WString.h"

#include <functional>

namespace ambrel {

/// A name that a script refers to.
struct NameInScript {
    enum class Of {
        /// The name of a scene on which a function is called, or to which the script jumps.
        Scene,
        Actor,
        /// Any other text, which may be a file name.
        File
    };
    Of what;
    WString name;
    /// The scene of the named actor. Empty if the script does not specify it.
    WString scene{};
};

/// Function that is called for each name in a script, including arguments. It may change the name.
using ScriptNameVisitor = std::function<void(NameInScript& name)>;

/// Calls `visit` for each name in a script, and returns the script with the changed names. If a call is
/// possible for both scenes and actors, `isScene` decides which one is meant.
WString VisitScriptNames(const WString& script, const std::function<bool(const WString& name)>& isScene,
                         const ScriptNameVisitor& visit);

} // namespace ambrel
