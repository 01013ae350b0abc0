#pragma once

#include "engine/commands/data/EventCode.h"

#include <map>

namespace ambrel {

struct PlayState;
class Program;

/// The lists of commands (programs) that are currently running, at most one per event. The lists themselves
/// belong to ProgramMaps and control points of paths.
class RunningPrograms {
public:
    /// Starts a list of commands from its beginning. Replaces a list that is running for the same event.
    void Start(EventCode code, Program& program);
    /// Executes each list up to the next command that must wait. Removes lists that have ended. Returns the
    /// number of lists that are still running.
    int RunProgramsUntilWait(PlayState& play);
    void Clear() { programs_.clear(); }
    /// Removes all running lists of commands except `program`.
    void RemoveAllExcept(const Program* program);
    bool Has(const Program* program) const;
    bool IsEmpty() const { return programs_.empty(); }
    Program* Find(EventCode code) const;

private:
    std::map<EventCode, Program*> programs_;
};

} // namespace ambrel
