#pragma once

#include "engine/commands/data/EventCode.h"
#include "engine/commands/data/Program.h"

#include <map>

namespace ambrel {

class InputEventTable;

/// Maps events to the lists of commands (programs) that they start. The presentation, each scene and each
/// actor have such a map.
class ProgramMap {
public:
    /// Returns null if no commands are assigned to the event.
    Program* FindProgram(EventCode code);
    const Program* FindProgram(EventCode code) const;
    /// Returns the commands for an event. Creates an empty list if there is none.
    Program& GetProgram(EventCode code) { return programs_[code]; }
    void Remove(EventCode code) { programs_.erase(code); }
    bool HasCommands(EventCode code) const;
    /// Returns the first event of the same kind, starting at `code`, that has any commands. Returns -1 if
    /// there is none.
    int FindUsedEventOfKind(EventCode code) const;

    bool IsEmpty() const { return programs_.empty(); }
    void Clear() { programs_.clear(); }
    /// Iterate over pairs of event code and list of commands, sorted by code.
    auto begin() { return programs_.begin(); }
    auto end() { return programs_.end(); }
    auto begin() const { return programs_.begin(); }
    auto end() const { return programs_.end(); }

    void VisitReferencedNames(const NameVisitor& visit);
    void CollectVariableNames(std::set<WString>& names) const;
    void AppendReportText(WString& text, int indent, const CommandText& describe) const;
    size_t MemoryUse() const;
    friend bool operator==(const ProgramMap&, const ProgramMap&) = default;

    void WriteChunk(VeltroFile& file) const;
    /// Replaces the contents by those of a file.
    void ReadChunk(VeltroFile& file);

private:
    std::map<EventCode, Program> programs_;
};

} // namespace ambrel
