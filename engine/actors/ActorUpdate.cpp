#include "engine/actors/Actor.h"
#include "engine/commands/data/PlayState.h"
#include "engine/gui/base/FX.h"
#include "engine/gui/base/GObject.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/gui/graphic/ThreeDeeObject.h"
#include "engine/host/CallTrace.h"
#include "engine/path/VisionStep.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

namespace ambrel {

namespace {

/// Maps bits of PendingEvent to events of the actor, in the order in which they are handled. If the actor has
/// no program for an event, the scene receives the event `passedOn`.
struct NotedEvent {
    uint32_t pending;
    EventCode code;
    uint32_t passedOn;
};
constexpr NotedEvent notedEvents[] = {
    {PendingEvent::LeftDown, event::LeftDown, play::LeftDown},
    {PendingEvent::RightDown, event::RightDown, play::RightDown},
    {PendingEvent::MiddleDown, event::MiddleDown, play::MiddleDown},
    {PendingEvent::LeftUp, event::LeftUp, play::LeftUp},
    {PendingEvent::RightUp, event::RightUp, play::RightUp},
    {PendingEvent::MiddleUp, event::MiddleUp, play::MiddleUp},
    {PendingEvent::Enter, event::MouseEnter, 0},
    {PendingEvent::Exit, event::MouseExit, 0},
    {PendingEvent::Move, event::MouseMove, play::MouseMoved},
    {PendingEvent::WheelUp, event::WheelUp, play::WheelAway},
    {PendingEvent::WheelDown, event::WheelDown, play::WheelTowards},
    {PendingEvent::TextChanged, event::TextChanged, play::TextChanged},
    {PendingEvent::Collision, event::Collision, play::Collision},
};

/// Last part of the name of a script that belongs to an event.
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

double Between(double a, double b, double t) {
    return a + (b - a) * t;
}

/// Actors store an opacity of 256 (opaque) as 0. AlphaForBlending() returns the real opacity, so that two
/// values can be blended. AlphaForLook() converts the result back.
int AlphaForBlending(int alpha) {
    return alpha == 0 ? 256 : alpha;
}
int AlphaForLook(int alpha) {
    return alpha > 255 ? 0 : alpha;
}

Colour ColourFromRGB(uint32_t rgb) {
    return Colour::FromArgb(0xFF000000 | rgb);
}

Colour ColourBetween(uint32_t a, uint32_t b, double t) {
    const Colour from = ColourFromRGB(a);
    const Colour to = ColourFromRGB(b);
    return Colour(RoundCoordinate(Between(from.Red(), to.Red(), t)),
                  RoundCoordinate(Between(from.Green(), to.Green(), t)),
                  RoundCoordinate(Between(from.Blue(), to.Blue(), t)));
}

/// Returns the actor's appearance at a control point. If the presentation file contained none, returns the
/// default appearance.
const ActorState& StateAt(const StepPath& path, int point) {
    static const ActorState plain;
    const PointEvent* event = path.GetPointEvent(point);
    const ActorState* state = event ? event->GetState(0) : nullptr;
    return state ? *state : plain;
}

FX* NormalLook(const GObject* object) {
    return object ? object->FindFX(STATE_NORMAL) : nullptr;
}

Vector3 Between(const Vector3& a, const Vector3& b, double t) {
    return {Between(a.x, b.x, t), Between(a.y, b.y, t), Between(a.z, b.z, t)};
}

/// Returns the nearest control point in the direction of `step` at which the author has set the depth.
/// Returns `point` if there is none.
int PointWithDepth(const StepPath& path, int point, int step) {
    for (int other = point; other > 0 && other < path.GetLastPointIndex(); other += step)
        if (path.GetPointEvent(other)->keyed & property::LocalPosition) return other;
    return point;
}

/// Returns the depth of a 3D model between two control points. If the model fills its frame equally at both
/// control points, it must do so between them, too. Interpolating the depth would not achieve this, because
/// the visible size is not a linear function of the depth.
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

bool Actor::UpdatePrograms() {
    const CallTrace trace("Actor::UpdatePrograms()", this);
    return runningPrograms_.RunProgramsUntilWait(host_->State()) != 0;
}

void Actor::FirePendingEvents(uint32_t events) {
    if (pendingEvents & events & PendingEvent::Reset) PerformRestart();
    uint32_t now = pendingEvents & events;
    pendingEvents &= ~events;
    if (now & PendingEvent::LeftDown) press = Press::Held;
    if (now & PendingEvent::LeftUp && press == Press::Held) press = Press::Released;
    uint32_t elsewhere = now & PendingEvent::ReleasedElsewhere ? uint32_t{PendingEvent::AnyRelease} : 0;
    if (IsControl()) now &= ~elsewhere;
    if (typeCode_ != ActorTypeCode::Text) elsewhere |= PendingEvent::TextChanged;
    for (const NotedEvent& noted : notedEvents) {
        if (!(now & noted.pending)) continue;
        Program* program = FireEvent(noted.code);
        const bool atOnce = pauseBits & PresentationPause || noted.pending == PendingEvent::TextChanged;
        if (program && atOnce) program->ExecuteCurrentProgram(host_->State());
        // If the actor has no list of commands for an event, the scene receives the event. Some events are
        // not passed on, e.g. if the mouse button is released outside the actor.
        if (!program && !(elsewhere & noted.pending)) host_->State().events |= noted.passedOn;
    }
}

void Actor::Restart() {
    pendingEvents |= PendingEvent::Reset;
    restarter_ = host_->State().program;
    for (auto& [who, wait] : waits_) wait.holds = false;
    // A restart ends the pause of the actor. If a later command pauses the actor again, this pause also
    // applies to the restarted actor.
    SetPaused(CommandPause, PauseMode::Clear);
}

void Actor::PerformRestart() {
    std::erase_if(waits_, [this](const auto& wait) {
        return !wait.first || (wait.first != restarter_ && runningPrograms_.Has(wait.first));
    });
    ResetPlayState(true);
    pendingEvents &= ~PendingEvent::Reset;
    OnPathRestarted();
    // Show the start of the path now. Otherwise, it would not be displayed if the actor waits or is paused
    // there.
    ShowCurrentState();
}

void Actor::SaveOriginalState() {
    if (restore_) return;
    const StepPath* path = FirstPath();
    restore_ = [this, path = path ? std::optional(*path) : std::nullopt, kind = SaveForRestore()] {
        AnimStop();
        SetPaused(CommandPause | PresentationPause, PauseMode::Clear);
        if (kind) kind();
        // End all running programs, because they belong to control points of the path that is replaced here.
        runningPrograms_.Clear();
        if (path && FirstPath()) *FirstPath() = *path;
        if (FX* look = NormalLook(FirstObject())) look->RemoveFade();
        hidden_ = false;
    };
}

void Actor::RestoreOriginalState() {
    if (const auto restore = std::exchange(restore_, nullptr)) restore();
    storedScriptCalls_.Clear();
    runPersistence = Persistence::None;
    runPersistenceCount = 0;
    carriedOver = false;
    homeScene = nullptr;
}

void Actor::BeginScene() {
    SaveOriginalState();
    restore_();
    if (VisionStep* step = FirstStep()) step->SetObjectToPoint(1, STATE_NORMAL);
    pendingEvents = 0;
    ResetPlayState(false);
    PrepareObjectsForDisplay();
    UpdateVisibility(true);
}

void Actor::ResetPlayState(bool keep) {
    if (GObject* object = FirstObject()) host_->WatchMouse(*object, *this);
    pathEnded = false;
    if (StepPath* path = FirstPath()) EnterSegment(*path, 0, 1);
    currentPath_ = FirstPath();
    if (!keep) {
        // Apply the appearance at the first control point before playing, so that sounds start with the right
        // volume.
        if (currentPath_) {
            const int start = currentPath_->Curve().FindSegment(0);
            ApplyState(StateAt(*currentPath_, start), StateAt(*currentPath_, start + 1), 0);
        }
        AnimPlay();
    }
    elapsed_ = ahead_ = 0;
    onPoint_ = false;
    currentSegment_ = previousSegment_ = 0;
    runningPrograms_.RemoveAllExcept(keep ? restarter_ : nullptr);
    restarter_ = nullptr;
    if (!keep) {
        waits_.clear();
        homeScene = nullptr;
        pendingEvents = 0;
        press = Press::Never;
        lastPass_.reset();
    }
    if (persistence != Persistence::None) carriedOver = true;
    pathEnded = false;
    runPersistence = persistence;
}

bool Actor::SetPaused(uint32_t mask, PauseMode mode) {
    switch (mode) {
    case PauseMode::Toggle: pauseBits ^= mask; break;
    case PauseMode::Set: pauseBits |= mask; break;
    case PauseMode::Clear: pauseBits &= ~mask; break;
    }
    fadePauses_ &= pauseBits;
    OnPauseChanged();
    return pauseBits != 0;
}

void Actor::EnterSegment(StepPath& path, int from, int to) {
    PointEvent* event = path.GetPointEvent(to);
    if (event) FireEvent(event::PathPointReached(to), &event->program);

    if (FX* look = NormalLook(FirstObject())) {
        const ActorState& before = StateAt(path, from);
        const ActorState& now = StateAt(path, to);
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

bool Actor::UpdateToTime(double time, bool runPrograms) {
    const CallTrace trace("Actor::UpdateToTime()", this);
    const PlayMode mode = host_->Mode();
    if (!mode.stepping) {
        if (GObject* object = FirstObject()) object->Invalidate();
    }
    AdvanceToTime(time);
    EndElapsedWaits();
    if (!currentPath_) return false;
    AdvanceMedia(passLength_, !mode.stepping);
    // Fades continue while the actor waits or has reached the end of its path.
    AdvanceFade();
    passLength_ = 0;
    const FX* fading = FindRunningFade();
    // `fades` is true if the scene must not end before the fade is complete. A fade that repeats forever does
    // not count.
    const bool fades = fading && fading->GetFadeMode() >= 0 && runPersistence == Persistence::None;

    if (HasFinished()) FireEvent(event::MediaFinished);

    const bool goesOn = pauseBits == 0 && !IsStoppedByWait();
    bool programsRun = false;
    // True if the actor has just waited at the start of its path. Its list of commands may contain further
    // waits, so continue the list before the actor moves.
    const bool mayWaitAgain = std::exchange(hasWaited_, false) && previousSegment_ == 0;
    if (runPrograms && (!goesOn || mayWaitAgain)) programsRun = UpdatePrograms();
    if (!goesOn || IsStoppedByWait()) return NeedsScene(programsRun) || fades;

    bool moves = IsActive();
    const int before = previousSegment_;
    programsRun = ApplyElapsedTime(runPrograms);
    if (pendingEvents & PendingEvent::Reset) {
        // `left` is the time that has passed since the last control point. It counts for the next repetition
        // of the path, so that there is no gap between the repetitions.
        const double left = previousSegment_ == before
                                ? 0
                                : elapsed_ - currentPath_->Curve().GetSegmentStart(currentSegment_);
        PerformRestart();
        if (pauseBits == 0) elapsed_ = left;
        moves = true;
        programsRun = ApplyElapsedTime(runPrograms);
    }
    if (moves) ShowCurrentState();
    return NeedsScene(programsRun) || fades;
}

bool Actor::NeedsScene(bool programsRun) const {
    if (runPersistence == Persistence::None || pauseBits != 0)
        return programsRun || IsWaiting() || IsActive();
    return std::ranges::any_of(waits_,
                               [this](const auto& wait) { return !runningPrograms_.Has(wait.first); });
}

// Moves the actor along its path up to the current time. Returns true while one of its programs must
// continue.
bool Actor::ApplyElapsedTime(bool runPrograms) {
    if (!IsActive()) return runPrograms && UpdatePrograms();
    onPoint_ = false;
    currentSegment_ = currentPath_->Curve().FindSegment(elapsed_);
    const bool programsRun = currentSegment_ != previousSegment_
                                 ? MoveToPathSegment(currentSegment_, runPrograms)
                                 : runPrograms && UpdatePrograms();
    if (currentSegment_ >= currentPath_->GetLastPointIndex() - 1 && !IsStoppedByWait())
        onPoint_ = pathEnded = true;
    return programsRun;
}

void Actor::AdvanceToTime(double time) {
    if (pendingEvents & PendingEvent::Reset) PerformRestart();
    // `length` is the time since the actor's last update. It is 0 at the first update.
    const double length = lastPass_ ? std::max(time - *lastPass_, 0.0) : 0;
    lastPass_ = time;
    passLength_ += length;
    if (pauseBits & PresentationPause || length <= 0) return;
    double waited = 0;
    for (auto& [who, wait] : waits_) {
        if (wait.holds) waited = std::max(waited, std::min(wait.left, length));
        wait.left -= length;
    }
    if (pauseBits != 0 || !IsActive() || waited >= length) return;
    const double paidBack = std::min(ahead_, length - waited);
    ahead_ -= paidBack;
    elapsed_ += length - waited - paidBack;
    onPoint_ = false;
    // Record now that the screen does not show the actor's new position yet, because a program may stop the
    // actor before its next update.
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
    for (const auto& [who, wait] : waits_) seconds = std::min(seconds, wait.left);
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

bool Actor::MoveToPathSegment(int segment, bool runPrograms) {
    bool programsRun = false;
    // On a slow computer, the actor may have passed several control points since its last update. Run the
    // list of commands of each of them.
    if (segment - previousSegment_ > 1) {
        for (int i = previousSegment_; i < segment; ++i) {
            EnterSegment(*currentPath_, i, i + 1);
            if (runPrograms) programsRun = UpdatePrograms();
            if (pauseBits != 0 || IsStoppedByWait()) {
                currentSegment_ = i + 1;
                elapsed_ = currentPath_->Curve().GetSegmentStart(currentSegment_);
                break;
            }
        }
    } else {
        EnterSegment(*currentPath_, previousSegment_, segment);
    }
    previousSegment_ = currentSegment_;
    if (runPrograms) {
        if (!qualifiedName.IsEmpty()) {
            host_->RunScript(qualifiedName + ".\"Control Point\".\"" + WString(currentSegment_) + "\"");
        }
        programsRun = UpdatePrograms();
    }
    onPoint_ = IsStoppedByWait() || pauseBits != 0;
    return programsRun;
}

void Actor::ApplyAppearance(const ActorState& from, const ActorState& to, double t) {
    GObject* object = FirstObject();
    FX* look = NormalLook(object);
    if (!look) return;

    const int fromAlpha = AlphaForBlending(from.alpha);
    const int alpha = AlphaForLook(fromAlpha + RoundCoordinate((AlphaForBlending(to.alpha) - fromAlpha) * t));
    if (alpha != look->GetAlpha()) {
        for (int state = STATE_NORMAL; state <= STATE_DISABLED; ++state) {
            if (FX* other = object->FindFX(state)) other->SetAlpha(alpha);
        }
    }

    if (!(from.flags & ActorState::DropShadow)) return;
    Vector3 offset = Between(from.shadowOffset, to.shadowOffset, t);
    offset.RoundToInt();
    look->SetShadowOffset(offset.x, offset.y, offset.z);
    look->SetShadowColour(ColourBetween(from.shadowColour, to.shadowColour, t));
    look->SetShadowAlpha(AlphaForLook(
        static_cast<int>(Between(AlphaForBlending(from.shadowAlpha), AlphaForBlending(to.shadowAlpha), t))));
}

void Actor::ApplyState(const ActorState&, const ActorState&, double) {}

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
        position -= Vector3{size.x * 0.5, size.y * 0.5, size.z * 0.5};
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
    // Segment 0 means that the actor has not started to move. It then stands at its first control point,
    // where segment 1 begins.
    currentSegment_ = std::max(currentSegment_, 1);
    // `t` is the actor's progress between two control points, from 0 to 1. It is 0 if the actor stands
    // exactly on a control point, e.g. because a command has stopped it there.
    const double t =
        onPoint_ ? 0 : std::min(currentPath_->Curve().GetSegmentT(elapsed_, currentSegment_), 1.0);
    const ActorState& from = StateAt(*currentPath_, currentSegment_);
    const ActorState& to = StateAt(*currentPath_, currentSegment_ + 1);
    ApplyState(from, to, t);
    isUnseen_ = !atOnce && host_->Mode().stepping;
    // If `isUnseen_` is true, the displayed object is updated later. Films and animations continue meanwhile.
    if (isUnseen_) return;
    ApplyAppearance(from, to, t);
    UpdatePosition();
}

FX* Actor::FindRunningFade() const {
    FX* look = NormalLook(FirstObject());
    constexpr uint16_t driven = FADE_ACTIVE | FADE_POSITION_GIVEN;
    const bool runs = look && (look->GetFadeFlags() & driven) == driven && look->GetFadeEnabled() &&
                      !look->IsFadePaused() && look->GetAlphaMapBitmap() && (pauseBits & ~fadePauses_) == 0;
    return runs ? look : nullptr;
}

void Actor::AdvanceFade() {
    FX* look = FindRunningFade();
    if (!look) return;
    // The actor alternately fades out and in. With the flag FADE_REVERSED, it fades in first.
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
    const double pass = std::floor(passes);
    const bool backwards = reversed != (std::fmod(pass, 2) != 0);
    look->SetFadePosition(backwards ? 1 - (passes - pass) : passes - pass);
}

} // namespace ambrel
