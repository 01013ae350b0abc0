#include "engine/presentation/CanvasFit.h"

#include "engine/actors/ButtonActor.h"
#include "engine/actors/TextActor.h"
#include "engine/gui/graphic/ThreeDeeObject.h"
#include "engine/host/files/FileTypes.h"
#include "engine/path/StepPath.h"
#include "engine/presentation/Vision.h"

#include <algorithm>
#include <cmath>
#include <optional>

namespace ambrel {

namespace {

constexpr Vector3 CanvasOf(const PresentationProperties& properties) {
    return {double(properties.canvasWidth), double(properties.canvasHeight), 0};
}

bool IsNear(double a, double b) {
    return std::abs(a - b) <= 1;
}

bool IsPicture(const Actor& actor) {
    return actor.TypeCode() == ActorTypeCode::Image || actor.TypeCode() == ActorTypeCode::Media;
}

/// Returns the size up to which the canvas could grow so that the actor still covers it. Returns nothing if
/// the actor does not cover the canvas at the start of its path of movement. If `allTheTime` is true, it must
/// cover the canvas at all control points of the path.
std::optional<Vector3> CoveredBox(const StepPath& path, const Vector3& canvas, bool allTheTime = false) {
    std::optional<Vector3> box;
    for (int point = 1; point < path.GetLastPointIndex(); ++point) {
        const Vector3 place = path.GetPosition(point), size = path.GetSize(point);
        const Vector3 covered{size.x - 2 * std::abs(place.x - canvas.x / 2),
                              size.y - 2 * std::abs(place.y - canvas.y / 2), 0};
        if (covered.x >= canvas.x - 1 && covered.y >= canvas.y - 1)
            box = box ? Vector3{std::min(box->x, covered.x), std::min(box->y, covered.y), 0} : covered;
        else if (!box || allTheTime)
            return std::nullopt;
    }
    return box;
}

/// Returns the factor by which to scale a picture when the canvas changes from the size `from` to the size
/// `to`. If the picture was e.g. 10 % larger than the old canvas, it becomes 10 % larger than the new one.
double FactorBeyond(const Vector3& size, const Vector3& from, const Vector3& to) {
    const double excess = std::min(size.x / from.x, size.y / from.y);
    return excess * std::max(to.x / size.x, to.y / size.y);
}

/// Returns the size of a centred picture at the first control point at which it exactly fits into the canvas,
/// i.e. has the width or height of the canvas and is not larger. Returns nothing if there is no such point.
std::optional<Vector3> FittingSize(const StepPath& path, const Vector3& canvas) {
    for (int point = 1; point < path.GetLastPointIndex(); ++point) {
        const Vector3 size = path.GetSize(point);
        const bool isInside = size.x <= canvas.x + 1 && size.y <= canvas.y + 1;
        if (isInside && (IsNear(size.x, canvas.x) || IsNear(size.y, canvas.y))) return size;
    }
    return std::nullopt;
}

bool StaysInTheMiddle(const StepPath& path, const Vector3& canvas) {
    for (int point = 1; point < path.GetLastPointIndex(); ++point) {
        const Vector3 place = path.GetPosition(point);
        if (!IsNear(place.x, canvas.x / 2) || !IsNear(place.y, canvas.y / 2)) return false;
    }
    return true;
}

} // namespace

CanvasFit::CanvasFit(Vision& presentation, const PresentationProperties& target, Scope scope)
    : presentation_(presentation), from_(CanvasOf(presentation.properties)), to_(CanvasOf(target)) {
    if (from_ == to_) return;
    PlanScaling(scope);
    if (scope != Scope::Grounds) return;
    PlanBackgroundScaling();
    // If there are only backgrounds, the author is not asked whether to scale the scenes. The places in
    // conditions must then follow the backgrounds.
    if (!HasOtherActors()) ScaleOtherActors();
}

/// Calculates the changes of all actors for which this was not done before. With Scope::Grounds, only those
/// that show the previous scene on the whole canvas are included.
void CanvasFit::PlanScaling(Scope scope) {
    const double least = std::min(to_.x / from_.x, to_.y / from_.y);
    if (scope != Scope::Grounds) sceneFactor_ = least;
    for (const auto& scene : presentation_.Scenes()) {
        for (Actor* actor : scene->Actors()) {
            const StepPath* path = actor->FirstPath();
            if (!path || changes_.contains(actor)) continue;
            const std::optional<Vector3> covered = CoveredBox(*path, from_);
            if (covered && actor->TypeCode() == ActorTypeCode::LastScene) {
                changes_[actor].factor = {to_.x / from_.x, to_.y / from_.y, 1};
            } else if (scope != Scope::Grounds) {
                const bool goesOn = covered && scope == Scope::Template && IsPicture(*actor);
                const double factor = goesOn ? FactorBeyond(*covered, from_, to_) : least;
                changes_[actor].factor = {factor, factor, 1};
            }
        }
    }
}

void CanvasFit::PlanBackgroundScaling() {
    // Pictures that have the width or height of the canvas and are not larger, with their sizes.
    std::map<Actor*, Vector3> fitting;
    for (const auto& scene : presentation_.Scenes()) {
        for (Actor* actor : scene->Actors()) {
            const StepPath* path = actor->FirstPath();
            if (!path || !IsPicture(*actor) || !StaysInTheMiddle(*path, from_)) continue;
            if (const auto size = FittingSize(*path, from_)) {
                fitting[actor] = *size;
            } else if (const auto covered = CoveredBox(*path, from_, true)) {
                const double factor = FactorBeyond(*covered, from_, to_);
                changes_[actor].factor = {factor, factor, 1};
            }
        }
    }
    const auto fills = [this](const Vector3& size) {
        return IsNear(size.x, from_.x) && IsNear(size.y, from_.y);
    };
    // True if a picture with a locked position does not fill the whole canvas. The pictures are then probably
    // photographs in an album, not backgrounds, and must not be distorted to fill the new canvas.
    const bool isAlbum = std::ranges::any_of(fitting, [&](const auto& picture) {
        return picture.first->positionLocked && !fills(picture.second);
    });
    for (const auto& [actor, size] : fitting) {
        const Vector3 stretched = to_ / size;
        const double least = std::min(stretched.x, stretched.y);
        const bool isBackground = actor->positionLocked && !actor->keepAspect && !isAlbum && fills(size);
        changes_[actor].factor =
            isBackground ? Vector3{stretched.x, stretched.y, 1} : Vector3{least, least, 1};
    }
}

bool CanvasFit::HasOtherActors() const {
    constexpr uint8_t Heard = filegroup::Sound | filegroup::Midi | filegroup::CdTrack;
    const auto isOther = [this](Actor* actor) {
        return actor->FirstPath() && !changes_.contains(actor) && actor->TypeCode() != ActorTypeCode::Sound &&
               !IsInFileGroup(actor->GetFileName(), Heard);
    };
    return from_ != to_ && std::ranges::any_of(presentation_.Scenes(), [&isOther](const auto& scene) {
               return std::ranges::any_of(scene->Actors(), isOther);
           });
}

std::vector<Actor*> CanvasFit::Actors() const {
    std::vector<Actor*> actors;
    for (const auto& [actor, change] : changes_) actors.push_back(actor);
    return actors;
}

void CanvasFit::Apply() {
    ForEachAction([](const Command& command, const Actor&, Change& change) {
        change.isShifted |= command.Is(command::Move) && command.Flag(CommandField::Relative);
        change.getsOtherFonts |= command.Text(CommandField::NewText).Find(u"|F") != WString::npos;
    });
    for (const auto& [actor, change] : changes_) {
        if (actor->TypeCode() == ActorTypeCode::Button)
            static_cast<ButtonActor*>(actor)->ScaleLetters(change.factor.y);
        if (actor->TypeCode() == ActorTypeCode::Text && !change.getsOtherFonts)
            static_cast<TextActor*>(actor)->ScaleLetters(change.factor.y);
        FitPathToCanvas(*actor, change);
        if (actor->TypeCode() == ActorTypeCode::Text)
            // Mark the size as chosen by the author. Otherwise, the program would replace it by the size of
            // the text.
            actor->FirstPath()->Key(1, PathTriple::Size);
    }
    ForEachAction([this](Command& command, const Actor& actor, const Change& change) {
        FitActionToCanvas(command, actor, change);
    });
    ForEachCommand(
        [this](Command& command, const VisionChapter*) { FitConditionToCanvas(command.expression); });
}

/// Calls `visit` for all commands, with the scene that contains the command. The scene is null for commands
/// of the presentation itself.
void CanvasFit::ForEachCommand(const std::function<void(Command&, const VisionChapter*)>& visit) {
    const auto visitAll = [&visit](Program& program, const VisionChapter* scene) {
        for (Command& command : program) visit(command, scene);
    };
    for (const auto& scene : presentation_.Scenes())
        scene->ChangePrograms([&](Program& program) { visitAll(program, scene.get()); });
    for (auto& [code, program] : presentation_.programs) visitAll(program, nullptr);
}

/// Calls `visit` for all actions that move or resize one of the changed actors, or change its text.
void CanvasFit::ForEachAction(const std::function<void(Command&, Actor&, Change&)>& visit) {
    ForEachCommand([&](Command& command, const VisionChapter* scene) {
        if (!command.Is(command::Move) && !command.Is(command::Resize) && !command.Is(command::ChangeText))
            return;
        const WString& name = command.Text(CommandField::ActorName);
        Actor* actor = scene ? scene->FindActorByName(name) : nullptr;
        // If the scene has no actor with this name, search all scenes, because actors can stay visible in
        // later scenes.
        for (const auto& other : presentation_.Scenes())
            if (!actor) actor = other->FindActorByName(name);
        if (const auto found = changes_.find(actor); found != changes_.end())
            visit(command, *actor, found->second);
    });
}

/// Converts the coordinate `place` from the old canvas to the new one. `size` is the new size of the actor.
double CanvasFit::CoordinateOnNewCanvas(double place, Axis axis, const Vector3& size,
                                        const Change& change) const {
    // The centre of an object with an odd width or height can be half a pixel beside the centre of the
    // canvas. Such an object still counts as centred.
    constexpr double HalfAPixel = 0.5;
    const double room = from_.*axis * change.factor.*axis, before = place - from_.*axis / 2;
    double away = std::abs(before) <= HalfAPixel ? 0 : before * change.factor.*axis;
    // If the actor is outside of the old canvas, move it further away. Otherwise, it could become visible on
    // the new canvas, which may have additional space at its edges.
    if (!change.isShifted && std::abs(away) >= (room + std::max(size.*axis, 0.0)) / 2)
        away += std::copysign(std::max(to_.*axis - room, 0.0) / 2, away);
    return to_.*axis / 2 + away;
}

void CanvasFit::FitPathToCanvas(const Actor& actor, const Change& change) const {
    StepPath& path = *actor.FirstPath();
    const bool isModel = actor.TypeCode() == ActorTypeCode::Threed;
    for (int point = 0; point < path.PointCount(); ++point) {
        // In older files, the size of a text may be a special code, which is not positive. Only real sizes
        // are scaled below.
        const Vector3 before = path.GetSize(point);
        if (before.x > 0) path.ScaleSizeRange(point, point, change.factor);
        const Vector3 place = path.GetPosition(point), size = path.GetSize(point);
        if (const double depth = path.GetLocalPosition(point).z; isModel && before.x > 0 && !IsUnset(depth))
            path.SetLocalPosition(point,
                                  {COORD_UNSET, COORD_UNSET, depth * DistanceFactorForResize(before, size)});
        path.SetPosition(point, {CoordinateOnNewCanvas(place.x, &Vector3::x, size, change),
                                 CoordinateOnNewCanvas(place.y, &Vector3::y, size, change), place.z});
        for (ActorState& look : path.GetPointEvent(point)->states) {
            look.shadowOffset *= change.factor;
            look.shadowOffset.RoundToInt();
        }
    }
    path.EvaluateAll();
}

void CanvasFit::FitActionToCanvas(Command& command, const Actor& actor, const Change& change) {
    using enum CommandField;
    constexpr std::pair<CommandField, Axis> Fields[] = {{XVariable, &Vector3::x}, {YVariable, &Vector3::y}};
    for (const auto& [field, axis] : Fields) {
        const Variable* typed = presentation_.variables.FindVariableByName(command.Text(field));
        if (!typed || !typed->IsNumber()) continue;
        const double value = typed->Name().ToDouble();
        const bool isPlace = command.Is(command::Move) && !command.Flag(Relative);
        if (IsUnset(value)) continue;
        const double fitted = isPlace
                                  ? CoordinateOnNewCanvas(value, axis, actor.FirstPath()->GetSize(1), change)
                                  : value * change.factor.*axis;
        Variable number(variables::WithoutTrailingZeros(WString(fitted)));
        number.SetInitialValue(number.Name());
        command.Set(field, number.Name());
        presentation_.variables.AddVariable(std::move(number), false);
    }
}

/// If the condition compares the position of the mouse with a number, converts this number to the new canvas.
void CanvasFit::FitConditionToCanvas(Expression& condition) const {
    const bool isX = condition.left == u"MouseX", isY = condition.left == u"MouseY";
    double place = 0;
    if (!sceneFactor_ || !(isX || isY) || condition.rightIsVariable ||
        !variables::EvalNumberFromText(variables::WithDecimalPoint(condition.right.Trimmed()), place))
        return;
    const Axis axis = isX ? &Vector3::x : &Vector3::y;
    place = to_.*axis / 2 + (place - from_.*axis / 2) * *sceneFactor_;
    condition.right = WString(RoundCoordinate(place)); // the mouse is always on a whole pixel
}

Vector3 SizeToCover(const Vector3& size, const Vector3& canvas) {
    return size.x * canvas.y > size.y * canvas.x ? Vector3{size.x * canvas.y / size.y, canvas.y, size.z}
                                                 : Vector3{canvas.x, size.y * canvas.x / size.x, size.z};
}

void MoveOntoCanvas(const Actor& actor, const PresentationProperties& from,
                    const PresentationProperties& to) {
    StepPath* path = actor.FirstPath();
    const Vector3 home = CanvasOf(from), canvas = CanvasOf(to);
    if (!path || home == canvas) return;
    constexpr int Moments = 100;
    for (int moment = 0; moment <= Moments; ++moment) {
        double values[6] = {}; // x, y and z of the position, then width, height and depth
        path->GetValuesAt(path->GetTotalTime() * moment / Moments, values);
        const auto& [x, y, z, width, height, depth] = values;
        if (std::abs(x - canvas.x / 2) < (canvas.x + width) / 2 &&
            std::abs(y - canvas.y / 2) < (canvas.y + height) / 2)
            return;
    }
    // The control point that the author is editing. It is moved to the same relative position on the new
    // canvas, so that actors pasted together keep their arrangement.
    const int stop = actor.GetEditedPathPoint();
    const Vector3 place = path->GetPosition(stop), size = path->GetSize(stop);
    const auto onCanvas = [&](double Vector3::*axis) {
        const double room = std::max(canvas.*axis - size.*axis, 0.0) / 2, middle = canvas.*axis / 2;
        return std::clamp(place.*axis * canvas.*axis / home.*axis, middle - room, middle + room);
    };
    path->MovePathToPoint(stop, {onCanvas(&Vector3::x), onCanvas(&Vector3::y), COORD_UNSET});
}

} // namespace ambrel
