#include "engine/commands/data/RunningPrograms.h"

#include "engine/commands/data/Program.h"

namespace ambrel {

void RunningPrograms::Start(EventCode code, Program& program) {
    program.Rewind();
    programs_[code] = &program;
}

int RunningPrograms::RunStep(PlayState& play) {
    int running = 0;
    // A command may start further programs, or end the scene and with it all of these.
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

Program* RunningPrograms::Find(EventCode code) const {
    const auto found = programs_.find(code);
    return found == programs_.end() ? nullptr : found->second;
}

} // namespace ambrel
