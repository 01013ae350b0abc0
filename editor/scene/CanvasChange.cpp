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

bool CoversAll(const Vector3& size, const Vector3& canvas) {
    return IsNear(size.x, canvas.x) && IsNear(size.y, canvas.y);
}

bool ReachesBeyond(const Vector3& size, const Vector3& canvas) {
    return size.x > canvas.x + 1 || size.y > canvas.y + 1;
}

/// The point of its path where a picture or film in the middle of the canvas reaches its edges: all of them,
/// or two where it keeps the shape of its picture. For one that always reaches beyond them, where it is
/// smallest. 0 if it moves, or never fills the canvas.
int FillingPoint(const Actor& actor, const Vector3& canvas) {
    const StepPath* path = actor.FirstPath();
    const bool mayBe = actor.TypeCode() == ActorTypeCode::Image || actor.TypeCode() == ActorTypeCode::Media;
    if (!mayBe || !path || !path->Has(PathTriple::Size) || !StandsStill(*path)) return 0;
    const Vector3 place = path->GetPosition(1);
    if (!IsNear(place.x, canvas.x / 2) || !IsNear(place.y, canvas.y / 2)) return 0;
    int smallest = 1;
    bool alwaysCovers = true;
    for (int point = 1; point < path->GetLastPointIndex(); ++point) {
        const Vector3 size = path->GetSize(point);
        if (!ReachesBeyond(size, canvas) && (IsNear(size.x, canvas.x) || IsNear(size.y, canvas.y)))
            return point;
        alwaysCovers = alwaysCovers && size.x >= canvas.x - 1 && size.y >= canvas.y - 1;
        if (size.x < path->GetSize(smallest).x) smallest = point;
    }
    return alwaysCovers ? smallest : 0;
}

/// Of a picture that reaches beyond the canvas, as far as it did at the side where it is nearer to the edge.
Vector3 SizeBeyond(const Vector3& size, const Vector3& from, const Vector3& to) {
    const double excess = std::min(size.x / from.x, size.y / from.y);
    const double factor = excess * std::max(to.x / size.x, to.y / size.y);
    return {size.x * factor, size.y * factor, size.z};
}

/// A picture of the whole canvas as it was when the last scene ended, which then fades, shrinks or flies
/// away.
bool IsTransition(const Actor& actor, const Vector3& canvas) {
    const StepPath* path = actor.FirstPath();
    if (actor.TypeCode() != ActorTypeCode::LastScene || !path || !path->Has(PathTriple::Size)) return false;
    const Vector3 place = path->GetPosition(1);
    return CoversAll(path->GetSize(1), canvas) && IsNear(place.x, canvas.x / 2) &&
           IsNear(place.y, canvas.y / 2);
}

void StretchTransition(StepPath& path, const Vector3& from, const Vector3& to) {
    for (int point = 0; point < path.PointCount(); ++point) {
        const Vector3 place = path.GetPosition(point);
        path.SetPosition(point, {place.x * to.x / from.x, place.y * to.y / from.y, place.z});
    }
    path.ScalePathToSize(1, {to.x, to.y, path.GetSize(1).z});
}

void FitToCanvas(Editor& editor, const Vector3& from, const Vector3& to) {
    struct Ground {
        StepPath* path;
        int point;
        bool keepsAspect;
    };
    std::vector<Ground> grounds;
    std::vector<Actor*> fitted, transitions;
    for (const auto& scene : editor.presentation->Scenes()) {
        for (Actor* actor : scene->Actors()) {
            if (const int point = FillingPoint(*actor, from)) {
                grounds.push_back({actor->FirstPath(), point, actor->keepAspect});
                fitted.push_back(actor);
            }
            if (IsTransition(*actor, from)) transitions.push_back(actor);
        }
    }
    fitted.insert(fitted.end(), transitions.begin(), transitions.end());
    if (fitted.empty()) return;
    editor.undo->AddUndoItem(std::make_unique<ChangePathUndoItem>(editor, fitted));
    for (const Actor* transition : transitions) StretchTransition(*transition->FirstPath(), from, to);
    // In an album of photographs, some happen to have the shape of the canvas.
    const bool keepsShapes = !std::ranges::all_of(grounds, [&from](const Ground& ground) {
        const Vector3 size = ground.path->GetSize(ground.point);
        return ReachesBeyond(size, from) || CoversAll(size, from);
    });
    for (const auto& [path, point, keepsAspect] : grounds) {
        const Vector3 size = path->GetSize(point);
        Vector3 wanted = ReachesBeyond(size, from)    ? SizeBeyond(size, from, to)
                         : keepsShapes || keepsAspect ? FitInside(size, to)
                                                      : to;
        wanted.z = size.z;
        path->ScalePathToSize(point, wanted);
        path->MovePathToPoint(point, {to.x / 2, to.y / 2, COORD_UNSET});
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
