#include "engine/actors/Actor.h"
#include "engine/commands/data/PlayState.h"
#include "engine/commands/run/CommandEffects.h"
#include "engine/path/StepPath.h"

namespace ambrel::effect {

namespace {

using enum CommandField;

// Unset where the command names no variable that exists.
double AxisValue(const Command& command, CommandField axis) {
    const WString& name = command.Text(axis);
    const Variable* variable =
        name.IsEmpty() ? nullptr : PlayState::Current().variables.FindVariableByName(name);
    return variable ? variable->GetValue().ToDouble() : COORD_UNSET;
}

/// Changes one triple of every point, axis by axis; an axis that the command leaves unset stays. Done in one
/// pass.
template <typename Change>
bool ChangePoints(const Command& command, PathTriple triple, uint32_t property, Change change) {
    Actor* actor = FindPlayingActor(command.Text(ActorName));
    StepPath* path = actor ? actor->FirstPath() : nullptr;
    if (!path || path->PointCount() < 2) return false;
    const Vector3 value{AxisValue(command, XVariable), AxisValue(command, YVariable),
                        AxisValue(command, ZVariable)};
    const Vector3 start = path->Get(triple, 1);
    const auto axis = [&](double old, double to, double from) {
        return IsUnset(to) ? old : change(old, to, from);
    };
    for (int i = 0; i < path->PointCount(); i++) {
        path->GetPointEvent(i)->keyed |= property;
        const Vector3 old = path->Get(triple, i);
        path->Set(
            triple, i,
            {axis(old.x, value.x, start.x), axis(old.y, value.y, start.y), axis(old.z, value.z, start.z)});
    }
    path->EvaluateAll();
    actor->FollowPath();
    return false;
}

// Absolute values are for the point where the actor starts; the others keep their distance from it.
bool Shift(const Command& command, PathTriple triple, uint32_t property) {
    const bool relative = command.Flag(Relative);
    return ChangePoints(command, triple, property, [&](double old, double value, double start) {
        return old + (relative ? value : value - start);
    });
}

} // namespace

bool Move(const Command& command) {
    return Shift(command, PathTriple::Position, property::Position);
}
bool Resize(const Command& command) {
    return Shift(command, PathTriple::Size, property::Size);
}

bool Rotate(const Command& command) {
    const bool relative = command.Flag(Relative);
    return ChangePoints(
        command, PathTriple::Rotation, property::Rotation,
        [&](double old, double value, double) { return (relative ? old : 0) + value * RadiansPerDegree; });
}

} // namespace ambrel::effect
