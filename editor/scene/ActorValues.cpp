#include "editor/scene/ActorValues.h"

#include "editor/Editor.h"
#include "editor/bars/MovementBar.h"
#include "editor/bars/PropertyBars.h"
#include "editor/scene/PathValues.h"
#include "editor/scene/Selection.h"
#include "editor/scene/UndoHistory.h"
#include "editor/scene/WrappedText.h"
#include "engine/actors/Actor.h"
#include "engine/gui/base/GObject.h"
#include "engine/gui/graphic/ThreeDeeObject.h"
#include "engine/presentation/VisionChapter.h"

#include <algorithm>
#include <vector>

namespace ambrel {

namespace {

constexpr double DegreesToRadians = 0.0174533;

double Snapped(double value, int grid) {
    return IsUnset(value) || grid < 1 ? value : RoundCoordinate(value / grid) * static_cast<double>(grid);
}

/// Drops the components that the object has already.
void KeepChanges(Rect& place, const Rect& present) {
    for (const auto part : {&Rect::x, &Rect::y, &Rect::z, &Rect::width, &Rect::height, &Rect::depth}) {
        if (NearlyEqual(RoundCoordinate(place.*part), present.*part)) place.*part = COORD_UNSET;
    }
}

Vector3 CentreOf(const Rect& place) {
    return {place.x + place.width * 0.5, place.y + place.height * 0.5, COORD_UNSET};
}

/// A point's look may show the actor larger than its size there.
Vector3 SizeWithoutScale(const Rect& place, const PointEvent& event) {
    const Vector3 scale = event.states.front().scale;
    return {scale.x > 0 ? place.width / scale.x : place.width,
            scale.y > 0 ? place.height / scale.y : place.height, COORD_UNSET};
}

double SmallerSide(const Vector3& size) {
    return std::min(size.x, size.y);
}

} // namespace

// --- With the mouse ---

void ActorValues::SetActorObjectRect(GObject& object, const Rect& place, int record, bool updateFrame,
                                     bool ignoreMoveLock) {
    EditActorInfo& info = editor_.selection->editActors[record];
    if (!info.actor) return;
    Rect wanted = place;
    KeepChanges(wanted, object.GetPlacement());
    const bool resized = !IsUnset(wanted.width) || !IsUnset(wanted.height);
    if (editor_.prefs.useGrid && !resized) {
        wanted.x = Snapped(wanted.x, editor_.prefs.gridX);
        wanted.y = Snapped(wanted.y, editor_.prefs.gridY);
        KeepChanges(wanted, object.GetPlacement());
    }
    if (info.actor->positionLocked && !ignoreMoveLock) wanted.x = wanted.y = wanted.z = COORD_UNSET;
    if (info.actor->sizeLocked) wanted.width = wanted.height = wanted.depth = COORD_UNSET;
    if (wanted == Rect()) return;
    StepPath* path = info.GetStepPath();
    const bool wraps = path && resized && WrappedText(*info.actor);
    if (wraps && IsUnset(wanted.width)) return editor_.selection->SetSelectBox(record);

    editor_.undo->StorePathOnce();
    editor_.SetSceneModified(true);
    if (wraps) return SizeWrappedText(object.GetPlacement(), wanted, record);
    object.Resize(wanted);
    if (path && resized) {
        UpdateActorResize(object.GetPlacement(), true, record);
    } else if (path) {
        Vector3 centre = CentreOf(object.GetPlacement());
        centre.z = wanted.z;
        SetPathValue(*path, info.GetEditPointIndex(), PathTriple::Position, centre);
    }
    if (updateFrame) editor_.selection->SetSelectBox(record);
}

/// Its lines say how high it is. Its top stays where it is.
void ActorValues::SizeWrappedText(Rect place, const Rect& wanted, int record) {
    const EditActorInfo& info = editor_.selection->editActors[record];
    const PointEvent* event = info.EditPointEvent();
    if (!event) return;
    StepPath& path = *info.GetStepPath();
    const int point = info.GetEditPointIndex();
    const Vector3 before = path.GetSize(point);
    SetSize(record, SizeWithoutScale(wanted, *event));
    const Vector3 after = path.GetSize(point);
    if (!IsUnset(wanted.x)) place.x = wanted.x;
    place.width *= after.x / before.x;
    place.height *= after.y / before.y;
    CentrePathPointOnGObject(path, point, place);
    editor_.selection->EditActorUpdateLook(record);
}

void ActorValues::UpdateActorResize(const Rect& objectRect, bool markSize, int record) {
    const EditActorInfo& info = editor_.selection->editActors[record];
    StepPath* path = info.GetStepPath();
    const PointEvent* event = info.EditPointEvent();
    if (!path || !event) return;
    const int point = info.GetEditPointIndex();
    CentrePathPointOnGObject(*path, point, objectRect);
    if (!markSize) return;
    SetSize(record, SizeWithoutScale(objectRect, *event));
    if (info.actor->TypeCode() == ActorTypeCode::Threed) editor_.selection->EditActorUpdateLook(record);
}

void ActorValues::SetSize(int record, const Vector3& size) {
    const EditActorInfo& info = editor_.selection->editActors[record];
    StepPath& path = *info.GetStepPath();
    const int point = info.GetEditPointIndex();
    if (TextObject* text = WrappedText(*info.actor)) return WrapToWidth(*text, path, point, size.x);
    const double before = SmallerSide(path.GetSize(point));
    SetPathValue(path, point, PathTriple::Size, size);
    const auto* model = dynamic_cast<const ThreeDeeObject*>(info.Object());
    if (!model || !path.Has(PathTriple::LocalPosition)) return;

    constexpr double HalfModel = 100; // its distance counts from its middle
    constexpr double Farthest = 900;  // it vanishes a little beyond
    const Vector3 present = path.GetSize(point);
    const double after = SmallerSide(present);
    const double distance = path.GetLocalPosition(point).z;
    if (before <= 0 || after <= 0 || before == after || IsUnset(distance)) return;
    double depth = HalfModel + (distance - HalfModel) * before / after;
    // How far it would have gone before, nobody knows any more.
    const double fit = model->FitDistance(present.x, present.y);
    if (distance >= Farthest && !IsUnset(fit)) depth = fit;
    SetPathValue(path, point, PathTriple::LocalPosition,
                 {COORD_UNSET, COORD_UNSET, std::min(depth, Farthest)});
}

void ActorValues::CentrePathPointOnGObject(StepPath& path, int point, const Rect& objectRect) {
    SetPathValue(path, std::clamp(point, 1, path.GetLastPointIndex() - 1), PathTriple::Position,
                 CentreOf(objectRect));
}

void ActorValues::ChangeValue(int record, PathTriple triple, const Vector3& value) {
    const EditActorInfo& info = editor_.selection->editActors[record];
    if (triple == PathTriple::Size)
        SetSize(record, value);
    else
        SetPathValue(*info.GetStepPath(), info.GetEditPointIndex(), triple, value);
    editor_.selection->EditActorUpdateLook(record);
    editor_.SetSceneModified(true);
}

void ActorValues::UpdateActorRotate(double dx, double dy, double angleZ, int record) {
    const EditActorInfo& info = editor_.selection->editActors[record];
    const StepPath* path = info.GetStepPath();
    if (!path || !path->Has(PathTriple::Rotation) || !info.EditPointEvent()) return;
    editor_.undo->StorePathOnce();
    Vector3 angles = path->GetRotation(info.GetEditPointIndex());
    if (!IsUnset(dx)) angles.x += dx * DegreesToRadians;
    if (!IsUnset(dy)) angles.y += dy * DegreesToRadians;
    if (!IsUnset(angleZ)) angles.z = angleZ;
    ChangeValue(record, PathTriple::Rotation, angles);
}

void ActorValues::UpdateActorLocalPos(double dx, double dy, double dz, int record) {
    const EditActorInfo& info = editor_.selection->editActors[record];
    const StepPath* path = info.GetStepPath();
    if (!path || !path->Has(PathTriple::LocalPosition) || !info.EditPointEvent()) return;
    editor_.undo->StorePathOnce();
    Vector3 offset = path->GetLocalPosition(info.GetEditPointIndex());
    offset += Vector3{dx, dy, dz};
    ChangeValue(record, PathTriple::LocalPosition, offset);
}

// --- As numbers ---

void ActorValues::SetPart(PathTriple triple, double Vector3::*part, double value) {
    if (IsUnset(value)) return;
    const auto& records = editor_.selection->editActors;
    std::vector<int> changing;
    for (int record = 0; record < static_cast<int>(records.size()); ++record) {
        const EditActorInfo& info = records[record];
        const StepPath* path = info.GetStepPath();
        if (!path || !path->Has(triple) || !info.EditPointEvent()) continue;
        if (triple == PathTriple::Position && info.actor->positionLocked) continue;
        if (path->Get(triple, info.GetEditPointIndex()).*part != value) changing.push_back(record);
    }
    if (changing.empty()) return;
    editor_.undo->StorePathFor(PropertyOf(triple));
    Vector3 change{COORD_UNSET, COORD_UNSET, COORD_UNSET};
    change.*part = value;
    for (const int record : changing) ChangeValue(record, triple, change);
}

void ActorValues::EditActorSetX(double x) {
    SetPart(PathTriple::Position, &Vector3::x, x);
}
void ActorValues::EditActorSetY(double y) {
    SetPart(PathTriple::Position, &Vector3::y, y);
}
void ActorValues::EditActorSetZ(double z) {
    SetPart(PathTriple::Position, &Vector3::z, z);
}
void ActorValues::EditActorSetW(double width) {
    SetPart(PathTriple::Size, &Vector3::x, width);
}
void ActorValues::EditActorSetH(double height) {
    SetPart(PathTriple::Size, &Vector3::y, height);
}
void ActorValues::EditActorSetD(double depth) {
    SetPart(PathTriple::Size, &Vector3::z, depth);
}
void ActorValues::EditActorSetXRot(double angle) {
    SetPart(PathTriple::Rotation, &Vector3::x, angle);
}
void ActorValues::EditActorSetYRot(double angle) {
    SetPart(PathTriple::Rotation, &Vector3::y, angle);
}
void ActorValues::EditActorSetZRot(double angle) {
    SetPart(PathTriple::Rotation, &Vector3::z, angle);
}
void ActorValues::EditActorLocX(double x) {
    SetPart(PathTriple::LocalPosition, &Vector3::x, x);
}
void ActorValues::EditActorLocY(double y) {
    SetPart(PathTriple::LocalPosition, &Vector3::y, y);
}
void ActorValues::EditActorLocZ(double z) {
    SetPart(PathTriple::LocalPosition, &Vector3::z, z);
}

void ActorValues::MoveInDepth(const std::function<double(double)>& depth, bool allPoints) {
    Selection& selection = *editor_.selection;
    if (!editor_.currentChapter || !selection.CurrentActor()) return;
    editor_.undo->StorePathFor(property::Position);
    for (int record = 0; record < static_cast<int>(selection.editActors.size()); ++record) {
        const EditActorInfo& info = selection.editActors[record];
        StepPath* path = info.GetStepPath();
        if (!path || !info.EditPointEvent()) continue;
        const Vector3 present = path->GetPosition(info.GetEditPointIndex());
        if (IsUnset(present.z)) continue;
        const double z = depth(present.z);
        if (allPoints) {
            path->MovePointRange(0, path->GetLastPointIndex(), {0, 0, z - present.z});
            selection.EditActorUpdateLook(record);
        } else {
            ChangeValue(record, PathTriple::Position, {COORD_UNSET, COORD_UNSET, z});
        }
    }
    editor_.SetSceneModified(true);
}

void ActorValues::EditActorMoveZ(double dz, bool allPoints) {
    if (!IsUnset(dz)) MoveInDepth([dz](double z) { return z + dz; }, allPoints);
}

void ActorValues::EditActorMoveZToFront() {
    if (!editor_.currentChapter) return;
    const double front = editor_.currentChapter->FindHighestZ() + 1;
    MoveInDepth([front](double) { return front; }, true);
}

void ActorValues::EditActorMoveZToBack() {
    if (!editor_.currentChapter) return;
    const double back = editor_.currentChapter->FindLowestZ() - 1;
    MoveInDepth([back](double) { return back; }, true);
}

void ActorValues::EditActorChangeControlPointElasticity(double elasticity) {
    StepPath* path = editor_.selection->Current().GetStepPath();
    if (!path) return;
    editor_.undo->StorePathFor(pathproperty::Elasticity);
    path->SetElasticity(static_cast<float>(elasticity));
    editor_.SetSceneModified(true);
    editor_.bars->movement->Fill();
}

} // namespace ambrel
