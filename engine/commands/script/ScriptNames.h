#pragma once

#include "engine/host/WString.h"

#include <functional>

namespace ambrel {

/// What a script names.
struct NameInScript {
    enum class Of {
        Scene, ///< on which a call is made, or to which one leads
        Actor,
        File ///< any other text that may name one
    };
    Of what;
    WString name;
    WString scene{}; ///< of an actor; empty where the script leaves it out
};

/// Hears each name in a script, arguments of calls included, and may change it.
using ScriptNameVisitor = std::function<void(NameInScript& name)>;

/// Answers the script with the names as the visitor left them. `isScene` tells scenes from actors where a
/// call suits both.
WString VisitScriptNames(const WString& script, const std::function<bool(const WString& name)>& isScene,
                         const ScriptNameVisitor& visit);

} // namespace ambrel
