#pragma once

#include "engine/commands/data/Command.h"

#include <set>

namespace ambrel {

struct PlayState;
class VeltroFile;

/// Function that returns the description of a command for lists and reports.
using CommandText = std::function<WString(const Command& command)>;

/// A list of commands. ExecuteCurrentProgram() is called in each pass of the scene loop. It executes commands
/// until one of them must wait, and continues with this command in the next pass. A copy of the list starts
/// again at the first command.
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
    /// Returns null if the index is invalid. The pointer is valid until commands are added or removed.
    Command* GetCommandPtr(int index);
    const Command* GetCommandPtr(int index) const;

    /// The functions that add a command return its index, or -1 if the code is invalid.
    int AddCommand(CommandCode code);
    int InsertCommand(int position, CommandCode code);
    int InsertCommand(int position, Command command);
    bool RemoveCommand(int index);
    void MoveCommandUp(int index);

    /// Goes back to the first command and returns it. Returns null if there are no commands.
    const Command* Rewind();
    /// Executes commands until one of them must continue in the next pass of the scene loop. Returns false
    /// when the last command has ended.
    bool ExecuteCurrentProgram(PlayState& play);

    void VisitReferencedNames(const NameVisitor& visit);
    void CollectVariableNames(std::set<WString>& names) const;
    void AppendReportText(WString& text, int indent, const CommandText& describe) const;
    size_t MemoryUse() const;
    friend bool operator==(const Program& a, const Program& b) { return a.commands_ == b.commands_; }

    /// Reads or writes the commands as a chunk. Used for the control points of paths.
    void WriteChunk(VeltroFile& file) const;
    void ReadChunk(VeltroFile& file);
    /// Reads or writes the commands without a chunk header. Reading appends to the existing commands.
    void WriteToFile(VeltroFile& file) const;
    void ReadFromFile(VeltroFile& file);

private:
    bool IsConditionTrue(const Command& command, PlayState& play) const;
    bool RunCommands(PlayState& play);

    std::vector<Command> commands_;
    // Index of the command that is being executed, or -1 if none is.
    int current_ = -1;
    bool started_ = false;
};

} // namespace ambrel
