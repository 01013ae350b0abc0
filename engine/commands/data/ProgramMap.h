#pragma once

#include "engine/commands/data/EventCode.h"
#include "engine/commands/data/Program.h"

#include <map>

namespace ambrel {

class InputEventTable;

/// Which program an actor, a scene or the presentation runs for which event.
class ProgramMap {
public:
    /// Null when the event has no program.
    Program* FindProgram(EventCode code);
    const Program* FindProgram(EventCode code) const;
    /// Makes an empty program where there is none.
    Program& GetProgram(EventCode code) { return programs_[code]; }
    void Remove(EventCode code) { programs_.erase(code); }
    /// The first event from `code` on, of the same kind, whose program holds a command; -1 for none.
    int FindUsedEventOfKind(EventCode code) const;

    bool IsEmpty() const { return programs_.empty(); }
    void Clear() { programs_.clear(); }
    /// Pairs of event code and program, in ascending order of the codes.
    auto begin() { return programs_.begin(); }
    auto end() { return programs_.end(); }
    auto begin() const { return programs_.begin(); }
    auto end() const { return programs_.end(); }

    void VisitNames(const NameVisitor& visit);
    void CollectVariableNames(std::set<WString>& names) const;
    void AppendReportText(WString& text, int indent, const CommandText& describe) const;
    size_t MemoryUse() const;
    friend bool operator==(const ProgramMap&, const ProgramMap&) = default;

    void WriteChunk(VeltroFile& file) const;
    /// Replaces what the map held.
    void ReadChunk(VeltroFile& file);

private:
    std::map<EventCode, Program> programs_;
};

} // namespace ambrel
