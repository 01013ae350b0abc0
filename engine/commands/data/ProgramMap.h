#pragma once

#include "engine/commands/data/EventCode.h"
#include "engine/commands/data/Program.h"

#include <map>

namespace ambrel {

class InputEventTable;

/// The lists of commands (programs) that run when certain events happen. The presentation, each scene and
/// each actor have such a map.
class ProgramMap {
public:
    /// Returns the list of commands for the event, or null if there is none.
    Program* FindProgram(EventCode code);
    const Program* FindProgram(EventCode code) const;
    /// Returns the list of commands for the event. If there is none, adds an empty one.
    Program& GetProgram(EventCode code) { return programs_[code]; }
    void Remove(EventCode code) { programs_.erase(code); }
    bool HasCommands(EventCode code) const;
    /// Returns the first event that has commands, beginning with `code`. Only searches events of the same
    /// kind, e.g. keys. Returns -1 if there is none.
    int FindUsedEventOfKind(EventCode code) const;

    bool IsEmpty() const { return programs_.empty(); }
    void Clear() { programs_.clear(); }
    /// Allow loops over all lists of commands. Each element is a pair of event and list.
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
    /// Reads the lists of commands from a file. They replace all present ones.
    void ReadChunk(VeltroFile& file);

private:
    std::map<EventCode, Program> programs_;
};

} // namespace ambrel
