#pragma once

#include "engine/commands/data/EventCode.h"

#include <map>

namespace ambrel {

struct PlayState;
class Program;

/// Programs that events have started and that have not ended, one for each event code. The programs belong
/// to the maps and path points they come from.
class RunningPrograms {
public:
    /// Rewinds the program and enters it, in place of the one that ran for the same event.
    void Start(EventCode code, Program& program);
    /// Gives every program one step and drops those that ended. The number of programs still running.
    int RunStep(PlayState& play);
    void Clear() { programs_.clear(); }
    /// Ends all others.
    void Keep(const Program* program);
    bool Has(const Program* program) const;
    bool IsEmpty() const { return programs_.empty(); }
    Program* Find(EventCode code) const;

private:
    std::map<EventCode, Program*> programs_;
};

} // namespace ambrel
