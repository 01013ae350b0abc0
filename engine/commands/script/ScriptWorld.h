#pragma once

#include "engine/commands/script/ABFunction.h"

namespace ambrel {

/// A scene or an actor, as scripts see it.
class ScriptReceiver {
public:
    virtual ~ScriptReceiver() = default;
    /// Runs the method that the call names. False for a method it does not know or with too few arguments:
    /// the statement then goes to JScript, which reports it. A result is put into `value`.
    virtual bool Talk(ABFunction& call, WString& value) = 0;
};

/// The presentation whose scripts run.
class ScriptWorld {
public:
    virtual ScriptReceiver* WholePresentation() { return nullptr; }
    /// Null where there is none of that name.
    virtual ScriptReceiver* FindScene(const WString& sceneName) = 0;
    virtual ScriptReceiver* FindSceneActor(const WString& sceneName, const WString& actorName) = 0;
    /// That plays, or is edited; empty for none.
    virtual WString CurrentSceneName() { return {}; }

protected:
    ~ScriptWorld() = default;
};

} // namespace ambrel
