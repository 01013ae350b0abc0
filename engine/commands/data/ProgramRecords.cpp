#include "engine/commands/data/OldCommands.h"
#include "engine/commands/data/ProgramMap.h"
#include "engine/host/files/VeltroFile.h"

namespace ambrel {

namespace {

constexpr float NewCommandRecords = 1.06f;
constexpr float EffectsInOneCommand = 1.115f;
/// Some old files contain this value instead of an event. No list of commands follows it.
constexpr EventCode EmptySlot = 0xFFFFFFFF;

} // namespace

void Program::WriteChunk(VeltroFile& file) const {
    file.StartNewChunk(ChunkId("PRGM"));
    WriteToFile(file);
    file.EndChunk();
}

void Program::ReadChunk(VeltroFile& file) {
    file.ExpectChunk(ChunkId("PRGM"), "Program IO");
    ReadFromFile(file);
}

void Program::WriteToFile(VeltroFile& file) const {
    file.Write(static_cast<uint32_t>(commands_.size()));
    for (const Command& command : commands_) command.WriteToFile(file);
}

void Program::ReadFromFile(VeltroFile& file) {
    const bool old = !file.context.IsVersionAtLeast(NewCommandRecords);
    for (uint32_t count = file.ReadCount(2 * sizeof(uint32_t)); count > 0; count--) {
        std::optional<Command> command = old ? ReadOldCommand(file) : Command::NewFromFile(file);
        if (command) commands_.push_back(std::move(*command));
    }
    if (!file.context.IsVersionAtLeast(EffectsInOneCommand))
        commands_ = MergeOldCrossFades(std::move(commands_));
    Rewind();
}

void ProgramMap::WriteChunk(VeltroFile& file) const {
    file.StartNewChunk(ChunkId("PGMM"));
    file.Write(static_cast<uint32_t>(programs_.size()));
    for (const auto& [code, program] : programs_) {
        file.Write(code);
        program.WriteToFile(file);
    }
    file.EndChunk();
}

void ProgramMap::ReadChunk(VeltroFile& file) {
    file.ExpectChunk(ChunkId("PGMM"), "ProgramMap IO");
    programs_.clear();
    for (uint32_t count = file.ReadCount(sizeof(EventCode)); count > 0; count--) {
        const auto code = file.Read<EventCode>();
        if (code == EmptySlot) continue;
        Program program;
        program.ReadFromFile(file);
        programs_[code] = std::move(program);
    }
}

} // namespace ambrel
