#pragma once

#include "engine/commands/data/Command.h"

#include <span>

namespace ambrel {

/// Connects a kind of command with the function that executes it.
struct EffectRow {
    CommandCode code;
    /// Executes the command. Returns true if the command has not ended yet. The function is then called again
    /// in the next pass of the scene loop.
    bool (*run)(const Command&);
    void (*start)(const Command&) = nullptr;
    /// True if the command has effects outside of the presentation, e.g. writes files.
    bool hasOutsideEffects = false;
};

/// Returns the entry for a command that has effects outside of the presentation. Such commands are not
/// executed while the author moves the slider of the time line.
constexpr EffectRow MakeOutsideEffectRow(CommandCode code, bool (*run)(const Command&)) {
    return {code, run, nullptr, true};
}

// These tables contain the functions that execute commands. Each one is at the end of a .cpp file in this
// folder.
extern const std::span<const EffectRow> ActorEffects, PathEffects, CrossFadeEffects, SceneEffects,
    MachineEffects;

} // namespace ambrel
