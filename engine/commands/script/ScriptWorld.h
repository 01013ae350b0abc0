#pragma once

#include "engine/commands/script/ABFunction.h"

namespace ambrel {

/// A scene or an actor whose functions scripts can call.
class ScriptReceiver {
public:
    virtual ~ScriptReceiver() = default;
    /// Executes a function that a script has called. `value` receives the result. Returns false if there is
    /// no such function, or if the call fails, e.g. because arguments are missing.
    virtual bool Talk(ABFunction& call, WString& value) = 0;
};

/// Finds scenes and actors by the names that scripts contain. The class of the presentation overrides these
/// functions.
class ScriptWorld {
public:
    virtual ScriptReceiver* PresentationReceiver() { return nullptr; }
    /// FindScene() and FindSceneActor() return null if there is no scene or actor with this name.
    virtual ScriptReceiver* FindScene(const WString& sceneName) = 0;
    virtual ScriptReceiver* FindSceneActor(const WString& sceneName, const WString& actorName) = 0;
    /// Returns the name of the scene that is being played or edited. Returns an empty text if there is none.
    virtual WString CurrentSceneName() { return {}; }

protected:
    ~ScriptWorld() = default;
};

} // namespace ambrel
