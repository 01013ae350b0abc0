#pragma once

#include "engine/commands/data/Command.h"

namespace ambrel {

/// Executes commands. The implementation is in engine/commands/run and is installed at program start. Without
/// an implementation, commands end immediately and do nothing.
class CommandRunner {
public:
    virtual ~CommandRunner() = default;

    /// True if the actor of the playing scene has this state. False if there is no such actor.
    virtual bool IsActorInState(ConditionKind, const WString& /*actorName*/) { return false; }
    /// Called once when a command begins, after its condition was checked.
    virtual void Start(const Command&) {}
    /// Executes a command. Returns true if the command has not ended yet and must be executed again in the
    /// next pass of the scene loop.
    virtual bool Execute(const Command&) { return false; }

    /// Returns the object set with Install.
    static CommandRunner& Installed();
    /// Sets the object that executes commands. Null restores the default, which does nothing.
    static void Install(CommandRunner* runner);
};

} // namespace ambrel
