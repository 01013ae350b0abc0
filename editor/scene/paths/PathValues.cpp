#include "editor/scene/paths/PathValues.h"

#include "engine/actors/Actor.h"

namespace ambrel {

bool IsMotionless(const StepPath& path) {
    return path.IsConstant(PathTriple::Position);
}

namespace {

bool IsPlacedElsewhere(const StepPath& path, int point) {
    for (int other = 0; other < path.PointCount(); ++other) {
        if (other != point && path.GetPointEvent(other)->keyed & property::Position) return true;
    }
    return false;
}

void LeadOn(StepPath& path, int end, int first, int second) {
    if (path.GetPointEvent(end)->keyed & property::Position) return;
    const Vector3 from = path.GetPosition(first);
    path.SetPosition(end, from + (from - path.GetPosition(second)));
}

} // namespace

void SetPathValue(StepPath& path, int point, PathTriple triple, const Vector3& value) {
    if (!path.HasPoint(point) || !path.Has(triple)) return;
    if (triple == PathTriple::Position && IsMotionless(path) && !IsPlacedElsewhere(path, point)) {
        path.MovePathToPoint(point, value);
        path.Key(point, triple);
        return;
    }
    path.Key(point, triple);
    path.Set(triple, point, value);
    if (triple == PathTriple::Position) RecalculatePath(path);
}

void RecalculatePath(StepPath& path) {
    const int last = path.GetLastPointIndex();
    // The positions depend on each other, so they are calculated several times. Each time, they become more
    // exact. After this number of times, there is no visible difference any more.
    constexpr int Steps = 8;
    for (int step = 0; step < Steps; ++step) {
        path.EvaluateStepPath(property::Position);
        LeadOn(path, 0, 1, 2);
        LeadOn(path, last, last - 1, last - 2);
    }
    path.RecalculateTimes(false);
}

void MoveRestartCommand(Program& from, Program& to, const Actor& actor) {
    for (int i = 0; &from != &to && i < from.Count();) {
        const Command command = *from.GetCommandPtr(i);
        if (command.Is(command::RestartPath) && command.Text(CommandField::ActorName) == actor.Name()) {
            from.RemoveCommand(i);
            to.InsertCommand(to.Count(), command);
        } else {
            ++i;
        }
    }
}

} // namespace ambrel
