#pragma once

#include "engine/host/WString.h"

#include <functional>

namespace ambrel {

/// A name in a script, e.g. that of an actor.
struct NameInScript {
    enum class Of {
        /// A scene for which the script calls a function, or to which it jumps.
        Scene,
        Actor,
        /// Any other text that may be the name of a file, e.g. a text in quotes.
        File
    };
    Of what;
    WString name;
    /// For an actor: the name of its scene. Empty if the script does not contain it.
    WString scene{};
};

/// Function that is called for each name in a script. It may change the name.
using ScriptNameVisitor = std::function<void(NameInScript& name)>;

/// Calls `visit` for each name in a script. Returns the script with all changes that `visit` has made. Some
/// functions exist for scenes and for actors. In this case, `isScene` determines whether the name means a
/// scene.
WString VisitScriptNames(const WString& script, const std::function<bool(const WString& name)>& isScene,
                         const ScriptNameVisitor& visit);

} // namespace ambrel
