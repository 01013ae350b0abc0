#include "engine/commands/data/RunningPrograms.h"

#include "engine/commands/data/Program.h"

#include <algorithm>

namespace ambrel {

void RunningPrograms::Start(EventCode code, Program& program) {
    program.Rewind();
    programs_[code] = &program;
}

int RunningPrograms::RunProgramsUntilWait(PlayState& play) {
    int running = 0;
    // Run all lists of commands. After each one, search for the next one again, because the commands may have
    // added or removed lists.
    for (auto next = programs_.begin(); next != programs_.end();) {
        const auto [code, program] = *next;
        const bool holds = program->ExecuteCurrentProgram(play);
        running += holds;
        next = programs_.find(code);
        if (next == programs_.end())
            next = programs_.upper_bound(code);
        else
            next = holds || next->second != program ? std::next(next) : programs_.erase(next);
    }
    return running;
}

void RunningPrograms::RemoveIf(const std::function<bool(const Program*)>& ends) {
    std::erase_if(programs_, [&ends](const auto& running) { return ends(running.second); });
}

bool RunningPrograms::Has(const Program* program) const {
    return std::ranges::find(programs_, program, &decltype(programs_)::value_type::second) != programs_.end();
}

} // namespace ambrel
