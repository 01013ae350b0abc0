#pragma once

#include "engine/commands/data/Command.h"

namespace ambrel {

/// Base class of the object that executes commands. Its functions do nothing. The class that overrides them
/// is in engine/commands/run.
class CommandRunner {
public:
    virtual ~CommandRunner() = default;

    /// Returns true if the actor is in this state. Returns false if the playing scene has no such actor.
    virtual bool IsActorInState(ConditionKind, const WString& /*actorName*/) { return false; }
    /// Called when a command begins. Execute() is called afterwards.
    virtual void Start(const Command&) {}
    /// Executes a command. Returns true if the command has not ended yet. Execute() is then called again in
    /// the next pass of the scene loop.
    virtual bool Execute(const Command&) { return false; }

    /// Returns the object that executes commands.
    static CommandRunner& Installed();
    /// Sets the object that executes commands. If `runner` is null, commands do nothing.
    static void Install(CommandRunner* runner);
};

} // namespace ambrel
