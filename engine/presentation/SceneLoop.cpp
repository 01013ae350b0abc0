#include "engine/actors/MediaActor.h"
#include "engine/actors/SoundChannels.h"
#include "engine/display/Bitmap.h"
#include "engine/gui/base/BitmapCache.h"
#include "engine/gui/base/FX.h"
#include "engine/gui/base/GObject.h"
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
#include "engine/path/VisionStep.h"
#include "engine/presentation/PlaySession.h"
#include "platform/Clock.h"

#include <algorithm>
#include <utility>

namespace ambrel {

namespace {

/// What a scene's time goes by, in milliseconds. In a movie, each picture leads to the time of the next one.
int64_t LastPass() {
    return playback.recording ? platform::Clock::Current().Milliseconds() : FrameStartTime;
}

/// In milliseconds. Actors begin at their first update after 0. Playing, that forgives a slow first frame; a
/// movie has none. From then on they are a hair ahead, so that no rounding adds a picture at their end.
constexpr double MovieBegin = 0.001, MovieLead = 0.002;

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
            again = RunScene(scene) == SceneEnd::Restart;
            EndScene(scene, again);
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
    // Not the time of the last pass: loading the scene would count as a part of it.
    sceneStart_ = platform::Clock::Current().Milliseconds();
    const double sinceLastPass = static_cast<double>(sceneStart_ - LastPass()) * 0.001;
    for (Actor* actor : scene.Actors()) actor->ContinueIn(sinceLastPass);
    pausedTotal_ = 0;
    sceneTime_ = playback.recording ? MovieBegin : 0;
    mouseReleased_ = false;
    keyPressed_ = false;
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

PlaySession::SceneEnd PlaySession::RunScene(VisionChapter& scene) {
    const CallTrace trace("PlaySession::RunScene()", this);
    PlaybackHost& host = PlaybackHost::Installed();
    bool leave = false;
    while (!(leave && finished_)) {
        TestObjectUnderMouse();
        FireActorEvents(scene);
        DispatchInput(scene);
        state.inputPrograms.RunStep(state);
        scenePrograms_.RunStep(state);

        if (!paused_) {
            finished_ = !UpdateActors(scene) || finished_;
            const double width = presentation.CanvasWidth();
            const double height = presentation.CanvasHeight();
            UpdateSoundListener({width / 2, height / 2, 100}, {0, 0, 0}, {0, 0, -1}, {0, -1, 0});
        }
        // Each picture of a movie is seen for a while, and this one would be when the scene is over.
        if (playback.recording && leave && finished_) break;
        PlaceWatermark(); // the window may have another size
        VeltroGUI::readExpectedBitmaps();
        ReadExpectedModel();
        MainLoopPass();
        if (!paused_) {
            sceneTime_ = static_cast<double>(LastPass() - pausedTotal_ - sceneStart_) +
                         (playback.recording ? MovieLead : 0);
            host.ShowPlayTime(PlayTime());
        }

        if (IsCutShort() || state.events & play::Leaving) {
            return SceneEnd::Done;
        }
        const bool togglesPause = state.events & play::TogglePause;
        state.events &= ~play::TogglePause;
        if (paused_) {
            // Everything else waits until the scene goes on.
            if (togglesPause) SetPaused(false);
            continue;
        }
        if (state.events & play::RestartScene) {
            StopMouseOverTracking();
            return SceneEnd::Restart;
        }
        if (std::exchange(state.events, state.events & ~play::ScriptError) & play::ScriptError &&
            rules_.endsAtErrors) {
            Notifier::Current().Tell("Script Error", state.pendingScriptError);
            return SceneEnd::Done;
        }
        if (togglesPause) {
            SetPaused(true);
        }
        leave = leave || scene.endRule == EndRule::AtOnce || playback.recording ||
                (scene.endRule == EndRule::MouseReleased && mouseReleased_) ||
                (scene.endRule == EndRule::KeyPressed && keyPressed_);
    }
    return SceneEnd::Done;
}

// False once no actor needs more time.
bool PlaySession::UpdateActors(VisionChapter& scene) {
    const CallTrace trace("PlaySession::UpdateActors()", this);
    bool needTime = false;
    for (Actor* actor : scene.Actors()) {
        needTime = actor->UpdateToTime(sceneTime_ * 0.001) || needTime;
    }
    return needTime;
}

void PlaySession::EndScene(VisionChapter& scene, bool again) {
    const CallTrace trace("PlaySession::EndScene()", this);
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

// The next scene may show how this one looked at its end, without those who will be there themselves.
void PlaySession::KeepLastPicture(const VisionChapter& scene, bool again) {
    const int width = presentation.properties.canvasWidth;
    const int height = presentation.properties.canvasHeight;
    presentation.lastScenePicture_ = std::make_unique<Bitmap>();
    presentation.lastScenePicture_->Create({.width = width, .height = height});
    auto* view = dynamic_cast<ViewObject*>(presentation.View());
    if (!view || !vscreen.GetScreen()) return;
    PumpMessages();
    std::vector<GObject*> leftOut;
    for (const Actor* actor : scene.Actors()) {
        if (again ? !actor->RunsOn() : !GoesOn(*actor, scene)) continue;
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
    if (paused) {
        pauseStart_ = LastPass();
    } else {
        pausedTotal_ += LastPass() - pauseStart_;
    }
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
    SetScreenEffect(scene_->backgroundEffect);
    scene_->ShowActorsInTexts();
    ExpectPictures();
}

bool PlaySession::IsCutShort() const {
    return !ProgramRunning || playback.recordingFailed;
}

void PlaySession::Suspend() {
    const CallTrace trace("PlaySession::Suspend()", this);
    AcceptTypedText(); // the keys belong to others now
    if (!scene_ || suspended_++ > 0) {
        return;
    }
    suspendStart_ = LastPass();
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
    FollowButtons();
    if (watermark_) {
        watermark_->Show();
    }
    if (paused_) {
        return; // the pause counts this time too
    }
    finished_ = false;
    pausedTotal_ += LastPass() - suspendStart_;
    Hold(false);
}

} // namespace ambrel
