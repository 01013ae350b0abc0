#include "engine/actors/MediaActor.h"
#include "engine/actors/SoundChannels.h"
#include "engine/actors/TextActor.h"
#include "engine/display/Bitmap.h"
#include "engine/gui/base/BitmapCache.h"
#include "engine/gui/base/FX.h"
#include "engine/gui/base/GObject.h"
#include "engine/gui/base/KeyFocus.h"
#include "engine/gui/base/LastInput.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/gui/base/MouseTracking.h"
#include "engine/gui/base/Screen.h"
#include "engine/gui/base/ScreenEffects.h"
#include "engine/gui/base/Timers.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/base/VirtualScreen.h"
#include "engine/gui/controls/ViewObject.h"
#include "engine/gui/graphic/ThreeDeeObject.h"
#include "engine/host/CallTrace.h"
#include "engine/host/Notifier.h"
#include "engine/host/ScopedValue.h"
#include "engine/path/VisionStep.h"
#include "engine/presentation/PlaySession.h"
#include "platform/Clock.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

namespace ambrel {

namespace {

/// What a scene's time goes by, in milliseconds. In a movie, each picture leads to the time of the next one.
int64_t LastPass() {
    return playback.recording ? platform::Clock::Current().Milliseconds() : FrameStartTime;
}

void SetScreenEffect(const WString& spec) {
    if (Screen* screen = vscreen.GetScreen()) screen->SetEffect(FindScreenEffect(spec));
}

/// Runs an effect behind a scene.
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

/// The depth at which the actor begins.
double DepthOf(const Actor& actor) {
    const StepPath* path = actor.FirstPath();
    return path ? path->GetPosition(0).z : 0;
}

/// The depth of the scene's frontmost Last Scene actor. Whatever stays on behind it is covered by it.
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
    const ModalLoop loop; // what the scene leaves, such as its drawing, goes while the next one plays
    scene_ = &scene;
    ExpectPictures();
    scene.ResetActorDepths(false);
    {
        const EffectGuard effect(scene.backgroundEffect);
        if (GObject* view = presentation.View()) {
            for (Actor* actor : scene.Actors()) {
                if (GObject* object = actor->FirstObject()) object->SetParent(view);
            }
        }
        bool again = false;
        do {
            StartScene(scene, again);
            again = RunScene(scene);
            EndScene(scene, again);
            if (PlayCalled()) again = false;
        } while (again);
        presentation.RunScript(ScriptName({scene.GetName(), "Death"}));
        scene.ClearDrawing();
    }
    SetPaused(false);
    for (Actor* actor : scene.Actors()) {
        if (!actor->RunsOn()) actor->LeaveStage();
    }
    StartMouseOverTracking();
    scene.ResetActorDepths(true);
}

void PlaySession::RewindScene(VisionChapter& scene) {
    const CallTrace trace("PlaySession::RewindScene()", this);
    LeaveScene(scene);
    scene_ = &scene;
    state.ForgetEvents();
    RunBirths(scene, BeginActors(scene), false);
}

void PlaySession::LeaveScene(VisionChapter& scene) {
    for (Actor* actor : scene.Actors()) {
        StopMoving(*actor);
        actor->LeaveStage();
    }
    scene.ClearDrawing();
}

void PlaySession::StartScene(VisionChapter& scene, bool again) {
    const CallTrace trace("PlaySession::StartScene()", this);
    StopMouseOverTracking();
    scenePrograms_.Clear();
    state.ForgetEvents();
    const std::vector<Actor*> starting = BeginActors(scene);
    BeginInput(scene, starting);
    StartMouseOverTracking(); // programs may ask something
    RunBirths(scene, starting, again);
    ResetTimerTicks();
    TestObjectUnderMouse();

    finished_ = false;
    mouseReleased_ = false;
    keyPressed_ = false;
    StartClock(scene);
}

// A scene takes over what the one before has left of the clock's time, but not what lies between them. After
// a stop, nobody misses its beginning. Who stays on gets all of the time.
void PlaySession::StartClock(const VisionChapter& scene) {
    const int64_t lastStep = lastPass_ - (clock_ - sceneTime_);
    const int64_t left = std::min(clock_ - sceneTime_, MostAhead) + pictureTime_;
    lastPass_ = platform::Clock::Current().Milliseconds() - (playback.recording ? 0 : left);
    sceneTime_ = stepTime_ = clock_ = 0;
    nextRepeat_ = 0;
    begun_.clear();
    for (Actor* actor : scene.Actors()) actor->ContinueIn(Seconds(lastPass_ - lastStep));
}

void PlaySession::ReadClock() {
    const int64_t pass = LastPass();
    if (!paused_ && suspended_ == 0) clock_ += std::max<int64_t>(pass - lastPass_, 0);
    lastPass_ = pass;
}

// What it has taken longer than the last one before is not the scene's time, either.
void PlaySession::ForgiveFirstPicture(const VisionChapter& scene) {
    const int64_t longer = platform::Clock::Current().Milliseconds() - lastPass_ - pictureTime_;
    if (longer <= 0) return;
    lastPass_ += longer;
    for (Actor* actor : scene.Actors())
        if (actor->homeScene) actor->ContinueIn(Seconds(longer));
}

// All that begin with the scene, as their author made them.
std::vector<Actor*> PlaySession::BeginActors(VisionChapter& scene) {
    std::vector<Actor*> starting;
    for (Actor* actor : scene.Actors()) {
        if (!actor->RunsOn()) starting.push_back(actor);
    }
    double length = 0;
    for (const Actor* actor : scene.Actors()) length = std::max(length, actor->PathTime());
    for (Actor* actor : starting) {
        if (auto* film = dynamic_cast<MediaActor*>(actor))
            film->endsScene = scene.endRule == EndRule::AtOnce && film->PathTime() >= length - Tolerance;
        actor->qualifiedName = ScriptName({scene.GetName(), actor->Name()});
        actor->BeginScene();
        // Not a moment of a film or a sound is heard that its birth keeps for later.
        if (actor->TypeCode() == ActorTypeCode::Media || actor->TypeCode() == ActorTypeCode::Sound)
            actor->SetPaused(Actor::PresentationPause, Actor::PauseMode::Set);
    }
    return starting;
}

// What they change stays: nothing puts actors back or fits them afterwards.
void PlaySession::RunBirths(VisionChapter& scene, const std::vector<Actor*>& starting, bool again) {
    for (Actor* actor : starting) actor->AnswerWaitingCalls();
    if (!again) presentation.RunScript(ScriptName({scene.GetName(), "Birth"}));
    RunEventOnce(scene, event::Birth);
    for (Actor* actor : starting) {
        if (Program* birth = actor->FireEvent(event::Birth)) birth->ExecuteCurrentProgram(state);
        presentation.RunScript(actor->qualifiedName + ".\"Birth\"");
    }
    if (!paused_) Hold(false);
    scene.RefreshTexts();
}

/// How the scene's time follows the clock between two pictures.
class PlaySession::Steps {
public:
    explicit Steps(int64_t behind = 0) : longest_(std::max(Frame, behind / (Most / 2))) {}
    /// True when what is left has to go at once, so that there is a picture again.
    bool AreTooMany() { return ++made_ > Most || platform::Clock::Current().Now() - began_ > MostWork; }
    /// Of the next one, in seconds. All are about as long.
    double Length(int64_t behind) const {
        const int64_t count = (behind + longest_ - 1) / longest_;
        return Seconds(behind) / static_cast<double>(count);
    }

private:
    static constexpr int64_t Frame = 17; // at 60 hertz
    static constexpr int Most = 300;
    static constexpr std::chrono::milliseconds MostWork{100};

    int64_t longest_;
    platform::Clock::Duration began_ = platform::Clock::Current().Now();
    int made_ = 0;
};

// True when the scene is to start again.
bool PlaySession::RunScene(VisionChapter& scene) {
    const CallTrace trace("PlaySession::RunScene()", this);
    bool hadCalls = false; // the editor has some that queue themselves anew in each pass
    for (Steps steps;;) {
        MakeStep(scene);
        const bool isSeen = clock_ > 0;
        // What this step has brought needs a pass at once.
        const bool wantsPass = !isSeen || (HasDeferredCalls() && !hadCalls) || call.caller ||
                               state.events & play::TogglePause ||
                               (rules_.endsAtErrors && state.events & play::ScriptError) ||
                               (playback.recording && state.events & play::WayOut);
        const bool isLeft = IsLeft(scene);
        Program* waiting = nullptr;
        if (wantsPass || (!isLeft && (paused_ || sceneTime_ >= clock_))) {
            // For the next scene. Several that are left at once must not keep Escape waiting for good.
            if (isLeft && isSeen) LetInputWait();
            if (call.isAwaited) waiting = call.caller;
            MakePicture(scene);
            hadCalls = HasDeferredCalls();
            steps = Steps(clock_ - sceneTime_);
        } else if (!isLeft) {
            PumpMessages();
        }

        if (waiting && IsLeft(scene) && !stopped_ && !IsCutShort()) { // what it has waited for is there now
            const ScopedValue ending(isEnding_, true);
            waiting->ExecuteCurrentProgram(state);
        }
        if (IsLeft(scene)) return !IsCutShort() && (state.events & play::WayOut) == play::RestartScene;
        if (rules_.endsAtErrors && !paused_ && state.events & play::ScriptError) {
            Notifier::Current().Tell("Script Error", state.pendingScriptError);
            return false;
        }
        if (std::exchange(state.events, state.events & ~play::TogglePause) & play::TogglePause)
            SetPaused(!paused_);

        const bool isHeard = std::exchange(hasInput_, false); // before time goes on
        if (isHeard || paused_) BeginMoment();
        if (paused_ || sceneTime_ >= clock_) continue;
        if (steps.AreTooMany())
            sceneTime_ = clock_;
        else if (!isHeard && !HasMoreToDo(scene))
            GoOn(scene, steps.Length(clock_ - sceneTime_));
    }
}

// As often on each screen, however many steps that takes: 60 times a second.
bool PlaySession::IsTimeToRepeat() {
    constexpr double interval = 1000 * PictureTime;
    const double early = static_cast<double>(sceneTime_) + interval / 2; // pictures do not come evenly
    if (early <= nextRepeat_) return false;
    nextRepeat_ = std::max(nextRepeat_ + interval, early);
    return true;
}

// What a wait has held goes on at once, and what was fired or restarted begins, so that no time is lost.
bool PlaySession::HasMoreToDo(const VisionChapter& scene) const {
    return waitsEnd_ || state.events & play::Triggers ||
           std::ranges::any_of(scene.Actors(), [](const Actor* actor) { return actor->IsToStartOver(); });
}

// Each trigger begins only once in it: they may fire themselves.
void PlaySession::BeginMoment() {
    begun_.clear();
    if (!state.triggers.empty()) state.events |= play::Triggers;
}

void PlaySession::MakeStep(VisionChapter& scene) {
    const bool hasGoneOn = std::exchange(stepTime_, sceneTime_) != sceneTime_;
    if (hasGoneOn) BeginMoment();
    const ScopedValue repeats(state.repeats, IsTimeToRepeat());
    TestObjectUnderMouse();
    for (Actor* actor : scene.Actors()) actor->KeepTime(Seconds(sceneTime_));
    FireActorEvents(scene);
    DispatchInput(scene);
    state.inputPrograms.RunStep(state);
    scenePrograms_.RunStep(state);
    if (hasGoneOn) { // those that fire each other without a wait have a step each
        begun_.insert(state.triggers.begin(), state.triggers.end());
        state.events &= ~play::Triggers;
    }
    if (!paused_) finished_ = !UpdateActors(scene) || finished_;
    ++state.step;
}

// False once no actor needs more time.
bool PlaySession::UpdateActors(VisionChapter& scene) {
    const CallTrace trace("PlaySession::UpdateActors()", this);
    const ScopedValue unseen(catchesUp_, sceneTime_ < clock_);
    waitsEnd_ = false;
    for (Actor* actor : scene.Actors()) waitsEnd_ |= actor->EndWaits();
    bool needTime = false;
    for (Actor* actor : scene.Actors()) {
        needTime = actor->UpdateToTime(Seconds(sceneTime_)) || needTime;
    }
    return needTime;
}

// Or to the next thing that is due on any actor. What is due in one millisecond happens together.
void PlaySession::GoOn(const VisionChapter& scene, double seconds) {
    for (const Actor* actor : scene.Actors()) seconds = actor->DueWithin(seconds);
    sceneTime_ += std::max<int64_t>(static_cast<int64_t>(std::ceil((seconds - Tolerance) * 1000)), 1);
}

// A way out was taken, or the scene has come to its end.
bool PlaySession::IsLeft(const VisionChapter& scene) const {
    if (IsCutShort() || state.events & play::Leaving) return true;
    if (paused_) return false; // everything else waits until the scene goes on
    const bool mayEnd = scene.endRule == EndRule::AtOnce || playback.recording ||
                        (scene.endRule == EndRule::MouseReleased && mouseReleased_) ||
                        (scene.endRule == EndRule::KeyPressed && keyPressed_);
    return state.events & play::RestartScene || (finished_ && mayEnd);
}

void PlaySession::MakePicture(const VisionChapter& scene) {
    for (Actor* actor : scene.Actors()) actor->ShowUnseenPasses();
    const double width = presentation.CanvasWidth();
    const double height = presentation.CanvasHeight();
    UpdateSoundListener({width / 2, height / 2, 100}, {0, 0, 0}, {0, 0, -1}, {0, -1, 0});
    PlaceWatermark(); // the window may have another size
    VeltroGUI::readExpectedBitmaps();
    ReadExpectedModel();
    const bool isFirst = clock_ <= 0;
    MainLoopPass();
    ReadClock();
    repeated_.clear();
    if (isFirst) ForgiveFirstPicture(scene);
    if (!paused_) PlaybackHost::Installed().ShowPlayTime(PlayTime());
}

void PlaySession::EndScene(VisionChapter& scene, bool again) {
    const CallTrace trace("PlaySession::EndScene()", this);
    const ScopedValue ending(isEnding_, true);
    pictureTime_ = std::clamp<int64_t>(platform::Clock::Current().Milliseconds() - lastPass_, 0, MostAhead);
    FinishEvents(scene);
    RunEventOnce(scene, event::Death);
    KeepLastPicture(scene, again);
    for (Actor* actor : scene.Actors()) {
        if (actor->RunsOn()) {
            continue;
        }
        StopActor(*actor);
        presentation.RunScript(actor->qualifiedName + ".\"Death\"");
    }
    FinishEvents(scene); // of these programs
    sounds.EndScene();
    scene.ClearDrawing();
}

// No scene may follow in which it could play. True when this presentation ends with it.
bool PlaySession::PlayCalled() {
    if (!call.caller || IsCutShort()) return false;
    RunDeferredCalls();
    return (state.events & play::Stop) != 0;
}

void PlaySession::KeepLastPicture(const VisionChapter& scene, bool again) {
    const int width = presentation.properties.canvasWidth;
    const int height = presentation.properties.canvasHeight;
    presentation.lastScenePicture_ = std::make_unique<Bitmap>();
    presentation.lastScenePicture_->Create({.width = width, .height = height});
    auto* view = dynamic_cast<ViewObject*>(presentation.View());
    if (!view || !vscreen.GetScreen()) return;
    LetInputWait(); // it is for the next scene
    PumpMessages();
    const double lastSceneDepth = DepthOfLastScene(FollowingScene(scene));
    std::vector<GObject*> leftOut;
    for (Actor* actor : scene.Actors()) {
        actor->ShowUnseenPasses();
        const bool goesOn = again ? actor->RunsOn() : GoesOn(*actor, scene);
        if (!goesOn || DepthOf(*actor) <= lastSceneDepth) continue;
        for (const auto& step : actor->Steps()) {
            GObject* object = step->GetObject();
            if (object && !object->TestFlags(FLAGS_INVISIBLE)) leftOut.push_back(object);
        }
    }
    for (GObject* object : leftOut) object->SetFlags(FLAG_SUPPRESSED);
    view->PaintOn(*presentation.lastScenePicture_);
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
    Hold(paused);
}

void PlaySession::Hold(bool held) {
    sounds.SetPaused(held);
    for (Actor* actor : scene_->Actors()) {
        actor->SetPaused(Actor::PresentationPause, held ? Actor::PauseMode::Set : Actor::PauseMode::Clear);
    }
}

void PlaySession::TakeScreenBack() {
    PlaybackHost::Installed().CentreView();
    playback.wholeWindow = true;
    SetScreenEffect(scene_->backgroundEffect);
    scene_->ShowActorsInTexts();
    ExpectPictures();
}

bool PlaySession::IsCutShort() const {
    return !ProgramRunning || playback.recordingFailed;
}

void PlaySession::Suspend() {
    const CallTrace trace("PlaySession::Suspend()", this);
    if (!scene_) {
        return;
    }
    ReadClock();
    if (suspended_++ > 0) {
        return;
    }
    // The keys belong to others now, and the viewer has not accepted what he is typing.
    if (state.textEdit.actor) RemoveKeyboardFocus(state.textEdit.actor->GetTextObject());
    if (watermark_) {
        watermark_->Hide();
    }
    Hold(true);
}

void PlaySession::Resume() {
    const CallTrace trace("PlaySession::Resume()", this);
    if (!scene_ || suspended_ == 0 || --suspended_ > 0) {
        return;
    }
    lastPass_ = LastPass();
    FollowButtons();
    if (state.textEdit.actor) {
        TextObject* text = state.textEdit.actor->GetTextObject();
        SetKeyboardFocus(text);
        text->HostMoved(); // the window may have another size
    }
    if (watermark_) {
        watermark_->Show();
    }
    if (paused_) {
        return;
    }
    finished_ = false;
    Hold(false);
}

} // namespace ambrel
