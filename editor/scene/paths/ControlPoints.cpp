#include "editor/scene/paths/ControlPoints.h"

#include "editor/Editor.h"
#include "editor/bars/ActorTimes.h"
#include "editor/bars/PropertyBars.h"
#include "editor/bars/TimeLineBar.h"
#include "editor/scene/CopyNames.h"
#include "editor/scene/Selection.h"
#include "editor/scene/paths/PathChange.h"
#include "editor/scene/paths/PathValues.h"
#include "editor/scene/paths/PathViewObject.h"
#include "editor/scene/undo/UndoHistory.h"
#include "editor/windows/ScriptEvents.h"
#include "engine/actors/Actor.h"
#include "engine/gui/base/MessageQueue.h"
#include "engine/gui/controls/requesters/RequesterClass.h"
#include "engine/path/StepPath.h"
#include "engine/presentation/Vision.h"
#include "engine/presentation/playing/PlaySession.h"

#include <algorithm>

namespace ambrel {

namespace {

/// Returns the point that follows `a` and `b` on a straight line, at the same distance.
Vector3 After(const Vector3& a, const Vector3& b) {
    return b + (b - a);
}
Vector3 Midway(const Vector3& a, const Vector3& b) {
    return (a + b) / 2;
}

/// Adds a control point after `selected`, which must be at the start or the end of the path.
void InsertAtEnd(StepPath& path, int selected, bool shareTime) {
    const bool last = selected == path.GetLastPointIndex();
    const int first = last ? selected - 1 : selected, second = first + 1;
    const auto rule = last ? After : Midway;
    // The actor's movement ends at the last but one control point. If this one is selected, the movement will
    // end at the new control point. Give it the size and rotation of the selected one.
    const bool behindTheEnd = selected == path.GetLastPointIndex() - 1;
    Vector3 values[4];
    constexpr PathTriple Triples[] = {PathTriple::Position, PathTriple::Size, PathTriple::Rotation,
                                      PathTriple::LocalPosition};
    for (size_t i = 0; i < std::size(Triples); ++i) {
        const Vector3 from = path.Get(Triples[i], first);
        values[i] = behindTheEnd && i > 0 ? from : rule(from, path.Get(Triples[i], second));
    }
    path.InsertPoint(selected + 1, values[0], shareTime);
    for (size_t i = 1; i < std::size(Triples); ++i) path.Set(Triples[i], selected + 1, values[i]);
}

void MoveRestartCommand(StepPath& path, int from, int to, const Actor& actor) {
    MoveRestartCommand(path.GetPointEvent(from)->program, path.GetPointEvent(to)->program, actor);
}

/// Returns a function for ActorTimes::ChangePoints(), which must be called when a control point is added
/// after `selected`. If it is added at the end, the others keep their numbers.
auto OldIndexIfAdded(const StepPath& path, int selected) {
    const bool isAtEnd = selected >= path.GetLastPointIndex() - 1;
    return [=](int point) { return point <= selected || isAtEnd ? point : point - 1; };
}

/// Sets the appearance and other properties of a control point that was just added. Returns its index.
int FinishAdding(StepPath& path, int point, bool lockPosition, const Actor& actor) {
    // Copy the appearance from the previous control point. RecalculatePath() does not calculate all of its
    // values, e.g. not the speed of an animation.
    path.GetPointEvent(point)->states = path.GetPointEvent(point - 1)->states;
    const int end = path.GetLastPointIndex() - 1;
    if (point >= end) MoveRestartCommand(path, end - 1, end, actor);
    if (lockPosition) path.Key(point, PathTriple::Position);
    RecalculatePath(path);
    return point;
}

} // namespace

void RenumberPointScripts(Editor& editor, const Actor& actor, const std::function<int(int point)>& oldIndex) {
    Vision& presentation = *editor.presentation;
    const auto groupOf = [&actor](const char* name) {
        return ScriptName({actor.homeScene->GetName(), actor.Name(), name});
    };
    const WString points = groupOf("Control Point"), removed = groupOf("Removed Control Point");
    const ScriptTexts scripts = ScriptsOf(presentation.scripts, points);
    if (scripts.empty()) return;
    // There may also be scripts for points that the path had before, and may have again.
    int last = actor.FirstPath()->GetLastPointIndex();
    for (const auto& [name, text] : scripts) last = std::max(last, EventOfScript(name).point.ToInt());
    const auto nameOf = [](const WString& group, int point) {
        return group + u"." + ScriptName({WString(point)});
    };
    std::map<WString, WString> names;
    for (int point = 1; point <= last + 1; ++point)
        names.try_emplace(nameOf(points, oldIndex(point)), nameOf(points, point));
    // Actions that ran the script of a removed point must not find another one later.
    for (int point = 1; point <= last; ++point)
        names.try_emplace(nameOf(points, point), nameOf(removed, point));
    const auto renumber = [&] {
        presentation.RenameScripts(names);
        presentation.scripts.RemoveScriptsOf(removed);
    };
    editor.undo->Change("Undo Change Scripts", renumber, UndoHistory::Step::WithPrevious);
}

const StepPath* ControlPoints::FindExtendablePath() const {
    const StepPath* path = editor_.selection->Current().GetStepPath();
    if (!path || path->PointCount() < MaxControlPoints) return path;
    DoRequester("Error", "You have the maximum number of control points in\nthis path already.");
    return nullptr;
}

void ControlPoints::ChangeControlPoints(const std::function<int(StepPath&, const Actor&)>& change,
                                        const std::function<int(int point)>& oldIndex) {
    Selection& selection = *editor_.selection;
    Actor& actor = *selection.CurrentActor();
    editor_.undo->StorePathBeforeChange();
    int point = 0;
    {
        const PathChange whole(editor_, actor);
        ActorTimes(actor).ChangePoints([&] { point = change(*actor.FirstPath(), actor); }, oldIndex);
    }
    selection.EditActorPathClicked(point, selection.currentIndex);
    RenumberPointScripts(editor_, actor, oldIndex);
    SendGUIMessage(editor_.bars->timeLine.get(), nullptr, MSG_SELECTION);
}

void ControlPoints::AddControlPoint(bool lockPosition, bool shareTime) {
    const StepPath* path = FindExtendablePath();
    const int selected = editor_.pathView->GetSelectedPoint();
    if (!path || !path->HasPoint(selected)) return;
    const auto add = [=](StepPath& path, const Actor& actor) {
        const bool splits = selected >= 1 && selected < path.GetLastPointIndex() - 1;
        if (splits) {
            std::vector<double> middle(path.DimensionCount());
            path.Curve().EvaluateSegmentMiddle(selected, middle.data());
            path.InsertPoint(selected + 1, {middle[0], middle[1], middle[2]}, shareTime);
            path.SetPointValues(selected + 1, middle.data());
        } else {
            InsertAtEnd(path, selected, shareTime);
        }
        // Lock the position of a control point that was added after the end of the path. Otherwise, its
        // position would be calculated from the other control points, and it would move back.
        return FinishAdding(path, selected + 1, lockPosition || !splits, actor);
    };
    ChangeControlPoints(add, OldIndexIfAdded(*path, selected));
}

void ControlPoints::InsertControlPointAt(double x, double y) {
    const StepPath* path = FindExtendablePath();
    const int selected = editor_.pathView->GetSelectedPoint();
    if (!path || !path->HasPoint(selected)) return;
    // In a reduced scene, the mouse can be between two pixels of the canvas.
    x = RoundCoordinate(x);
    y = RoundCoordinate(y);
    const auto insert = [=](StepPath& path, const Actor& actor) {
        std::vector<double> values(path.DimensionCount());
        path.GetPointValues(selected, values.data());
        values[0] = x;
        values[1] = y;
        path.InsertPoint(selected + 1, {x, y, values[2]}, true);
        path.SetPointValues(selected + 1, values.data());
        return FinishAdding(path, selected + 1, true, actor);
    };
    ChangeControlPoints(insert, OldIndexIfAdded(*path, selected));
}

void ControlPoints::DeleteControlPoint() {
    const StepPath* path = editor_.selection->Current().GetStepPath();
    const int point = editor_.selection->Current().GetEditPointIndex();
    // The first and the last control point only shape the curve and cannot be deleted.
    if (!path || point < 1 || point >= path->GetLastPointIndex() || path->PointCount() <= Spline::MinPoints)
        return;
    const auto remove = [point](StepPath& path, const Actor& actor) {
        if (point == path.GetLastPointIndex() - 1) MoveRestartCommand(path, point, point - 1, actor);
        path.RemovePoint(point);
        RecalculatePath(path);
        return std::min(point, path.GetLastPointIndex());
    };
    ChangeControlPoints(remove, ActorTimes::OldIndexIfRemoved(point));
}

void ControlPoints::AlignControlPoints(int reference, int other, bool alignX, bool alignY) {
    StepPath* path = editor_.selection->Current().GetStepPath();
    if (!path || !path->HasPoint(reference) || editor_.selection->CurrentActor()->positionLocked) return;
    int first = 0, last = path->GetLastPointIndex();
    if (other != AllPoints) {
        if (!path->HasPoint(other) || other == reference) return;
        first = std::min(reference, other);
        last = std::max(reference, other);
    }
    editor_.undo->StorePathBeforeChange();
    const PathChange change(editor_, *editor_.selection->CurrentActor());
    const Vector3 place = path->GetPosition(reference);
    for (int point = first; point <= last; ++point) {
        path->SetPosition(point,
                          {alignX ? place.x : COORD_UNSET, alignY ? place.y : COORD_UNSET, COORD_UNSET});
        path->Key(point, PathTriple::Position);
    }
    RecalculatePath(*path);
}

void ControlPoints::MoveControlPoint(double dx, double dy) {
    Selection& selection = *editor_.selection;
    StepPath* path = selection.Current().GetStepPath();
    const int point = selection.Current().GetEditPointIndex();
    if (!path || point < 0 || selection.CurrentActor()->positionLocked) return;
    editor_.undo->AddPathUndoForProperty(property::Position);
    const PathChange change(editor_, *selection.CurrentActor());
    SetPathValue(*path, point, PathTriple::Position, path->GetPosition(point) + Vector3{dx, dy, 0});
}

void ControlPoints::ReversePath() {
    const StepPath* path = editor_.selection->Current().GetStepPath();
    if (!path) return;
    const int last = path->GetLastPointIndex();
    const auto reverse = [this, last](StepPath& path, const Actor& actor) {
        path.ReversePoints(0, last);
        MoveRestartCommand(path, 1, last - 1, actor);
        return last - editor_.pathView->GetSelectedPoint();
    };
    ChangeControlPoints(reverse, [last](int point) { return point < last ? last - point : point; });
}

void ControlPoints::SelectNeighbourPoint(int step, bool alsoStill) {
    Selection& selection = *editor_.selection;
    const auto takesPart = [&](const EditActorInfo& record) {
        const StepPath* path = record.GetStepPath();
        return path && (alsoStill || editor_.bars->IsPathPageOpen() || !IsMotionless(*path));
    };
    const auto& records = selection.editActors;
    const auto any = std::ranges::find_if(records, takesPart);
    if (any == records.end()) return;
    const EditActorInfo& leading = takesPart(selection.Current()) ? selection.Current() : *any;
    const int point =
        std::clamp(leading.GetControlPointIndex() + step, 0, leading.GetStepPath()->GetLastPointIndex());
    for (int record = 0; record < static_cast<int>(records.size()); ++record)
        if (takesPart(records[record])) selection.EditActorPathClicked(point, record);
}

void ControlPoints::SelectPoint(int point) {
    for (int record = 0; record < static_cast<int>(editor_.selection->editActors.size()); ++record)
        editor_.selection->EditActorPathClicked(point, record);
}

} // namespace ambrel
