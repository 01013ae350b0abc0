#pragma once

#include "engine/commands/script/ABFunction.h"

namespace ambrel {

/// A scene or an actor whose methods scripts can call.
class ScriptReceiver {
public:
    virtual ~ScriptReceiver() = default;
    /// Executes a call. `value` receives the result. Returns false if the method is unknown or arguments are
    /// missing. JScript then executes the statement and reports the error.
    virtual bool Talk(ABFunction& call, WString& value) = 0;
};

/// Finds the scenes and actors on which scripts call functions. The presentation implements this interface.
class ScriptWorld {
public:
    virtual ScriptReceiver* PresentationReceiver() { return nullptr; }
    /// FindScene and FindSceneActor return null if there is no such scene or actor.
    virtual ScriptReceiver* FindScene(const WString& sceneName) = 0;
    virtual ScriptReceiver* FindSceneActor(const WString& sceneName, const WString& actorName) = 0;
    /// Returns the scene that is being played or edited, or an empty text.
    virtual WString CurrentSceneName() { return {}; }

protected:
    ~ScriptWorld() = default;
};

} // namespace ambrel
