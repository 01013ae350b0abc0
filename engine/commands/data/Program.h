#pragma once

#include "engine/commands/data/Command.h"

#include <set>

namespace ambrel {

struct PlayState;
class VeltroFile;

/// What a list or a report says of a command.
using CommandText = std::function<WString(const Command& command)>;

/// A list of commands that runs a little on every pass of the scene loop: it stays on a command for as long
/// as that command or its condition asks for it. A copy starts at its first command.
class Program {
public:
    Program() = default;
    Program(const Program& other) : commands_(other.commands_) { Rewind(); }
    Program& operator=(const Program& other);
    Program(Program&&) noexcept = default;
    Program& operator=(Program&&) noexcept = default;

    int Count() const { return static_cast<int>(commands_.size()); }
    bool IsEmpty() const { return commands_.empty(); }
    auto begin() { return commands_.begin(); }
    auto end() { return commands_.end(); }
    auto begin() const { return commands_.begin(); }
    auto end() const { return commands_.end(); }
    /// Null for an index outside the program; valid until commands are added or removed.
    Command* GetCommandPtr(int index);
    const Command* GetCommandPtr(int index) const;

    /// The new command's index, or -1 when the code names no command.
    int AddCommand(CommandCode code);
    int InsertCommand(int position, CommandCode code);
    int InsertCommand(int position, Command command);
    bool RemoveCommand(int index);
    void MoveCommandUp(int index);

    /// Null for an empty program.
    const Command* Rewind();
    /// Runs every command that finishes at once. True while the program holds at a command, false when it
    /// has ended.
    bool ExecuteCurrentProgram(PlayState& play);

    void VisitNames(const NameVisitor& visit);
    void CollectVariableNames(std::set<WString>& names) const;
    void AppendReportText(WString& text, int indent, const CommandText& describe) const;
    size_t MemoryUse() const;
    friend bool operator==(const Program& a, const Program& b) { return a.commands_ == b.commands_; }

    /// A chunk of its own, as point events hold it.
    void WriteChunk(VeltroFile& file) const;
    void ReadChunk(VeltroFile& file);
    /// The bare list. Reading adds to the program.
    void WriteToFile(VeltroFile& file) const;
    void ReadFromFile(VeltroFile& file);

private:
    bool ConditionHolds(const Command& command, PlayState& play) const;
    bool RunCommands(PlayState& play);

    std::vector<Command> commands_;
    int current_ = -1; // -1: not running
    bool started_ = false;
};

} // namespace ambrel
