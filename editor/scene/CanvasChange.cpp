#include "editor/scene/CanvasChange.h"

#include "editor/Editor.h"
#include "editor/scene/PathValues.h"
#include "editor/scene/Scenes.h"
#include "editor/scene/UndoItems.h"
#include "engine/actors/Actor.h"
#include "engine/actors/Placeholder.h"
#include "engine/presentation/Vision.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace ambrel {

namespace {

Vector3 CanvasOf(const PresentationProperties& properties) {
    return {double(properties.canvasWidth), double(properties.canvasHeight), 0};
}

bool IsNear(double a, double b) {
    return std::abs(a - b) <= 1;
}

/// Whether it lies in the middle of the canvas without moving, and reaches its edges: all of them, or two
/// where it keeps the shape of its picture.
bool IsGround(const Actor& actor, const Vector3& canvas) {
    const StepPath* path = actor.FirstPath();
    const bool mayBe = actor.TypeCode() == ActorTypeCode::Image || actor.TypeCode() == ActorTypeCode::Media;
    if (!mayBe || !path || !path->Has(PathTriple::Size) || !StandsStill(*path)) return false;
    const Vector3 place = path->GetPosition(1), size = path->GetSize(1);
    for (int point = 2; point < path->GetLastPointIndex(); ++point)
        if (path->GetSize(point) != size) return false;
    const bool fits = size.x <= canvas.x + 1 && size.y <= canvas.y + 1;
    return fits && IsNear(place.x, canvas.x / 2) && IsNear(place.y, canvas.y / 2) &&
           (IsNear(size.x, canvas.x) || IsNear(size.y, canvas.y));
}

bool CoversAll(const Actor& ground, const Vector3& canvas) {
    const Vector3 size = ground.FirstPath()->GetSize(1);
    return IsNear(size.x, canvas.x) && IsNear(size.y, canvas.y);
}

/// A picture of the whole canvas as it was when the last scene ended, which then fades, shrinks or flies
/// away.
bool IsTransition(const Actor& actor, const Vector3& canvas) {
    const StepPath* path = actor.FirstPath();
    if (actor.TypeCode() != ActorTypeCode::LastScene || !path || !path->Has(PathTriple::Size)) return false;
    const Vector3 place = path->GetPosition(1);
    return CoversAll(actor, canvas) && IsNear(place.x, canvas.x / 2) && IsNear(place.y, canvas.y / 2);
}

void StretchTransition(StepPath& path, const Vector3& from, const Vector3& to) {
    for (int point = 0; point < path.PointCount(); ++point) {
        const Vector3 place = path.GetPosition(point);
        path.SetPosition(point, {place.x * to.x / from.x, place.y * to.y / from.y, place.z});
    }
    path.ScalePathToSize(1, {to.x, to.y, path.GetSize(1).z});
}

void FitToCanvas(Editor& editor, const Vector3& from, const Vector3& to) {
    std::vector<Actor*> grounds, transitions;
    for (const auto& scene : editor.presentation->Scenes()) {
        for (Actor* actor : scene->Actors()) {
            if (IsGround(*actor, from)) grounds.push_back(actor);
            if (IsTransition(*actor, from)) transitions.push_back(actor);
        }
    }
    std::vector<Actor*> fitted = grounds;
    fitted.insert(fitted.end(), transitions.begin(), transitions.end());
    if (fitted.empty()) return;
    editor.undo->AddUndoItem(std::make_unique<ChangePathUndoItem>(editor, fitted));
    for (const Actor* transition : transitions) StretchTransition(*transition->FirstPath(), from, to);
    // In an album of photographs, some happen to have the shape of the canvas.
    const bool keepsShapes =
        !std::ranges::all_of(grounds, [&from](const Actor* ground) { return CoversAll(*ground, from); });
    for (Actor* ground : grounds) {
        StepPath& path = *ground->FirstPath();
        const Vector3 size = path.GetSize(1);
        Vector3 wanted = keepsShapes || ground->keepAspect ? FitInside(size, to) : to;
        wanted.z = size.z;
        path.ScalePathToSize(1, wanted);
        path.MovePathToPoint(1, {to.x / 2, to.y / 2, COORD_UNSET});
    }
}

} // namespace

void ChangeProperties(Editor& editor, const PresentationProperties& properties) {
    const Vector3 from = CanvasOf(editor.presentation->properties), to = CanvasOf(properties);
    const UndoHistory::OneStep whole(*editor.undo);
    if (from != to) FitToCanvas(editor, from, to);
    editor.undo->Change("Undo Change Presentation Properties",
                        [&] { editor.presentation->properties = properties; });
    if (from != to && editor.viewMode == ViewMode::Actors) editor.scenes->PutActorsBack();
}

} // namespace ambrel
