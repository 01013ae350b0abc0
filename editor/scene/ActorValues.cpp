#include "editor/scene/ActorValues.h"

#include "editor/Editor.h"
#include "editor/bars/ButtonBar.h"
#include "editor/bars/PropertyBars.h"
#include "editor/scene/Selection.h"
#include "editor/scene/WrappedText.h"
#include "editor/scene/paths/PathChange.h"
#include "editor/scene/paths/PathValues.h"
#include "editor/scene/undo/UndoHistory.h"
#include "engine/actors/TextActor.h"
#include "engine/gui/base/GObject.h"
#include "engine/gui/graphic/ThreeDeeObject.h"
#include "engine/path/DrawnDepth.h"
#include "engine/presentation/Vision.h"
#include "engine/presentation/VisionChapter.h"

#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

namespace ambrel {

namespace {

constexpr double DegreesToRadians = 0.0174533;

bool IsLocked(const EditActorInfo& record, PathTriple triple) {
    return (triple == PathTriple::Position && record.actor->positionLocked) ||
           (triple == PathTriple::Size && record.actor->sizeLocked);
}

/// True if a new size at one control point also changes the sizes at all others. This is so for texts whose
/// letters are stretched, unless the author has opened the page Path.
bool SizesWholePath(const Editor& editor, const Actor& actor) {
    if (actor.TypeCode() != ActorTypeCode::Text || editor.bars->IsPathPageOpen()) return false;
    const TextObject* text = static_cast<const TextActor&>(actor).GetTextObject();
    return text && text->GetTextFitMode() == TextObject::Fit::TextToBox;
}

/// Gives the actor the size `size` at one control point of its path, and changes the sizes at all others by
/// the same factor. Unset components have no effect.
void ScaleSizesTo(StepPath& path, int point, const Vector3& size) {
    const Vector3 present = path.GetSize(point);
    const auto factor = [](double wanted, double present) {
        return IsUnset(wanted) || present <= 0 ? 1 : wanted / present;
    };
    path.ScaleSizes({factor(size.x, present.x), factor(size.y, present.y), factor(size.z, present.z)},
                    {0.5, 0.5, 0.5});
}

/// Returns the new distance of a 3D model from the viewer when the actor's size changes from `before` to
/// `after`. The model then fills the same part of the actor.
double DistanceFor(const ThreeDeeObject& model, double distance, const Vector3& before,
                   const Vector3& after) {
    const double filled = model.DistanceToFitModel(before.x, before.y),
                 fills = model.DistanceToFitModel(after.x, after.y);
    if (IsUnset(distance) || IsUnset(filled) || IsUnset(fills) || filled <= 0) return distance;
    // Older versions stored this distance for all models that must be even farther away to fit into the
    // actor. For such a model, return the distance at which it fits.
    constexpr double formerLimit = 900;
    return distance == formerLimit ? fills : distance * fills / filled;
}

} // namespace

// --- Position and size ---

Rect ActorValues::ActorRect(int record) const {
    const EditActorInfo& info = editor_.selection->editActors[record];
    const StepPath* path = info.GetStepPath();
    const PointEvent* event = info.EditedPointEvent();
    if (!info.Object() || !event) return {};
    Vector3 size{info.Object()->GetWidth(), info.Object()->GetHeight(), 0};
    const int point = info.GetEditPointIndex();
    if (path->Has(PathTriple::Size)) (size = path->GetSize(point)) *= event->states.front().scale;
    const Vector3 centre = path->GetPosition(point);
    return {centre.x - size.x / 2, centre.y - size.y / 2, size.x, size.y};
}

bool ActorValues::MayMoveTo(int record, const Rect& place) const {
    const EditActorInfo& info = editor_.selection->editActors[record];
    const bool sizes = !IsUnset(place.width) || !IsUnset(place.height);
    return info.Object() && info.EditedPointEvent() &&
           !IsLocked(info, sizes ? PathTriple::Size : PathTriple::Position);
}

bool ActorValues::MovesAllControlPoints(const StepPath& path) const {
    return !editor_.bars->IsPathPageOpen() &&
           (editor_.selection->editActors.size() > 1 || IsMotionless(path));
}

void ActorValues::MoveTo(int record, const Vector3& centre, bool wholePath) {
    const EditActorInfo& info = editor_.selection->editActors[record];
    StepPath& path = *info.GetStepPath();
    const int point = info.GetEditPointIndex();
    if (wholePath) path.MovePathToPoint(point, centre);
    if (!wholePath || IsMotionless(path)) SetPathValue(path, point, PathTriple::Position, centre);
}

void ActorValues::SetActorRect(int record, const Rect& place, const Vector3& fixed, bool wholePath) {
    if (!MayMoveTo(record, place)) return;
    const EditActorInfo& info = editor_.selection->editActors[record];
    const PathChange change(editor_, *info.actor);
    Rect wanted = ActorRect(record);
    const double width = wanted.width, height = wanted.height;
    wholePath = (wholePath && !editor_.bars->IsPathPageOpen()) || MovesAllControlPoints(*info.GetStepPath());
    for (const auto part : {&Rect::x, &Rect::y, &Rect::width, &Rect::height})
        if (!IsUnset(place.*part)) wanted.*part = place.*part;
    if (wanted.width != width || wanted.height != height) {
        // Factors by which the actor is enlarged at this control point. Its size on the screen is the size
        // stored in the path, multiplied by them.
        const Vector3 scale = info.EditedPointEvent()->states.front().scale;
        const auto size = [](double wanted, double present, double scale) {
            return wanted == present ? COORD_UNSET : scale > 0 ? wanted / scale : wanted;
        };
        SetSize(record,
                {size(wanted.width, width, scale.x), size(wanted.height, height, scale.y), COORD_UNSET});
        const Rect sized = ActorRect(record);
        wanted.x += (wanted.width - sized.width) * fixed.x;
        wanted.y += (wanted.height - sized.height) * fixed.y;
        wanted.width = sized.width;
        wanted.height = sized.height;
        wholePath |= SizesWholePath(editor_, *info.actor);
    }
    MoveTo(record, {wanted.x + wanted.width / 2, wanted.y + wanted.height / 2, COORD_UNSET}, wholePath);
}

Vector3 ActorValues::NearestGridPosition(const Vector3& place) const {
    const EditorPrefs& prefs = editor_.prefs;
    const auto snapped = [](double value, int grid) {
        return IsUnset(value) || grid < 1 ? value : RoundCoordinate(value / grid) * double(grid);
    };
    if (!prefs.useGrid) return place;
    return {snapped(place.x, prefs.gridX), snapped(place.y, prefs.gridY), place.z};
}

void ActorValues::MoveAndResize(int record, const Rect& place, bool wholePath) {
    const Rect present = ActorRect(record);
    Rect wanted = place;
    for (const auto part : {&Rect::x, &Rect::y, &Rect::width, &Rect::height})
        if (NearlyEqual(place.*part, present.*part)) wanted.*part = COORD_UNSET;
    if (wanted == Rect() || !MayMoveTo(record, wanted)) return;
    editor_.undo->AddPathUndoForGesture();
    SetActorRect(record, wanted, {}, wholePath);
}

void ActorValues::SetSize(int record, const Vector3& size) {
    const EditActorInfo& info = editor_.selection->editActors[record];
    StepPath& path = *info.GetStepPath();
    const int point = info.GetEditPointIndex();
    if (info.actor->TypeCode() == ActorTypeCode::Button)
        editor_.bars->button->UseAsModel(static_cast<const ButtonActor&>(*info.actor));
    if (TextObject* text = FindWrappedText(*info.actor)) return WrapToWidth(*text, path, point, size.x);
    if (SizesWholePath(editor_, *info.actor)) return ScaleSizesTo(path, point, size);
    const bool wholePath =
        !editor_.bars->IsPathPageOpen() && IsMotionless(path) && path.IsConstant(PathTriple::Size);
    const Vector3 before = path.GetSize(point);
    SetPathValue(path, point, PathTriple::Size, size);
    const Vector3 after = path.GetSize(point);
    if (wholePath) path.SetSizeRange(0, path.GetLastPointIndex(), after);
    const auto* model = dynamic_cast<const ThreeDeeObject*>(info.Object());
    if (!model || !path.Has(PathTriple::LocalPosition) || before == after) return;
    path.Key(point, PathTriple::LocalPosition);
    const int first = wholePath ? 0 : point, last = wholePath ? path.GetLastPointIndex() : point;
    for (int each = first; each <= last; ++each) {
        const double distance = path.GetLocalPosition(each).z;
        path.SetLocalPosition(each, {COORD_UNSET, COORD_UNSET, DistanceFor(*model, distance, before, after)});
    }
}

void ActorValues::ChangeActorValue(int record, PathTriple triple, const Vector3& value) {
    const EditActorInfo& info = editor_.selection->editActors[record];
    const PathChange change(editor_, *info.actor);
    if (triple == PathTriple::Size)
        SetSize(record, value);
    else if (triple == PathTriple::Position)
        MoveTo(record, value, MovesAllControlPoints(*info.GetStepPath()));
    else
        SetPathValue(*info.GetStepPath(), info.GetEditPointIndex(), triple, value);
}

void ActorValues::UpdateActorRotate(double dx, double dy, double angleZ, int record) {
    const EditActorInfo& info = editor_.selection->editActors[record];
    const StepPath* path = info.GetStepPath();
    if (!path || !path->Has(PathTriple::Rotation) || !info.EditedPointEvent()) return;
    editor_.undo->AddPathUndoForGesture();
    Vector3 angles = path->GetRotation(info.GetEditPointIndex());
    if (!IsUnset(dx)) angles.x += dx * DegreesToRadians;
    if (!IsUnset(dy)) angles.y += dy * DegreesToRadians;
    if (!IsUnset(angleZ)) angles.z = angleZ;
    ChangeActorValue(record, PathTriple::Rotation, angles);
}

void ActorValues::UpdateActorLocalPos(double dx, double dy, double dz, int record) {
    const EditActorInfo& info = editor_.selection->editActors[record];
    const StepPath* path = info.GetStepPath();
    if (!path || !path->Has(PathTriple::LocalPosition) || !info.EditedPointEvent()) return;
    editor_.undo->AddPathUndoForGesture();
    Vector3 offset = path->GetLocalPosition(info.GetEditPointIndex());
    offset += Vector3{dx, dy, dz};
    ChangeActorValue(record, PathTriple::LocalPosition, offset);
}

// --- Setting single values ---

void ActorValues::ChangeVectorComponent(PathTriple triple, double Vector3::*part,
                                        const std::function<double(double)>& newValue) {
    const auto& records = editor_.selection->editActors;
    std::vector<std::pair<int, Vector3>> changes;
    for (int record = 0; record < static_cast<int>(records.size()); ++record) {
        const EditActorInfo& info = records[record];
        const StepPath* path = info.GetStepPath();
        if (!path || !path->Has(triple) || !info.EditedPointEvent()) continue;
        if (IsLocked(info, triple)) continue;
        const double present = path->Get(triple, info.GetEditPointIndex()).*part, value = newValue(present);
        if (value == present) continue;
        changes.push_back({record, {COORD_UNSET, COORD_UNSET, COORD_UNSET}});
        changes.back().second.*part = value;
    }
    if (changes.empty()) return;
    editor_.undo->AddPathUndoForProperty(PropertyFlagOf(triple));
    for (const auto& [record, value] : changes) ChangeActorValue(record, triple, value);
}

void ActorValues::SetVectorComponent(PathTriple triple, double Vector3::*part, double value) {
    if (!IsUnset(value)) ChangeVectorComponent(triple, part, [value](double) { return value; });
}

void ActorValues::EditActorSetX(double x) {
    SetVectorComponent(PathTriple::Position, &Vector3::x, x);
}
void ActorValues::EditActorSetY(double y) {
    SetVectorComponent(PathTriple::Position, &Vector3::y, y);
}
void ActorValues::EditActorSetZ(double z) {
    SetVectorComponent(PathTriple::Position, &Vector3::z, z);
}
void ActorValues::EditActorSetW(double width) {
    SetVectorComponent(PathTriple::Size, &Vector3::x, width);
}
void ActorValues::EditActorSetH(double height) {
    SetVectorComponent(PathTriple::Size, &Vector3::y, height);
}
void ActorValues::EditActorSetD(double depth) {
    SetVectorComponent(PathTriple::Size, &Vector3::z, depth);
}
void ActorValues::EditActorSetXRot(double angle) {
    SetVectorComponent(PathTriple::Rotation, &Vector3::x, angle);
}
void ActorValues::EditActorSetYRot(double angle) {
    SetVectorComponent(PathTriple::Rotation, &Vector3::y, angle);
}
void ActorValues::EditActorSetZRot(double angle) {
    SetVectorComponent(PathTriple::Rotation, &Vector3::z, angle);
}
void ActorValues::EditActorLocX(double x) {
    SetVectorComponent(PathTriple::LocalPosition, &Vector3::x, x);
}
void ActorValues::EditActorLocY(double y) {
    SetVectorComponent(PathTriple::LocalPosition, &Vector3::y, y);
}
void ActorValues::EditActorLocZ(double z) {
    SetVectorComponent(PathTriple::LocalPosition, &Vector3::z, z);
}

void ActorValues::MoveInDepth(const std::function<double(const Actor& actor, double depth)>& depth) {
    Selection& selection = *editor_.selection;
    if (!editor_.currentChapter || !selection.CurrentActor()) return;
    editor_.undo->AddPathUndoForProperty(property::Position);
    for (int record = 0; record < static_cast<int>(selection.editActors.size()); ++record) {
        const EditActorInfo& info = selection.editActors[record];
        StepPath* path = info.GetStepPath();
        if (!path || !info.EditedPointEvent()) continue;
        const int point = info.GetEditPointIndex();
        if (IsUnset(path->GetPosition(point).z)) continue;
        const double present = DrawnDepth(*path, point);
        const PathChange change(editor_, *info.actor);
        path->MovePointRange(0, path->GetLastPointIndex(), {0, 0, depth(*info.actor, present) - present});
    }
}

void ActorValues::EditActorMoveZ(double dz, bool allPoints) {
    if (IsUnset(dz)) return;
    if (allPoints) return MoveInDepth([dz](const Actor&, double z) { return z + dz; });
    ChangeVectorComponent(PathTriple::Position, &Vector3::z,
                          [dz](double z) { return IsUnset(z) ? z : z + dz; });
}

std::vector<double> ActorValues::SelectedActorDepths() const {
    std::vector<double> depths;
    for (const EditActorInfo& info : editor_.selection->editActors)
        if (info.EditedPointEvent())
            depths.push_back(DrawnDepth(*info.GetStepPath(), info.GetEditPointIndex()));
    std::ranges::sort(depths);
    depths.erase(std::unique(depths.begin(), depths.end()), depths.end());
    return depths;
}

/// If an actor stays visible in several scenes, it is moved in front of the actors of all scenes, or behind
/// them. This is the distance in depth from these actors. It leaves room for actors that are added later.
constexpr double RoomForOtherScenes = 100;

void ActorValues::EditActorMoveZToFront() {
    if (!editor_.currentChapter) return;
    const std::vector<double> depths = SelectedActorDepths();
    const double front = editor_.currentChapter->FindHighestZ() + 1;
    double frontOfAll = front;
    for (const auto& scene : editor_.presentation->Scenes())
        frontOfAll = std::max(frontOfAll, scene->FindHighestZ() + RoomForOtherScenes);
    const auto depthOf = [&](const Actor& actor, double z) {
        const bool staysOn = actor.persistence != Actor::Persistence::None;
        return (staysOn ? frontOfAll : front) + double(std::ranges::find(depths, z) - depths.begin());
    };
    MoveInDepth(depthOf);
}

void ActorValues::EditActorMoveZToBack() {
    if (!editor_.currentChapter) return;
    const std::vector<double> depths = SelectedActorDepths();
    const double back = editor_.currentChapter->FindLowestZ() - 1;
    double backOfAll = back;
    for (const auto& scene : editor_.presentation->Scenes())
        backOfAll = std::min(backOfAll, scene->FindLowestZ() - RoomForOtherScenes);
    const auto depthOf = [&](const Actor& actor, double z) {
        const bool staysOn = actor.persistence != Actor::Persistence::None;
        return (staysOn ? backOfAll : back) + 1 - double(depths.end() - std::ranges::find(depths, z));
    };
    MoveInDepth(depthOf);
}

void ActorValues::EditActorChangeControlPointElasticity(double elasticity) {
    StepPath* path = editor_.selection->Current().GetStepPath();
    if (!path) return;
    editor_.undo->AddPathUndoForProperty(pathproperty::Elasticity);
    const PathChange change(editor_, *editor_.selection->CurrentActor());
    path->SetElasticity(static_cast<float>(elasticity));
    RecalculatePath(*path);
}

} // namespace ambrel
