#pragma once

#include "engine/commands/data/EventCode.h"

#include <functional>
#include <map>

namespace ambrel {

struct PlayState;
class Program;

/// The lists of commands (programs) that are running now, at most one for each event.
class RunningPrograms {
public:
    /// Starts a list of commands from its beginning. If a list is already running for the same event, it
    /// ends.
    void Start(EventCode code, Program& program);
    /// Runs each list until one of its commands must wait. Returns the number of lists that have not ended
    /// yet.
    int RunProgramsUntilWait(PlayState& play);
    void Clear() { programs_.clear(); }
    /// Ends all lists of commands for which `ends` returns true.
    void RemoveIf(const std::function<bool(const Program*)>& ends);
    bool Has(const Program* program) const;
    bool IsEmpty() const { return programs_.empty(); }

private:
    std::map<EventCode, Program*> programs_;
};

} // namespace ambrel
