#include "engine/actors/SoundChannels.h"
#include "engine/display/Bitmap.h"
#include "engine/gui/base/FX.h"
#include "engine/gui/base/GObject.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/gui/base/MouseTracking.h"
#include "engine/gui/base/Screen.h"
#include "engine/gui/base/ScreenEffects.h"
#include "engine/gui/base/Timers.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/base/VirtualScreen.h"
#include "engine/host/CallTrace.h"
#include "engine/host/Notifier.h"
#include "engine/path/VisionStep.h"
#include "engine/presentation/PlaySession.h"
#include "platform/Clock.h"

#include <utility>

namespace ambrel {

namespace {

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
    scene_ = &scene;
    scene.ResetActorDepths(false);
    state.textEdit = {};
    KeepAuthorsPaths(scene);
    {
        const EffectGuard effect(scene.backgroundEffect);
        presentation.RunScript(ScriptName({scene.GetName(), "Birth"}));
        if (GObject* view = presentation.View()) {
            for (Actor* actor : scene.Actors()) {
                if (GObject* object = actor->FirstObject()) object->SetParent(view);
            }
        }
        SceneEnd end;
        do {
            StartScene(scene);
            end = RunScene(scene);
            EndScene(scene);
        } while (end == SceneEnd::Restart);
        presentation.RunScript(ScriptName({scene.GetName(), "Death"}));
        scene.ClearDrawing();
    }
    for (Actor* actor : scene.Actors()) {
        if (actor->runPersistence == Actor::Persistence::None) ForgetFirstPath(*actor);
    }
    SetPaused(false);
    StartMouseOverTracking();
    scene.ResetActorDepths(true);
    StopAllSounds();
}

void PlaySession::RewindScene(VisionChapter& scene) {
    const CallTrace trace("PlaySession::RewindScene()", this);
    LeaveScene(scene);
    scene_ = &scene;
    state.events = 0;
    ResetActors(scene);
    RunEventOnce(scene, event::Birth);
    StartActors(scene);
    scene.UpdateActorTextures();
}

void PlaySession::LeaveScene(VisionChapter& scene) {
    for (Actor* actor : scene.Actors()) {
        StopMoving(*actor);
        actor->EndScene();
        actor->Show();
        actor->runPersistence = Actor::Persistence::None;
    }
    scene.ClearActorCarryMarks();
    scene.ClearDrawing();
}

void PlaySession::StartScene(VisionChapter& scene) {
    const CallTrace trace("PlaySession::StartScene()", this);
    StopMouseOverTracking();
    scenePrograms_.Clear();
    state.ClearProgramTables();
    state.inputEvents.RegisterInputEvents(presentation.programs, 0);
    state.inputEvents.RegisterInputEvents(scene.programs, 1);
    state.events = 0;
    pressed_ = {};
    ResetActors(scene);
    RunEventOnce(scene, event::Birth);
    ResetTimerTicks();
    StartMouseOverTracking();
    TestObjectUnderMouse();
    StartActors(scene);
    scene.UpdateActorTextures();

    finished_ = false;
    // Not the time of the last pass: loading the scene would count as a part of it.
    sceneStart_ = platform::Clock::Current().Milliseconds();
    const double sinceLastPass = static_cast<double>(sceneStart_ - FrameStartTime) * 0.001;
    for (Actor* actor : scene.Actors()) actor->ContinueIn(sinceLastPass);
    pausedTotal_ = 0;
    // Actors begin at their first update after 0. Playing, that forgives a slow first frame; a movie has
    // none.
    sceneTime_ = playback.recording ? 0.001 : 0;
    mouseReleased_ = false;
    pressedBefore_ = mouse.buttons[0];
    keyPressed_ = false;
}

// What the author gave the actors comes before the programs of scene and actors, which may change it.
void PlaySession::ResetActors(VisionChapter& scene) {
    starting_.clear();
    for (Actor* actor : scene.Actors()) {
        if (actor->runPersistence == Actor::Persistence::None || !actor->carriedOver) {
            starting_.push_back(actor);
        }
    }
    for (Actor* actor : starting_) {
        if (!actor->FirstPath()) continue;
        const auto [first, isNew] = firstPaths_.try_emplace(actor, *actor->FirstPath());
        if (!isNew) *actor->FirstPath() = first->second; // the scene starts again
        actor->FirstStep()->SetObjectToPoint(1, STATE_NORMAL);
    }
    for (Actor* actor : starting_) {
        actor->pendingEvents = 0;
        actor->ResetPlayState(false);
        state.inputEvents.RegisterInputEvents(actor->Programs(), 2, true);
        actor->pathRunTime = actor->PathTimeAtPoint(actor->GetLastPathPointIndex() - 1);
        actor->BeginScene();
    }
}

void PlaySession::StartActors(VisionChapter& scene) {
    for (Actor* actor : std::exchange(starting_, {})) {
        if (Program* birth = actor->FireEvent(event::Birth)) {
            birth->ExecuteCurrentProgram(state);
        }
        actor->UpdateVisibility(true);
        actor->qualifiedName = ScriptName({scene.GetName(), actor->Name()});
        presentation.RunScript(actor->qualifiedName + ".\"Birth\"");
    }
    sceneShown_ = true;
}

PlaySession::SceneEnd PlaySession::RunScene(VisionChapter& scene) {
    const CallTrace trace("PlaySession::RunScene()", this);
    PlaybackHost& host = PlaybackHost::Installed();
    const ModalLoop loop;
    bool leave = false;
    while (!(leave && finished_)) {
        DispatchInput(scene);
        state.inputPrograms.RunStep(state);
        scenePrograms_.RunStep(state);

        if (!paused_) {
            finished_ = !UpdateActors(scene) || finished_;
            const double width = presentation.CanvasWidth();
            const double height = presentation.CanvasHeight();
            UpdateSoundListener({width / 2, height / 2, 100}, {0, 0, 0}, {0, 0, -1}, {0, -1, 0});
        }
        MainLoopPass();
        if (!paused_) {
            sceneTime_ = static_cast<double>(FrameStartTime - pausedTotal_ - sceneStart_);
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
    TestObjectUnderMouse();
    bool needTime = false;
    for (Actor* actor : scene.Actors()) {
        needTime = actor->UpdateToTime(sceneTime_ * 0.001) || needTime;
    }
    return needTime;
}

void PlaySession::EndScene(VisionChapter& scene) {
    const CallTrace trace("PlaySession::EndScene()", this);
    RunEventOnce(scene, event::Death);
    KeepLastPicture();
    for (Actor* actor : scene.Actors()) {
        if (actor->runPersistence != Actor::Persistence::None && actor->carriedOver) {
            continue;
        }
        StopActor(*actor);
        actor->EndScene();
        presentation.RunScript(actor->qualifiedName + ".\"Death\"");
    }
    scene.ClearDrawing();
}

// The next scene may show how this one looked at its end.
void PlaySession::KeepLastPicture() {
    std::unique_ptr<Bitmap>& picture = presentation.lastScenePicture_;
    const int width = presentation.properties.canvasWidth;
    const int height = presentation.properties.canvasHeight;
    if (!picture) {
        picture = std::make_unique<Bitmap>();
        picture->Create({.width = width, .height = height});
    } else {
        picture->SetSize(width, height);
    }
    Bitmap* screen = vscreen.GetScreenBitmap();
    if (!sceneShown_ || !screen) {
        picture->FillRect({0, 0, static_cast<double>(width), static_cast<double>(height)}, Colour());
        return;
    }
    PumpMessages();
    const bool presented = std::exchange(PresentFrames, false);
    vscreen.Draw();
    PresentFrames = presented;
    Rect visible;
    Rect cut;
    vscreen.GetVisibleArea(visible, cut);
    picture->Blit(*screen, visible, {0, 0, visible.width, visible.height});
}

void PlaySession::KeepAuthorsPaths(const VisionChapter& scene) {
    if (!PlaybackHost::Installed().RestoresChanges()) return;
    for (Actor* actor : scene.Actors()) {
        if (const StepPath* path = actor->FirstPath()) authorsPaths_.try_emplace(actor, *path);
    }
}

// While editing, the author finds the path as he made it. Players keep it for the next visit of the scene.
void PlaySession::ForgetFirstPath(Actor& actor) {
    firstPaths_.erase(&actor);
    const auto authors = authorsPaths_.extract(&actor);
    if (authors) *actor.FirstPath() = std::move(authors.mapped());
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
        pauseStart_ = FrameStartTime;
    } else {
        pausedTotal_ += FrameStartTime - pauseStart_;
    }
    for (Actor* actor : scene_->Actors()) {
        actor->SetPaused(Actor::PresentationPause, paused ? Actor::PauseMode::Set : Actor::PauseMode::Clear);
    }
}

void PlaySession::TakeScreenBack() {
    PlaybackHost::Installed().CentreView();
    SetScreenEffect(scene_->backgroundEffect);
    scene_->ShowActorsInTexts();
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
    suspendStart_ = FrameStartTime;
    if (watermark_) {
        watermark_->Hide();
    }
    for (Actor* actor : scene_->Actors()) {
        actor->SetPaused(Actor::PresentationPause, Actor::PauseMode::Set);
    }
}

void PlaySession::Resume() {
    const CallTrace trace("PlaySession::Resume()", this);
    if (!scene_ || suspended_ == 0 || --suspended_ > 0) {
        return;
    }
    if (watermark_) {
        watermark_->Show();
    }
    if (paused_) {
        return; // the pause counts this time too
    }
    finished_ = false;
    pausedTotal_ += FrameStartTime - suspendStart_;
    for (Actor* actor : scene_->Actors()) {
        actor->SetPaused(Actor::PresentationPause, Actor::PauseMode::Clear);
    }
}

} // namespace ambrel
