#pragma once

#include "engine/commands/data/Command.h"

#include <span>

namespace ambrel {

/// What a kind of command does.
struct EffectRow {
    CommandCode code;
    /// A result of true runs the command again on the next pass.
    bool (*run)(const Command&);
    void (*start)(const Command&) = nullptr;
    bool reachesOut = false;
};

/// Commands whose effect is not confined to the scene. Who only looks at its moments, again and again, must
/// not write files, start programs or be disturbed.
constexpr EffectRow ReachingOut(CommandCode code, bool (*run)(const Command&)) {
    return {code, run, nullptr, true};
}

// Each stands at the end of the file of its name, behind the functions.
extern const std::span<const EffectRow> ActorEffects, PathEffects, CrossFadeEffects, SceneEffects,
    MachineEffects;

} // namespace ambrel
