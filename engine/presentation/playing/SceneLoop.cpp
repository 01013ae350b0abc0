#include "engine/actors/MediaActor.h"
#include "engine/actors/SoundChannels.h"
#include "engine/actors/TextActor.h"
#include "engine/display/Bitmap.h"
#include "engine/gui/base/GObject.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/gui/base/Timers.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/base/input/KeyFocus.h"
#include "engine/gui/base/input/LastInput.h"
#include "engine/gui/base/input/MouseTracking.h"
#include "engine/gui/base/looks/BitmapCache.h"
#include "engine/gui/base/looks/FX.h"
#include "engine/gui/base/screen/Screen.h"
#include "engine/gui/base/screen/ScreenEffects.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/gui/controls/view/ViewObject.h"
#include "engine/gui/graphic/ThreeDeeObject.h"
#include "engine/host/ScopedValue.h"
#include "engine/host/log/CallTrace.h"
#include "engine/host/log/Notifier.h"
#include "engine/path/VisionStep.h"
#include "engine/presentation/playing/PlaySession.h"
#include "platform/Clock.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

namespace ambrel {

namespace {

/// Returns the time at which the present pass of the main loop began, in milliseconds. While a movie is
/// recorded, returns the time in the movie.
int64_t LastPass() {
    return playback.recording ? platform::Clock::Current().CurrentMilliseconds() : FrameStartTime;
}

void SetScreenEffect(const WString& spec) {
    if (Screen* screen = vscreen.GetScreen()) screen->SetBackgroundEffect(FindScreenEffect(spec));
}

/// Shows the background effect of a scene. The destructor removes it.
class EffectGuard {
public:
    explicit EffectGuard(const WString& spec) { SetScreenEffect(spec); }
    ~EffectGuard() { SetScreenEffect({}); }
    EffectGuard(const EffectGuard&) = delete;
    EffectGuard& operator=(const EffectGuard&) = delete;
};

void StopMoving(Actor& actor) {
    actor.AnimStop();
    const GObject* object = actor.FirstObject();
    if (FX* look = object ? object->FindFX(STATE_NORMAL) : nullptr; look && look->GetFadeEnabled()) {
        look->SetFadeEnabled(false);
    }
}

double Seconds(int64_t milliseconds) {
    return static_cast<double>(milliseconds) * 0.001;
}

/// Returns the Z coordinate at which the actor's path begins.
double DepthOf(const Actor& actor) {
    const StepPath* path = actor.FirstPath();
    return path ? path->GetPosition(0).z : 0;
}

/// Returns the Z coordinate of the frontmost actor that shows a picture of the previous scene. Returns the
/// lowest possible number if there is none.
double DepthOfLastScene(const VisionChapter* scene) {
    double depth = std::numeric_limits<double>::lowest();
    if (!scene) return depth;
    for (const Actor* actor : scene->Actors())
        if (actor->TypeCode() == ActorTypeCode::LastScene) depth = std::max(depth, DepthOf(*actor));
    return depth;
}

void TestObjectUnderMouse() {
    SetGOverFromMouse(MSG_MOUSEMOVE, mouse.x, mouse.y);
}

} // namespace

void PlaySession::PlayScene(VisionChapter& scene) {
    const CallTrace trace("PlaySession::PlayScene()", this);
    // While a ModalLoop exists, released objects are deleted at once. Otherwise, the objects of this scene
    // would stay in memory until the presentation ends.
    const ModalLoop loop;
    scene_ = &scene;
    PreloadPictures();
    scene.ResetActorDepths(false);
    {
        const EffectGuard effect(scene.backgroundEffect);
        if (GObject* view = presentation.View()) {
            for (Actor* actor : scene.Actors()) {
                if (GObject* object = actor->FirstObject()) object->SetParent(view);
            }
        }
        bool again = false;
        const std::vector<WString> returnScenes = state.returnScenes;
        do {
            // "Return" and "Divert To" have no effect if "Restart" has overridden them.
            state.returnScenes = returnScenes;
            StartScene(scene, again);
            again = RunScene(scene);
            EndScene(scene, again);
            if (PlayCalledPresentation()) again = false;
        } while (again);
        presentation.RunScript(ScriptName({scene.GetName(), "Death"}));
        scene.ClearScriptDrawing();
    }
    SetPaused(false);
    for (Actor* actor : scene.Actors()) {
        if (!actor->ContinuesAcrossScenes()) actor->RestoreOriginalState();
    }
    StartMouseOverTracking();
    scene.ResetActorDepths(true);
}

void PlaySession::RewindScene(VisionChapter& scene) {
    const CallTrace trace("PlaySession::RewindScene()", this);
    ResetScene(scene);
    scene_ = &scene;
    state.DiscardPreviousSceneEvents();
    RunBirthEvents(scene, BeginActors(scene), false);
}

void PlaySession::ResetScene(VisionChapter& scene) {
    for (Actor* actor : scene.Actors()) {
        StopMoving(*actor);
        actor->RestoreOriginalState();
    }
    scene.ClearScriptDrawing();
}

void PlaySession::StartScene(VisionChapter& scene, bool again) {
    const CallTrace trace("PlaySession::StartScene()", this);
    StopMouseOverTracking();
    scenePrograms_.Clear();
    state.DiscardPreviousSceneEvents();
    const std::vector<Actor*> starting = BeginActors(scene);
    PrepareSceneInput(scene, starting);
    if (!again) visibleSince_.reset();
    const std::vector<ShownAnswer> shown = ShowEarlierAnswers(starting, again);
    // Call this function before the actions for the start of the scene run. They can ask the viewer a
    // question, which he answers with the mouse.
    StartMouseOverTracking();
    RunBirthEvents(scene, starting, again);
    ForgetChangedAnswers(shown);
    ResetTimerTicks();
    TestObjectUnderMouse();

    finished_ = false;
    mousePressed_ = mouseReleased_ = false;
    keyPressed_ = false;
    RestartSceneClock(scene);
}

// Starts the scene's clock. If the previous scene ended late, the new scene skips a short time to make up for
// a part of the delay. It does not skip more, because the viewer would miss its beginning. Actors that
// continue from earlier scenes make up for the whole delay.
void PlaySession::RestartSceneClock(const VisionChapter& scene) {
    const int64_t lastStep = lastPass_ - (clock_ - sceneTime_);
    const int64_t left = std::min(clock_ - sceneTime_, MostAhead) + pictureTime_;
    lastPass_ = platform::Clock::Current().CurrentMilliseconds() - (playback.recording ? 0 : left);
    sceneTime_ = stepTime_ = clock_ = 0;
    nextRepeat_ = 0;
    for (Actor* actor : scene.Actors()) actor->SetTimeSinceUpdate(Seconds(lastPass_ - lastStep));
}

void PlaySession::UpdateSceneClock() {
    // After a message box of the desktop, `lastPass_` is later than the last pass of the main loop.
    const int64_t pass = std::max(LastPass(), lastPass_);
    if (!paused_ && suspended_ == 0) clock_ += pass - lastPass_;
    lastPass_ = pass;
}

// Drawing the first picture of a scene can take long. This time does not count as scene time. Otherwise, the
// beginning of the scene would be skipped.
void PlaySession::IgnoreFirstPictureDelay() {
    const int64_t longer = platform::Clock::Current().CurrentMilliseconds() - lastPass_ - pictureTime_;
    if (longer <= 0) return;
    lastPass_ += longer;
    for (Actor* actor : continuingActors_) actor->SetTimeSinceUpdate(Seconds(longer));
}

// Starts all actors that begin with this scene, and returns them. Each actor first gets the settings that the
// author has chosen.
std::vector<Actor*> PlaySession::BeginActors(VisionChapter& scene) {
    std::vector<Actor*> starting;
    for (Actor* actor : scene.Actors()) {
        if (!actor->ContinuesAcrossScenes()) starting.push_back(actor);
    }
    const double length = scene.CalcLength();
    for (Actor* actor : starting) {
        if (auto* film = dynamic_cast<MediaActor*>(actor))
            film->endsScene = scene.endRule == EndRule::AtOnce &&
                              film->persistence == Actor::Persistence::None &&
                              film->PathTime() >= length - Tolerance;
        actor->qualifiedName = ScriptName({actor->homeScene->GetName(), actor->Name()});
        actor->BeginScene();
        // Films and sounds stay paused until the actions for the start of the scene have run, because these
        // actions may delay them.
        if (actor->TypeCode() == ActorTypeCode::Media || actor->TypeCode() == ActorTypeCode::Sound)
            actor->SetPaused(Actor::PresentationPause, Actor::PauseMode::Set);
    }
    return starting;
}

// Runs the actions and scripts for the event Birth, i.e. for the start of the scene and of its actors.
// `starting` are the actors that begin with this scene. `again` is true if the scene plays again.
void PlaySession::RunBirthEvents(VisionChapter& scene, const std::vector<Actor*>& starting, bool again) {
    for (Actor* actor : starting) actor->ExecuteStoredScriptCalls();
    if (!again) presentation.RunScript(ScriptName({scene.GetName(), "Birth"}));
    RunEventProgramOnce(scene, event::Birth);
    for (Actor* actor : starting) {
        // If the actions above have restarted the actor, perform the restart now. Later, it would end the
        // actions for the actor's birth.
        actor->FirePendingEvents(play::RestartActor);
        if (Program* birth = actor->FireEvent(event::Birth)) birth->ExecuteCurrentProgram(state);
        presentation.RunScript(actor->qualifiedName + ".\"Birth\"");
    }
    if (!paused_) PauseOrContinueActors(false);
    scene.UpdateTextsWithActorPictures();
}

/// Divides the time between two drawn pictures into short steps, by which the scene moves forward.
class PlaySession::Steps {
public:
    explicit Steps(int64_t behind = 0) : longest_(std::max(Frame, behind / (Most / 2))) {}
    /// Returns true if there were too many steps, or if they have taken too long. The scene then skips the
    /// rest of the time, so that the next picture is drawn.
    bool AreTooMany() { return ++made_ > Most || platform::Clock::Current().Now() - began_ > MostWork; }
    /// Returns the length of the next step in seconds. `behind` is the time in milliseconds that is left
    /// until the next picture.
    double Length(int64_t behind) const {
        const int64_t count = (behind + longest_ - 1) / longest_;
        return Seconds(behind) / static_cast<double>(count);
    }

private:
    static constexpr int64_t Frame = 17; // duration of a picture at 60 hertz, in milliseconds
    static constexpr int Most = 300;
    static constexpr std::chrono::milliseconds MostWork{100};

    int64_t longest_;
    platform::Clock::Duration began_ = platform::Clock::Current().Now();
    int made_ = 0;
};

// Plays the scene until it ends. Returns true if it must start again.
bool PlaySession::RunScene(VisionChapter& scene) {
    const CallTrace trace("PlaySession::RunScene()", this);
    // True if functions were already waiting for the next pass of the main loop when its last pass ended. The
    // editor adds such functions in every pass, so they are no reason to begin another pass at once.
    bool hadCalls = false;
    for (Steps steps;;) {
        RunSceneStep(scene);
        const bool isSeen = clock_ > 0;
        // True if the main loop must do other work before the next step of the scene, e.g. execute deferred
        // calls.
        const bool wantsPass = !isSeen || (HasDeferredCalls() && !hadCalls) || call.caller ||
                               state.events & play::TogglePause ||
                               (rules_.endsAtErrors && state.events & play::ScriptError) ||
                               (playback.recording && state.events & play::WayOut);
        const bool isLeft = MustEndScene(scene);
        // The step may have shown another actor under the mouse. Send it the event Enter before the mouse
        // moves on. Otherwise, it would not receive Exit, either.
        if (!isLeft) TestObjectUnderMouse();
        Program* waiting = nullptr;
        if (wantsPass || (!isLeft && (paused_ || sceneTime_ >= clock_))) {
            // Leave further input to the next scene. Exception: If this scene has not been visible yet, it
            // handles the input itself. Otherwise, Escape could not stop an endless series of such scenes.
            if (isLeft && isSeen) DelayInputToNextPass();
            if (call.isAwaited) waiting = call.caller;
            ShowNextFrame(scene);
            hadCalls = HasDeferredCalls();
            steps = Steps(clock_ - sceneTime_);
        } else if (!isLeft) {
            PumpMessages();
        }

        // A list of actions may have waited until another presentation ended. Let it run to its end before
        // this scene ends.
        if (waiting && MustEndScene(scene) && !stopped_ && !IsPlaybackAborted()) {
            const ScopedValue ending(isEnding_, true);
            waiting->ExecuteCurrentProgram(state);
        }
        if (MustEndScene(scene))
            return !IsPlaybackAborted() && !(state.events & (play::Stop | play::RestartPresentation)) &&
                   state.WayOut() == play::RestartScene;
        if (rules_.endsAtErrors && !paused_ && state.events & play::ScriptError) {
            Notifier::Current().Tell("Script Error", state.pendingScriptError);
            return false;
        }
        if (std::exchange(state.events, state.events & ~play::TogglePause) & play::TogglePause)
            SetPaused(!paused_);

        // True if there was input. The next step must handle it before the scene moves forward in time.
        const bool isHeard = std::exchange(hasInput_, false);
        if (paused_ || sceneTime_ >= clock_) continue;
        if (steps.AreTooMany())
            sceneTime_ = clock_;
        else if (!isHeard && !NeedsAnotherSceneStep(scene))
            AdvanceSceneTime(scene, steps.Length(clock_ - sceneTime_));
    }
}

// Returns true 60 times per second of scene time, however many pictures are drawn. Actions that are repeated
// while a condition is true run at this rate.
bool PlaySession::IsTimeToRepeat() {
    constexpr double interval = 1000 * PictureTime;
    // Pictures are not drawn at exact intervals. Therefore, return true up to half an interval early.
    const double early = static_cast<double>(sceneTime_) + interval / 2;
    if (early <= nextRepeat_) return false;
    nextRepeat_ = std::max(nextRepeat_ + interval, early);
    return true;
}

// Returns true if another step is necessary at the same scene time, e.g. because a wait has ended and the
// actions after it must run now.
bool PlaySession::NeedsAnotherSceneStep(const VisionChapter& scene) const {
    return needsStep_ ||
           std::ranges::any_of(scene.Actors(), [](const Actor* actor) { return actor->IsRestartPending(); });
}

void PlaySession::RunSceneStep(VisionChapter& scene) {
    const bool hasGoneOn = std::exchange(stepTime_, sceneTime_) != sceneTime_;
    const ScopedValue repeats(state.repeats, IsTimeToRepeat());
    for (Actor* actor : scene.Actors()) actor->AdvanceToTime(Seconds(sceneTime_));
    FireActorEvents(scene);
    DispatchInput();
    state.inputPrograms.RunProgramsUntilWait(state);
    scenePrograms_.RunProgramsUntilWait(state);
    if (hasGoneOn || paused_) RunDelayedTriggers(scene);
    RunTriggers(scene);
    if (!paused_) finished_ = !UpdateActors(scene) || finished_;
    // Restart the scene if FireActorEvents() has postponed this and no other action leaves the scene.
    if (state.events & play::UnconditionalRestart && !(state.events & play::WayOut))
        state.events |= play::RestartScene;
    ++state.step;
}

// Updates all actors to the present scene time. Returns false if all of them have finished, so that the scene
// may end.
bool PlaySession::UpdateActors(VisionChapter& scene) {
    const CallTrace trace("PlaySession::UpdateActors()", this);
    const ScopedValue unseen(catchesUp_, sceneTime_ < clock_);
    needsStep_ = false;
    for (Actor* actor : scene.Actors()) needsStep_ |= actor->EndElapsedWaits();
    bool needTime = false;
    for (Actor* actor : scene.Actors()) {
        const bool hadEnded = actor->pathEnded;
        needTime = actor->UpdateToTime(Seconds(sceneTime_)) || needTime;
        // Stop music at the end of its path if it was to play only until then. Otherwise, music with the
        // option "Loop" would begin again.
        if (!hadEnded && actor->pathEnded && IsOnlyHeard(*actor) &&
            actor->persistence == Actor::Persistence::UntilPathEnds)
            actor->AnimStop();
        RunTriggers(scene);
    }
    return needTime;
}

// Advances the scene time by `seconds`. If an event of an actor is due earlier, e.g. a control point of its
// path, only advances to this event.
void PlaySession::AdvanceSceneTime(const VisionChapter& scene, double seconds) {
    for (const Actor* actor : scene.Actors()) seconds = actor->TimeToNextEvent(seconds);
    sceneTime_ += std::max<int64_t>(static_cast<int64_t>(std::ceil((seconds - Tolerance) * 1000)), 1);
}

// Returns true if the scene must end, because the viewer or a command leaves it, or because it has finished.
bool PlaySession::MustEndScene(const VisionChapter& scene) const {
    if (IsPlaybackAborted() || state.events & play::Leaving) return true;
    if (paused_) return false;
    const bool mayEnd = scene.endRule == EndRule::AtOnce || playback.recording ||
                        (scene.endRule == EndRule::MouseReleased && mouseReleased_) ||
                        (scene.endRule == EndRule::KeyPressed && keyPressed_);
    return state.events & play::RestartScene || (finished_ && mayEnd);
}

void PlaySession::ShowNextFrame(const VisionChapter& scene) {
    for (Actor* actor : scene.Actors()) {
        actor->ShowPostponedState();
        actor->RedrawIfLookChanged();
    }
    const double width = presentation.CanvasWidth();
    const double height = presentation.CanvasHeight();
    UpdateSoundListener({width / 2, height / 2, 100});
    // Update the position of the watermark, because the size of the window may have changed.
    PlaceWatermark();
    VeltroGUI::continuePreloading();
    PreloadNextModel();
    const bool isFirst = clock_ <= 0;
    MainLoopPass();
    if (!visibleSince_) visibleSince_ = platform::Clock::Current().CurrentMilliseconds();
    UpdateSceneClock();
    repeated_.clear();
    if (isFirst) IgnoreFirstPictureDelay();
    if (!paused_) PlaybackHost::Installed().ShowPlayTime(PlayTime());
}

void PlaySession::EndScene(VisionChapter& scene, bool again) {
    const CallTrace trace("PlaySession::EndScene()", this);
    const ScopedValue ending(isEnding_, true);
    pictureTime_ =
        std::clamp<int64_t>(platform::Clock::Current().CurrentMilliseconds() - lastPass_, 0, MostAhead);
    FinishSceneEvents(scene);
    RunEventProgramOnce(scene, event::Death);
    PaintFinalFrameOfScene(scene, again);
    LeaveActorUnderMouse();
    for (Actor* actor : scene.Actors()) {
        if (actor->ContinuesAcrossScenes()) {
            continue;
        }
        StopActor(*actor);
        presentation.RunScript(actor->qualifiedName + ".\"Death\"");
    }
    // The scripts above may have fired further events. Run the actions for these events, too.
    FinishSceneEvents(scene);
    sounds.EndScene();
    scene.ClearScriptDrawing();
}

// If a command has requested to play another presentation, plays it now, because the scene ends. Returns true
// if the current presentation must end afterwards.
bool PlaySession::PlayCalledPresentation() {
    if (!call.caller || IsPlaybackAborted()) return false;
    RunDeferredCalls();
    return (state.events & play::Stop) != 0;
}

void PlaySession::PaintFinalFrameOfScene(const VisionChapter& scene, bool again) {
    const int width = presentation.properties.canvasWidth;
    const int height = presentation.properties.canvasHeight;
    presentation.lastScenePicture_ = std::make_unique<Bitmap>();
    presentation.lastScenePicture_->Create({.width = width, .height = height});
    auto* view = dynamic_cast<ViewObject*>(presentation.View());
    if (!view || !vscreen.GetScreen()) return;
    // Leave further input to the next scene.
    DelayInputToNextPass();
    PumpMessages();
    const double lastSceneDepth = DepthOfLastScene(FollowingScene(scene));
    std::vector<GObject*> leftOut;
    for (Actor* actor : scene.Actors()) {
        actor->ShowPostponedState();
        const bool goesOn = again ? actor->ContinuesAcrossScenes() : ContinuesInNextScene(*actor, scene);
        if (!goesOn || DepthOf(*actor) <= lastSceneDepth) continue;
        for (const auto& step : actor->Steps()) {
            GObject* object = step->GetObject();
            if (object && !object->TestFlags(FLAGS_INVISIBLE)) leftOut.push_back(object);
        }
    }
    for (GObject* object : leftOut) object->SetFlags(FLAG_SUPPRESSED);
    view->DrawCanvasOnto(*presentation.lastScenePicture_);
    for (GObject* object : leftOut) object->ClearFlags(FLAG_SUPPRESSED);
}

void PlaySession::StopActor(Actor& actor) {
    StopMoving(actor);
    if (Program* death = actor.FireEvent(event::Death)) {
        death->ExecuteCurrentProgram(state);
    }
}

void PlaySession::SetPaused(bool paused) {
    if (paused == paused_) {
        return;
    }
    paused_ = playback.paused = paused;
    PauseOrContinueActors(paused);
}

void PlaySession::PauseOrContinueActors(bool held) {
    sounds.SetPaused(held);
    for (Actor* actor : scene_->Actors()) {
        actor->SetPaused(Actor::PresentationPause, held ? Actor::PauseMode::Set : Actor::PauseMode::Clear);
    }
}

void PlaySession::RestoreScreen() {
    PlaybackHost::Installed().ShowCentredCanvas();
    playback.wholeWindow = true;
    SetScreenEffect(scene_->backgroundEffect);
    scene_->ProvideActorPicturesForTexts();
    PreloadPictures();
}

bool PlaySession::IsPlaybackAborted() const {
    return !ProgramRunning || playback.recordingStopped;
}

void PlaySession::SuspendPlayback() {
    const CallTrace trace("PlaySession::Suspend()", this);
    if (!scene_) {
        return;
    }
    UpdateSceneClock();
    // Send Exit now, because actors receive no mouse messages while the scene is suspended.
    if (suspended_ == 0) LeaveActorUnderMouse();
    if (suspended_++ > 0) {
        return;
    }
    // Another window needs the keyboard now. Do not end editing, but only remove the focus, so that the
    // viewer can continue typing later.
    if (state.textEdit.actor) RemoveKeyboardFocus(state.textEdit.actor->GetTextObject());
    if (watermark_) {
        watermark_->Hide();
    }
    PauseOrContinueActors(true);
}

void PlaySession::Resume() {
    const CallTrace trace("PlaySession::Resume()", this);
    if (!scene_ || suspended_ == 0) {
        return;
    }
    // If the mouse is on an actor, e.g. because the viewer has answered a message with a key, the actor has
    // missed the event Enter. After this call, it receives Enter with the next step of the scene.
    if (suspended_ == 1) LeaveActorUnderMouse();
    if (--suspended_ > 0) {
        return;
    }
    // A message box of the desktop stops the main loop, so the time of its last pass may be long ago.
    lastPass_ = platform::Clock::Current().CurrentMilliseconds();
    UpdateHeldMouseButtons();
    if (state.textEdit.actor) {
        TextObject* text = state.textEdit.actor->GetTextObject();
        SetKeyboardFocus(text);
        // Tell the text field that its position on the screen may have changed.
        text->HostObjectMoved();
    }
    if (watermark_) {
        watermark_->Show();
    }
    if (paused_) {
        return;
    }
    finished_ = false;
    PauseOrContinueActors(false);
}

} // namespace ambrel
