#include "engine/actors/Actor.h"

#include "engine/actors/ActorKinds.h"
#include "engine/actors/Placeholder.h"
#include "engine/display/Bitmap.h"
#include "engine/gui/base/GObject.h"
#include "engine/gui/base/looks/FX.h"
#include "engine/host/UniqueName.h"
#include "engine/host/files/VeltroFile.h"
#include "engine/host/log/Log.h"
#include "engine/path/VisionStep.h"

#include <algorithm>
#include <cmath>

namespace ambrel {

ActorContents::ActorContents(ActorTypeCode typeCode, SceneHost& host)
    : Named("Actor_01"), typeCode_(typeCode), host_(&host) {}

Actor::Actor(ActorTypeCode typeCode, SceneHost& host) : ActorContents(typeCode, host) {}

Actor::Actor(const Actor& other) : ScriptReceiver(other), ActorContents(other) {}

Actor::~Actor() = default;

void Actor::CopyObjectsFrom(const Actor& original) {
    if (original.FirstObject() && FirstStep()) MakeActorStepGObject(*FirstStep());
    ShowStepObjects(false);
}

bool Actor::BuildFirstObject() {
    VisionStep* step = FirstStep();
    if (!step) return true;
    if (!MakeActorStepGObject(*step)) {
        LogPrintfLn("The object of the actor %s could not be made.", Name());
        return false;
    }
    if (const PointEvent* start = step->GetPointEvent(0)) {
        start->ApplyObjectFlags(0, step->GetObject());
        start->UpdateObjectLook(step->GetObject());
    }
    RefreshAppearance();
    ShowStepObjects(false);
    return true;
}

/// Creates a new object that displays the actor, and replaces the old one. The new object gets the message
/// handlers of the old one, and ignores the mouse if the old one did.
static GObject* MakeObjectAnew(Actor& actor, VisionStep& step) {
    const std::vector<GObject::Hook> handlers = step.GetObject()->MessHandlers();
    const bool isDead = step.GetObject()->TestFlags(FLAG_DEAD);
    GObject* object = actor.MakeActorStepGObject(step);
    if (!object) return nullptr;
    for (const auto& [handler, userValue] : handlers) object->AddMessHandler(handler, userValue);
    object->ChangeFlags(isDead, FLAG_DEAD);
    return object;
}

void Actor::RebuildStepObjects() {
    const int end = GetEditedPathPoint();
    for (const auto& step : steps_) {
        if (step->GetObject() && MakeObjectAnew(*this, *step)) step->SetObjectToPoint(end, 0);
    }
}

VisionStep* Actor::FirstStep() const {
    return steps_.empty() ? nullptr : steps_.front().get();
}

GObject* Actor::FirstObject() const {
    return steps_.empty() ? nullptr : steps_.front()->GetObject();
}

StepPath* Actor::FirstPath() const {
    return steps_.empty() ? nullptr : steps_.front()->GetPath();
}

VisionStep& Actor::AddStep(std::unique_ptr<VisionStep> step, const WString& name) {
    WString free = name;
    const auto isTaken = [&free](const auto& other) { return other->GetName() == free; };
    while (std::any_of(steps_.begin(), steps_.end(), isTaken)) MakeUniqueName(free);
    step->SetName(free);
    steps_.push_back(std::move(step));
    return *steps_.back();
}

VisionStep* Actor::AddNewStep(const WString& name) {
    VisionStep& step = AddStep(std::make_unique<VisionStep>(), name);
    if (MakeActorStepGObject(step)) return &step;
    steps_.pop_back();
    LogPrintfLn("The object of the actor %s could not be made.", Name());
    return nullptr;
}

VisionStep* Actor::FindStepByObject(const GObject* object) const {
    const auto found = std::find_if(steps_.begin(), steps_.end(),
                                    [object](const auto& step) { return step->GetObject() == object; });
    return found == steps_.end() ? nullptr : found->get();
}

void Actor::DeleteSteps() {
    // End the running programs (lists of commands) first, because they still use the steps.
    runningPrograms_.Clear();
    currentPath_ = nullptr;
    steps_.clear();
}

void Actor::ShowStepObjects(bool show) {
    for (const auto& step : steps_) {
        if (GObject* object = step->GetObject()) show ? object->Show() : object->Hide();
    }
}

void Actor::SetStepObjectsFlag(bool clear) {
    for (const auto& step : steps_) {
        if (GObject* object = step->GetObject())
            object->ChangeFlags(!clear && seeThroughMessaging, FLAG_PIXELHIT);
    }
}

void Actor::Hide() {
    hidden_ = true;
    UpdateVisibility(true);
}

void Actor::Show() {
    hidden_ = false;
    if (IsFadingOut()) FirstObject()->FindFX(STATE_NORMAL)->SetFadeEnabled(false);
    UpdateVisibility(true);
}

void Actor::UpdateVisibility(bool playing) {
    ShowStepObjects(!playing || !hidden_);
}

/// An interval begins at `start` and has the length `length`. Returns where it must begin if it gets the
/// length `wanted` but keeps its centre. Both halves are rounded down, so that the centre stays in place even
/// after many small changes.
static double StartAroundMiddle(double start, double length, double wanted) {
    return IsUnset(wanted) ? COORD_UNSET : start + std::floor(length / 2) - std::floor(wanted / 2);
}

void Actor::ResizeCurrent(const Rect& place) {
    GObject* object = FirstObject();
    if (!object) return;
    Rect allowed = place;
    if (sizeLocked && !host_->IsScenePlaying()) allowed.width = allowed.height = allowed.depth = COORD_UNSET;
    if (positionLocked) {
        const Rect& now = object->GetPlacement();
        allowed.x = StartAroundMiddle(now.x, now.width, allowed.width);
        allowed.y = StartAroundMiddle(now.y, now.height, allowed.height);
        allowed.z = COORD_UNSET;
    }
    object->Resize(allowed);
}

void Actor::RotateCurrent(const Vector3& angles) {
    GObject* object = FirstObject();
    FX* look = object ? object->FindFX(STATE_NORMAL) : nullptr;
    if (!look) return;
    look->SetAngles(angles.x, angles.y, angles.z);
    if (object->GetType() == ObjectType::ThreeDee) object->LookChanged();
}

void Actor::ShowAtPathPoint(int point) {
    if (!FirstObject() || !FirstPath()) return;
    VisionStep* step = FirstStep();
    point = std::clamp(point, 1, FirstPath()->GetLastPointIndex() - 1);
    const PointEvent* event = step->GetPointEvent(point);
    step->SetObjectToPoint(point, STATE_NORMAL);
    event->ApplyObjectFlags(STATE_NORMAL, step->GetObject());
    ApplyState(event->states.front());
}

bool Actor::SetPurgeState(bool purge) {
    if (!purge) PrepareFileLoading();
    for (const auto& step : steps_) {
        if (step->GetObject()) step->SetPurgeState(purge);
    }
    const bool loaded = SetNonGFXPurgeState(purge);
    return (purge || FirstObject() || BuildFirstObject()) && loaded;
}

void Actor::SaveBitmap(const WString& fileName) {
    const GObject* object = FirstObject();
    WritePicture(object ? object->GetBitmap() : nullptr, fileName);
}

void Actor::WritePicture(const Bitmap* picture, const WString& fileName) {
    if (!picture)
        return Bitmap().Write(fileName); // There is no picture. Write() throws an exception that says so.
    picture->Write(fileName);
}

static double WaitsOf(const Program& program) {
    double sum = 0;
    for (const Command& each : program) {
        if (each.Is(command::Wait)) sum += each.Real(CommandField::Amount);
    }
    return sum;
}

double Actor::TotalWaitInEvents() const {
    double sum = 0;
    for (const auto& [code, program] : programs_) sum += WaitsOf(program);
    return sum;
}

double Actor::TotalWaitAtPathPoints() const {
    double sum = 0;
    for (const auto& step : steps_) {
        for (int i = 0; const PointEvent* event = step->GetPointEvent(i); ++i) sum += WaitsOf(event->program);
    }
    return sum;
}

double Actor::PathTime() const {
    const StepPath* path = FirstPath();
    return path ? path->Curve().GetTotalLength() + TotalWaitInEvents() + TotalWaitAtPathPoints() : 0;
}

double Actor::PathTimeAtPoint(int point) const {
    const StepPath* path = FirstPath();
    if (!path || !path->HasPoint(point)) return 0;
    return path->Curve().GetSegmentStart(point) + TotalWaitInEvents() +
           (point >= 2 ? TotalWaitAtPathPoints() : 0);
}

static int MarkedPoint(const StepPath& path, int mark) {
    const int last = path.GetLastPointIndex() - 1;
    return mark >= 1 && mark <= last ? mark : last;
}

int Actor::GetSnapshotPathPoint() const {
    const StepPath* path = FirstPath();
    return path ? MarkedPoint(*path, path->GetSnapshotPathPoint()) : 0;
}

int Actor::GetEditedPathPoint() const {
    const StepPath* path = FirstPath();
    return path ? MarkedPoint(*path, path->GetEditedPathPoint()) : 0;
}

int Actor::GetLastPathPointIndex() const {
    const StepPath* path = FirstPath();
    return path ? path->GetLastPointIndex() : 0;
}

const WString& Actor::GetFileName() const {
    static const WString none;
    return none;
}

WString Actor::GetPublishFolder() const {
    return "Other";
}

void Actor::FindMovedFiles() {
    WString name = GetFileName();
    if (!name.IsEmpty() && name != TemplateName && FindActorFile(*this, name)) SetFileName(name);
}

std::vector<ActorFile> Actor::GetFiles() const {
    if (GetFileName().IsEmpty() || GetFileName() == TemplateName) return {};
    return {
        {.name = GetFileName(), .folder = GetPublishFolder(), .isFilm = TypeCode() == ActorTypeCode::Media}};
}

uint32_t Actor::GetEditMask() const {
    return FindActorKind(typeCode_)->editMask;
}
uint32_t Actor::GetStateMask() const {
    return FindActorKind(typeCode_)->stateMask;
}
int Actor::GetStateCount() const {
    return FindActorKind(typeCode_)->stateCount;
}

size_t Actor::CalcMemUsage(bool withObjects) const {
    size_t sum = 360;
    for (const auto& step : steps_) sum += step->CalcMemUsage(withObjects);
    return sum;
}

void Actor::GetPathColours(Colour& a, Colour& b, Colour& c, Colour& d) const {
    a = Colour(140, 100, 140);
    b = Colour(160, 120, 160);
    c = Colour(220, 0, 0);
    d = Colour(0, 220, 0);
}

void Actor::VisitReferencedNames(const NameVisitor& visit) {
    programs_.VisitReferencedNames(visit);
    if (StepPath* path = FirstPath()) path->VisitReferencedNames(visit);
    visit(Names::Scene, untilSceneName);
}

void Actor::GetVariableList(std::set<WString>& names) const {
    programs_.CollectVariableNames(names);
    for (const auto& step : steps_) {
        if (const StepPath* path = step->GetPath()) path->CollectVariableNames(names);
    }
}

void CentreObjectOnCanvas(GObject& object, const SceneHost& host) {
    object.SetPosition((host.CanvasWidth() - object.GetWidth()) / 2,
                       (host.CanvasHeight() - object.GetHeight()) / 2);
}

} // namespace ambrel
