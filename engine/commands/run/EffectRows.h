#pragma once

#include "engine/commands/data/Command.h"

#include <span>

namespace ambrel {

/// The functions that execute one kind of command.
struct EffectRow {
    CommandCode code;
    /// Executes the command. Returns true if it must continue in the next pass of the scene loop.
    bool (*run)(const Command&);
    void (*start)(const Command&) = nullptr;
    /// True if the command affects more than the scene, e.g. if it writes files.
    bool hasOutsideEffects = false;
};

/// Creates the row of a command that affects more than the scene, e.g. writes files or starts programs. Such
/// commands are not executed while the editor only displays a moment of the scene.
constexpr EffectRow MakeOutsideEffectRow(CommandCode code, bool (*run)(const Command&)) {
    return {code, run, nullptr, true};
}

// The tables of functions that execute commands. Each table is defined at the end of the .cpp file with the
// same name.
extern const std::span<const EffectRow> ActorEffects, PathEffects, CrossFadeEffects, SceneEffects,
    MachineEffects;

} // namespace ambrel
