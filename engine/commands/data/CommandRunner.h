#pragma once

#include "engine/commands/data/Command.h"

namespace ambrel {

/// What commands do to actors, scenes and the machine. Programs call it; engine/commands/run fills it at
/// start-up. Until then commands do nothing and end at once.
class CommandRunner {
public:
    virtual ~CommandRunner() = default;

    /// Whether the named actor of the playing scene is in that state; false for a missing actor.
    virtual bool ActorIs(ConditionKind, const WString& /*actorName*/) { return false; }
    /// Called each time the command's condition lets it begin.
    virtual void Start(const Command&) {}
    /// Runs one pass of the command. True when it must run again on the next pass.
    virtual bool Execute(const Command&) { return false; }

    /// The runner that new play states use.
    static CommandRunner& Installed();
    /// Null puts the runner back that does nothing.
    static void Install(CommandRunner* runner);
};

} // namespace ambrel
