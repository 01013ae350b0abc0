#include "engine/actors/Actor.h"
#include "engine/commands/data/PlayState.h"
#include "engine/commands/run/CommandEffects.h"
#include "engine/commands/run/EffectRows.h"
#include "engine/path/StepPath.h"

namespace ambrel {

namespace {

using enum CommandField;

// The field `axis` names a variable. Returns its value, or COORD_UNSET if there is no such variable.
double AxisValue(const Command& command, CommandField axis) {
    const Variable* variable = FindVariableNamedInField(command, axis);
    return variable ? variables::WithDecimalPoint(variable->GetValue()).ToDouble() : COORD_UNSET;
}

/// Changes e.g. the position, size or angles of the actor's path. Returns false, because the command ends at
/// once.
bool ChangePath(const Command& command, PathTriple triple) {
    if (Actor* actor = FindPlayingActor(command.Text(ActorName))) {
        actor->ChangePath(
            triple,
            {AxisValue(command, XVariable), AxisValue(command, YVariable), AxisValue(command, ZVariable)},
            command.Flag(Relative));
        actor->MoveToPathPosition();
    }
    return false;
}

bool Move(const Command& command) {
    return ChangePath(command, PathTriple::Position);
}
bool Resize(const Command& command) {
    return ChangePath(command, PathTriple::Size);
}
bool Rotate(const Command& command) {
    return ChangePath(command, PathTriple::Rotation);
}

constexpr EffectRow Rows[] = {
    {command::Move, Move},
    {command::Resize, Resize},
    {command::Rotate, Rotate},
};

} // namespace

const std::span<const EffectRow> PathEffects = Rows;

} // namespace ambrel
