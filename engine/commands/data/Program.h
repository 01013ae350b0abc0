#pragma once

#include "engine/commands/data/Command.h"

#include <set>

namespace ambrel {

struct PlayState;
class VeltroFile;

/// Function that returns the description of a command for lists and reports.
using CommandText = std::function<WString(const Command& command)>;

/// A list of commands. ExecuteCurrentProgram() must be called in each pass of the scene loop. It runs the
/// commands one after another until a command must wait, and continues with this command in the next pass.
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
    /// Returns null if there is no command at this index. The pointer becomes invalid when commands are added
    /// or removed.
    Command* GetCommandPtr(int index);
    const Command* GetCommandPtr(int index) const;

    /// These functions add a command to the list and return its index. They return -1 if there is no such
    /// kind of command.
    int AddCommand(CommandCode code);
    int InsertCommand(int position, CommandCode code);
    int InsertCommand(int position, Command command);
    bool RemoveCommand(int index);
    void MoveCommandUp(int index);

    /// Goes back to the first command and returns it. Returns null if there are no commands.
    const Command* Rewind();
    /// Runs commands until one of them must wait for the next pass of the scene loop. Returns false if all
    /// commands have ended.
    bool ExecuteCurrentProgram(PlayState& play);

    void VisitReferencedNames(const NameVisitor& visit);
    void CollectVariableNames(std::set<WString>& names) const;
    void AppendReportText(WString& text, int indent, const CommandText& describe) const;
    size_t MemoryUse() const;
    friend bool operator==(const Program& a, const Program& b) { return a.commands_ == b.commands_; }

    /// Write or read the commands as a separate chunk of the file. Used for the commands at control points of
    /// paths.
    void WriteChunk(VeltroFile& file) const;
    void ReadChunk(VeltroFile& file);
    /// Write or read the commands without a separate chunk. ReadFromFile() adds the commands to the existing
    /// ones.
    void WriteToFile(VeltroFile& file) const;
    void ReadFromFile(VeltroFile& file);

private:
    bool IsConditionTrue(const Command& command, PlayState& play) const;
    bool RunCommands(PlayState& play);

    std::vector<Command> commands_;
    // Index of the command that is running, or -1 if there is none.
    int current_ = -1;
    bool started_ = false;
};

} // namespace ambrel
