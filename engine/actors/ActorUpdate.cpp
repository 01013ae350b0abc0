#include "engine/actors/MediaActor.h"
#include "engine/commands/data/PlayState.h"
#include "engine/gui/base/GObject.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/gui/base/looks/FX.h"
#include "engine/gui/graphic/ThreeDeeObject.h"
#include "engine/host/log/CallTrace.h"
#include "engine/path/VisionStep.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

namespace ambrel {

namespace {

/// A script that runs when an event happens to an actor. The name of the script consists of the actor's name
/// and `name`, e.g. "Menu"."Logo"."Mouse"."Enter".
struct EventScript {
    EventCode code;
    const char* name;
};
constexpr EventScript eventScripts[] = {
    {event::LeftDown, ".\"Mouse\".\"Button 1 Down\""},   {event::RightDown, ".\"Mouse\".\"Button 2 Down\""},
    {event::MiddleDown, ".\"Mouse\".\"Button 3 Down\""}, {event::LeftUp, ".\"Mouse\".\"Button 1 Up\""},
    {event::RightUp, ".\"Mouse\".\"Button 2 Up\""},      {event::MiddleUp, ".\"Mouse\".\"Button 3 Up\""},
    {event::WheelDown, ".\"Mouse\".\"Wheel Down\""},     {event::WheelUp, ".\"Mouse\".\"Wheel Up\""},
    {event::MouseEnter, ".\"Mouse\".\"Enter\""},         {event::MouseExit, ".\"Mouse\".\"Exit\""},
    {event::MediaFinished, ".\"Media\".\"Finished\""},   {event::TextChanged, ".\"Text\".\"Changed\""},
};

Colour ColourFromRGB(uint32_t rgb) {
    return Colour::FromArgb(0xFF000000 | rgb);
}

/// Returns the actor's appearance at a control point. If none is stored there, returns the default
/// appearance.
const ActorState& StateAt(const StepPath& path, int point) {
    static const ActorState plain;
    const PointEvent* event = path.GetPointEvent(point);
    const ActorState* state = event ? event->GetState(0) : nullptr;
    return state ? *state : plain;
}

FX* NormalLook(const GObject* object) {
    return object ? object->FindFX(STATE_NORMAL) : nullptr;
}

/// Searches the control points from `point` on, forwards if `step` is 1 and backwards if it is -1. Returns
/// the first one at which the author has set the distance of the 3D model, or `point` if there is none.
int PointWithDepth(const StepPath& path, int point, int step) {
    for (int other = point; other > 0 && other < path.GetLastPointIndex(); other += step)
        if (path.GetPointEvent(other)->keyed & property::LocalPosition) return other;
    return point;
}

/// Returns the distance of a 3D model from the viewer while the actor is between two control points. If the
/// model fills the same part of the actor at both points, it must also do so between them. In this case, the
/// result is calculated from the actor's present size. Otherwise, returns `depth`.
double DepthInFrame(const ThreeDeeObject& model, const StepPath& path, int segment, double depth) {
    const double fits = model.DistanceToFitModel(model.GetWidth(), model.GetHeight());
    if (IsUnset(fits) || fits <= 0 || !path.Has(PathTriple::Size)) return depth;
    const auto filling = [&](int point) {
        const Vector3 size = path.GetSize(point);
        return path.GetLocalPosition(point).z / model.DistanceToFitModel(size.x, size.y);
    };
    const double from = filling(PointWithDepth(path, segment, -1));
    const double to = filling(PointWithDepth(path, segment + 1, 1));
    constexpr double alike = 0.01;
    return from > 0 && std::abs(to / from - 1) < alike ? fits * (from + to) / 2 : depth;
}

} // namespace

Program* Actor::FireEvent(EventCode eventCode, Program* program) {
    if (!program) program = programs_.FindProgram(eventCode);
    if (program && program->IsEmpty()) program = nullptr;
    if (program) runningPrograms_.Start(eventCode, *program);
    if (!qualifiedName.IsEmpty()) {
        for (const EventScript& script : eventScripts) {
            if (script.code == eventCode) host_->RunScript(qualifiedName + script.name);
        }
    }
    return program;
}

bool Actor::HasScript(EventCode eventCode) const {
    const auto script = std::ranges::find(eventScripts, eventCode, &EventScript::code);
    return script != std::end(eventScripts) && host_->HasScript(qualifiedName + script->name);
}

bool Actor::UpdatePrograms() {
    const CallTrace trace("Actor::UpdatePrograms()", this);
    return runningPrograms_.RunProgramsUntilWait(host_->State()) != 0;
}

void Actor::FirePendingEvents(uint32_t events) {
    if (pendingEvents & events & play::RestartActor) PerformRestart();
    uint32_t now = pendingEvents & events;
    pendingEvents &= ~events;
    if (now & play::LeftDown) press = Press::Held;
    if (now & play::LeftUp && press == Press::Held) press = Press::Released;
    const uint32_t elsewhere = now & play::ReleasedElsewhere ? play::AnyRelease : 0;
    if (IsControl()) now &= ~elsewhere;
    // If the actor has no program for an event, the event is passed on to the scene, except for these events.
    const uint32_t notPassedOn =
        elsewhere | play::OnlyForActors | (typeCode_ != ActorTypeCode::Text ? play::TextChanged : 0);
    for (const auto& [bit, code] : play::InputEvents) {
        if (!(now & bit)) continue;
        Program* program = FireEvent(code);
        const bool atOnce = pauseBits & PresentationPause || bit & (play::MouseExit | play::TextChanged);
        if (program && atOnce) program->ExecuteCurrentProgram(host_->State());
        if (!program) host_->State().events |= bit & ~notPassedOn;
    }
}

void Actor::Restart() {
    pendingEvents |= play::RestartActor;
    restarter_ = host_->State().program;
    for (auto& [who, wait] : waits_) wait.holds = false;
    // End the pause of the actor. This is done here and not when the restart takes place, because a later
    // command may pause the restarted actor.
    SetPaused(CommandPause, PauseMode::Clear);
}

bool Actor::IsPathProgram(const Program* program) const {
    const StepPath* path = FirstPath();
    for (int point = 0; path && point < path->PointCount(); ++point)
        if (&path->GetPointEvent(point)->program == program) return true;
    return false;
}

void Actor::PerformRestart() {
    const bool isLoop = IsPathProgram(restarter_);
    const auto ends = [this, isLoop](const Program* program) {
        return program != restarter_ && (!isLoop || IsPathProgram(program));
    };
    std::erase_if(waits_, [&](const auto& wait) {
        return !wait.first || (runningPrograms_.Has(wait.first) && ends(wait.first));
    });
    ReturnToPathStart();
    if (currentPath_) EnterSegment(0, 1); // begins the actions of the first control point again
    runningPrograms_.RemoveIf(ends);
    pendingEvents &= ~play::RestartActor;
    OnPathRestarted();
    // Show the start of the path now, because the next update does not do this if the actor is paused.
    ShowCurrentState();
}

void Actor::SaveOriginalState() {
    if (restore_) return;
    const StepPath* path = FirstPath();
    restore_ = [this, path = path ? std::optional(*path) : std::nullopt, shape = fileShape,
                kind = SaveForRestore()] {
        AnimStop();
        SetPaused(CommandPause | PresentationPause, PauseMode::Clear);
        if (kind) kind();
        // End all running programs, because some of them belong to the path that is replaced here.
        runningPrograms_.Clear();
        if (path && FirstPath()) *FirstPath() = *path;
        fileShape = shape;
        if (FX* look = NormalLook(FirstObject())) look->RemoveFade();
        hidden_ = false;
    };
}

void Actor::RestoreOriginalState() {
    if (const auto restore = std::exchange(restore_, nullptr)) restore();
    storedScriptCalls_.Clear();
}

void Actor::BeginScene() {
    SaveOriginalState();
    restore_();
    if (VisionStep* step = FirstStep()) step->SetObjectToPoint(1, STATE_NORMAL);
    ReturnToPathStart();
    waits_.clear();
    pendingEvents = 0;
    repeatsForEver = mediaHasEnded_ = false;
    press = Press::Never;
    lastPass_.reset();
    // Apply the appearance at the first control point before playing starts. For a sound, this also sets the
    // volume.
    if (currentPath_) ApplyState(StateAt(*currentPath_, currentPath_->Curve().FindSegment(0)));
    AnimPlay();
    PrepareObjectsForDisplay();
    UpdateVisibility(true);
}

void Actor::ReturnToPathStart() {
    if (GObject* object = FirstObject()) host_->WatchMouse(*object, *this);
    currentPath_ = FirstPath();
    elapsed_ = ahead_ = 0;
    onPoint_ = pathEnded = false;
    currentSegment_ = previousSegment_ = 0;
}

bool Actor::SetPaused(uint32_t mask, PauseMode mode) {
    const uint32_t before = pauseBits;
    switch (mode) {
    case PauseMode::Toggle: pauseBits ^= mask; break;
    case PauseMode::Set: pauseBits |= mask; break;
    case PauseMode::Clear: pauseBits &= ~mask; break;
    }
    if ((before ^ pauseBits) & CommandPause) {
        // At the start of the scene, waits are not paused. Otherwise, an actor that appears after a wait
        // would stay hidden if another actor's action pauses it at the same time.
        const bool stops = pauseBits & CommandPause && lastPass_.value_or(0) > 0;
        for (auto& [who, wait] : waits_) wait.isPaused = stops && runningPrograms_.Has(who);
    }
    fadePauses_ &= pauseBits;
    OnPauseChanged();
    return pauseBits != 0;
}

void Actor::EnterSegment(int from, int to) {
    PointEvent* event = currentPath_->GetPointEvent(to);
    if (event) FireEvent(event::PathPointReached(to), &event->program);

    if (FX* look = NormalLook(FirstObject())) {
        const ActorState& before = StateAt(*currentPath_, from);
        const ActorState& now = StateAt(*currentPath_, to);
        const auto changes = [&](uint32_t flag) {
            return to == 1 || (before.flags & flag) != (now.flags & flag);
        };
        const auto set = [look](bool on, uint16_t flag) {
            on ? look->SetFXFlag(flag) : look->ClearFXFlag(flag);
        };
        if (changes(ActorState::Transparent)) {
            const bool always = typeCode_ == ActorTypeCode::LastScene && !host_->IsPresentationPlaying();
            set(always || now.flags & ActorState::Transparent, LOOK_SRCKEY);
        }
        look->SetSrcKey(ColourFromRGB(now.keyColour));
        if (changes(ActorState::DropShadow)) set(now.flags & ActorState::DropShadow, LOOK_SHADOW);
    }
}

bool Actor::UpdateToTime(double time) {
    const CallTrace trace("Actor::UpdateToTime()", this);
    const PlayMode mode = host_->Mode();
    AdvanceToTime(time);
    EndElapsedWaits();
    if (!currentPath_) return false;
    AdvanceMedia(passLength_, !mode.stepping);
    // This is done before the checks below, because a fade continues while the actor waits.
    AdvanceFade();
    passLength_ = 0;
    const FX* fading = FindRunningFade();
    // True if the scene must not end before the actor's fade has ended. Endless fades do not count.
    const bool fades = fading && fading->GetFadeMode() >= 0 && !MayOutlastScene();

    if (HasFinished()) {
        mediaHasEnded_ = true;
        FireEvent(event::MediaFinished);
    }

    const bool goesOn = pauseBits == 0 && !IsStoppedByWait();
    bool programsRun = false;
    // True if a wait at the start of the path has just ended. The program may contain another wait there, so
    // continue the program before the actor moves.
    const bool mayWaitAgain = std::exchange(hasWaited_, false) && previousSegment_ == 0;
    if (!goesOn || mayWaitAgain) programsRun = UpdatePrograms();
    if (!goesOn || IsStoppedByWait()) return NeedsScene(programsRun) || fades;

    bool moves = IsActive();
    const int before = previousSegment_;
    programsRun = ApplyElapsedTime();
    if (pendingEvents & play::RestartActor) {
        // Time in seconds by which the actor has gone beyond its last control point. Begin the path again at
        // this time. Otherwise, there would be a short pause.
        const double left = previousSegment_ == before
                                ? 0
                                : elapsed_ - currentPath_->Curve().GetSegmentStart(currentSegment_);
        PerformRestart();
        if (pauseBits == 0) elapsed_ = left;
        moves = true;
        programsRun = ApplyElapsedTime();
    }
    if (moves) ShowCurrentState();
    return NeedsScene(programsRun) || fades;
}

bool Actor::MayOutlastScene() const {
    return persistence != Persistence::None || (repeatsForEver && host_->Mode().recording);
}

bool Actor::NeedsScene(bool programsRun) const {
    const bool isPaused = pauseBits != 0 && !IsOnlyHeard(*this);
    if (!MayOutlastScene() || isPaused) return programsRun || IsWaiting() || IsActive() || IsAboutToFinish();
    return std::ranges::any_of(waits_,
                               [this](const auto& wait) { return !runningPrograms_.Has(wait.first); });
}

bool Actor::IsAboutToFinish() const {
    return !mediaHasEnded_ && TimeToMediaEnd() < 0.5 && ReactsTo(event::MediaFinished);
}

// Moves the actor along its path to its present time. Returns true if one of its programs has not ended yet.
bool Actor::ApplyElapsedTime() {
    if (!IsActive()) return UpdatePrograms();
    onPoint_ = false;
    currentSegment_ = currentPath_->Curve().FindSegment(elapsed_);
    const bool programsRun = currentSegment_ != previousSegment_ ? MoveToCurrentSegment() : UpdatePrograms();
    if (currentSegment_ >= currentPath_->GetLastPointIndex() - 1 && !IsStoppedByWait())
        onPoint_ = pathEnded = true;
    return programsRun;
}

void Actor::AdvanceToTime(double time) {
    if (pendingEvents & play::RestartActor) PerformRestart();
    // Time in seconds since the actor's last update. 0 at the first update.
    const double length = lastPass_ ? std::max(time - *lastPass_, 0.0) : 0;
    lastPass_ = time;
    passLength_ += length;
    if (pauseBits & PresentationPause || length <= 0) return;
    double waited = 0;
    for (auto& [who, wait] : waits_) {
        if (wait.isPaused) continue;
        if (wait.holds) waited = std::max(waited, std::min(wait.left, length));
        wait.left -= length;
    }
    if (pauseBits != 0 || !IsActive() || waited >= length) return;
    const double paidBack = std::min(ahead_, length - waited);
    ahead_ -= paidBack;
    elapsed_ += length - waited - paidBack;
    onPoint_ = false;
    // The actor's object must still be moved to the new position. Remember this, because a program may stop
    // the actor before that.
    isUnseen_ = true;
}

bool Actor::EndElapsedWaits() {
    const bool ends =
        std::erase_if(waits_, [](const auto& wait) { return wait.second.left <= Tolerance; }) > 0;
    hasWaited_ |= ends;
    if (ends) lastWaitEnd_ = lastPass_;
    return ends;
}

void Actor::AdvanceFrameBetweenWaits() {
    if (!lastWaitEnd_ || lastWaitEnd_ != lastPass_ || IsStoppedByWait() || pauseBits != 0 || !IsActive())
        return;
    elapsed_ += PictureTime;
    ahead_ += PictureTime;
    lastWaitEnd_.reset();
}

double Actor::TimeToNextEvent(double seconds) const {
    for (const auto& [who, wait] : waits_)
        if (!wait.isPaused) seconds = std::min(seconds, wait.left);
    if (!currentPath_ || pathEnded || IsStoppedByWait() || pauseBits != 0) return seconds;
    const int end = currentPath_->GetLastPointIndex() - 1;
    for (int point = currentSegment_ + 1; point <= end; ++point) {
        const double time = currentPath_->Curve().GetSegmentStart(point) - elapsed_ + ahead_;
        if (time >= seconds) break;
        if (point == end || !currentPath_->GetPointEvent(point)->program.IsEmpty()) return time;
    }
    return seconds;
}

void Actor::SetTimeSinceUpdate(double seconds) {
    if (lastPass_) lastPass_ = -seconds;
}

void Actor::Wait(double seconds, const Program* who) {
    if (seconds > Tolerance)
        waits_[who] = {seconds};
    else
        waits_.erase(who);
}

bool Actor::IsStoppedByWait() const {
    return std::ranges::any_of(waits_, [](const auto& wait) { return wait.second.holds; });
}

bool Actor::MoveToCurrentSegment() {
    // The actor may have passed several control points since its last update. Run the programs of all of
    // them.
    if (currentSegment_ - previousSegment_ > 1) {
        for (int i = previousSegment_; i < currentSegment_; ++i) {
            EnterSegment(i, i + 1);
            UpdatePrograms();
            if (pauseBits != 0 || IsStoppedByWait()) {
                currentSegment_ = i + 1;
                elapsed_ = currentPath_->Curve().GetSegmentStart(currentSegment_);
                break;
            }
        }
    } else {
        EnterSegment(previousSegment_, currentSegment_);
    }
    previousSegment_ = currentSegment_;
    if (!qualifiedName.IsEmpty())
        host_->RunScript(qualifiedName + ".\"Control Point\".\"" + WString(currentSegment_) + "\"");
    const bool programsRun = UpdatePrograms();
    onPoint_ = IsStoppedByWait() || pauseBits != 0;
    return programsRun;
}

void Actor::ApplyAppearance(const ActorState& state) {
    GObject* object = FirstObject();
    FX* look = NormalLook(object);
    if (!look) return;

    if (state.alpha != look->GetAlpha()) {
        for (int index = STATE_NORMAL; index <= STATE_DISABLED; ++index) {
            if (FX* other = object->FindFX(index)) other->SetAlpha(state.alpha);
        }
    }

    if (!(state.flags & ActorState::DropShadow)) return;
    look->SetShadowOffset(state.shadowOffset.x, state.shadowOffset.y, state.shadowOffset.z);
    look->SetShadowColour(ColourFromRGB(state.shadowColour));
    look->SetShadowAlpha(state.shadowAlpha);
}

void Actor::UpdatePosition() {
    std::array<double, 12> values{};
    if (onPoint_) {
        currentPath_->Curve().GetPointValues(currentSegment_, values.data(), {0, 11});
    } else {
        currentPath_->GetValuesAt(elapsed_, values);
    }

    Vector3 position{values[0], values[1], values[2]};
    Rect place;
    if (currentPath_->Has(PathTriple::Size)) {
        Vector3 size{values[3], values[4], values[5]};
        size.RoundToInt();
        // Do not round the size in depth, so that actors overlap in the same order as in the editor.
        position -= Vector3{size.x * 0.5, size.y * 0.5, values[5] * 0.5};
        position.RoundToInt();
        place = Rect(position.x, position.y, position.z, size.x, size.y, size.z);
    } else {
        position.RoundToInt();
        place = Rect(position.x, position.y, position.z, COORD_UNSET, COORD_UNSET, COORD_UNSET);
    }
    ResizeCurrent(place);

    GObject* object = FirstObject();
    FX* look = NormalLook(object);
    if (!look || !currentPath_->Has(PathTriple::Rotation)) return;
    look->SetAngles(values[6], values[7], values[8]);
    if (currentPath_->Has(PathTriple::LocalPosition)) {
        Vector3 offset{values[9], values[10], values[11]};
        onPoint_ ? offset.Round() : offset.RoundToInt();
        if (object->GetType() == ObjectType::ThreeDee)
            offset.z = DepthInFrame(static_cast<const ThreeDeeObject&>(*object), *currentPath_,
                                    currentSegment_, offset.z);
        look->SetOffsetVector(offset.x, offset.y, offset.z);
    }
    if (object->GetType() == ObjectType::ThreeDee) object->LookChanged();
}

void Actor::MoveToPathPosition() {
    if (currentPath_) UpdatePosition();
}

void Actor::ShowCurrentState(bool atOnce) {
    if (!currentPath_) return;
    // 0 means that the actor has not begun to move. Show it at its first control point, whose number is 1.
    currentSegment_ = std::max(currentSegment_, 1);
    // The actor's progress between two control points, from 0 to 1. It is 0 if the actor stands exactly on a
    // control point.
    const double t =
        onPoint_ ? 0 : std::min(currentPath_->Curve().GetSegmentT(elapsed_, currentSegment_), 1.0);
    const ActorState state = ActorState::Interpolate(StateAt(*currentPath_, currentSegment_),
                                                     StateAt(*currentPath_, currentSegment_ + 1), t);
    ApplyState(state);
    isUnseen_ = !atOnce && host_->Mode().stepping;
    // ShowPostponedState() updates the actor's object later.
    if (isUnseen_) return;
    ApplyAppearance(state);
    UpdatePosition();
}

void Actor::RedrawIfLookChanged() {
    GObject* object = FirstObject();
    const FX* look = NormalLook(object);
    if (look && std::exchange(shownLook_, look->ChangeCount()) != look->ChangeCount()) object->Invalidate();
}

FX* Actor::FindRunningFade() const {
    FX* look = NormalLook(FirstObject());
    const bool runs = look && look->GetFadeEnabled() && !look->IsFadePaused() && look->GetAlphaMapBitmap() &&
                      (pauseBits & ~fadePauses_) == 0;
    return runs ? look : nullptr;
}

bool Actor::IsFadingOut() const {
    const FX* look = NormalLook(FirstObject());
    return look && look->GetFadeEnabled() &&
           IsInvisibleAfterFades(look->GetFadeMode(), look->GetFadeFlags() & FADE_REVERSED);
}

void Actor::AdvanceFade() {
    FX* look = FindRunningFade();
    if (!look) return;
    // True if the actor first fades in and then out. Otherwise, it first fades out.
    const bool reversed = look->GetFadeFlags() & FADE_REVERSED;
    const int wanted = look->GetFadeMode();
    const double length = look->GetFadeValueB();
    look->SetFadeTime(look->GetFadeTime() + passLength_ * 1000);
    const double passes = look->GetFadeTime() / length;
    if (wanted >= 0 && !(passes < wanted)) {
        look->SetFadeEnabled(false);
        if (IsInvisibleAfterFades(wanted, reversed)) Hide();
        return;
    }
    if (NearlyEqual(length, 0)) return;
    const double progress = passes - std::floor(passes);
    look->SetFadePosition(look->IsFadingIn() ? 1 - progress : progress);
}

} // namespace ambrel
