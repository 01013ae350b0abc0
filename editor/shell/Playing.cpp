#include "editor/shell/Playing.h"

#include "editor/Editor.h"
#include "editor/bars/PropertyBars.h"
#include "editor/menus/CommandActions.h"
#include "editor/menus/ViewSwitches.h"
#include "editor/scene/Selection.h"
#include "editor/scene/storyboard/Scenes.h"
#include "editor/scene/storyboard/Storyboard.h"
#include "editor/shell/CrashFile.h"
#include "editor/shell/Desk.h"
#include "engine/actors/LastSceneActor.h"
#include "engine/actors/MediaActor.h"
#include "engine/commands/script/ScriptHost.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/gui/base/input/PointerNumbers.h"
#include "engine/gui/base/input/Pointers.h"
#include "engine/gui/base/screen/Screen.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/gui/controls/OnScreenKBObject.h"
#include "engine/gui/controls/view/ViewObject.h"
#include "engine/gui/graphic/MediaObject.h"
#include "engine/host/ScopedValue.h"
#include "engine/host/files/Files.h"
#include "engine/host/files/VeltroFile.h"
#include "engine/host/log/Log.h"
#include "engine/host/log/ShowMessageOnce.h"
#include "engine/presentation/MediaFolder.h"
#include "engine/presentation/ScreenOptions.h"
#include "engine/presentation/playing/PlaySession.h"
#include "engine/presentation/playing/Surroundings.h"

#include <optional>
#include <utility>

namespace ambrel {

namespace {

template <class Kind, class Do>
void ForEach(const VisionChapter& scene, ActorTypeCode kind, Do action) {
    for (Actor* actor : scene.Actors())
        if (actor->TypeCode() == kind) action(static_cast<Kind&>(*actor));
}

/// Returns advice for the author if a script uses the name of something that is not defined.
WString AdviceOnUndefined(const WString& error, const Variables& variables) {
    for (int i = 0; i < variables.Count(); ++i) {
        const WString& name = variables[i].Name();
        if (error.Find((u"'" + name + u"' undefined").View()) != WString::npos)
            return u"To use the variable " + name +
                   u" in a script, choose it under Argument Variable, and write argument.";
    }
    return u"Earlier scenes may set it. To play from the beginning, press P.";
}

/// Changes the screen as the presentation requires, e.g. to full screen. The destructor restores the editor's
/// screen.
class AskedScreen {
public:
    explicit AskedScreen(const PresentationProperties& asked) {
        const bool isWindowed = vscreen.IsScreenMode(ScreenMode::Windowed);
        const platform::Size canvas{asked.canvasWidth, asked.canvasHeight};
        const bool isOther = isWindowed ? asked.forceFullScreen || !FitsOnMonitor(canvas)
                                        : asked.forceWindowed && FitsOnMonitor(canvas);
        if (playback.recording || !isOther) return;
        const Screen& screen = *vscreen.GetScreen();
        before_ = screen.Settings();
        place_ = screen.Window()->Framed();
        if (isWindowed)
            // Do not store the size of the window. The desktop itself restores it when the full screen ends.
            before_->modeWidth = before_->screenWidth = 0;
        ApplyScreenOptions(asked, canvas);
    }
    ~AskedScreen() {
        if (!before_ || !ProgramRunning) return;
        const int pointer = CurrentMousePointer();
        platform::Window& window = *vscreen.GetScreen()->Window();
        if (before_->mode != ScreenMode::Windowed) {
            window.SetSize({place_.width, place_.height});
            window.MoveTo({place_.x, place_.y});
        }
        vscreen.ChangeScreen(0, *before_);
        VeltroGUI::SetCursor(pointer);
    }
    AskedScreen(const AskedScreen&) = delete;
    AskedScreen& operator=(const AskedScreen&) = delete;

private:
    std::optional<DisplaySettings> before_;
    platform::Area place_;
};

/// Returns the rules for playing a presentation in the editor. Escape always ends the presentation here, even
/// if the author has turned this off for viewers.
PlayRules RulesOf(const PresentationProperties& properties) {
    return {.cursorKeysNavigate = !properties.ignoreCursorKeys, .spaceBarPauses = !properties.ignoreSpaceBar};
}

} // namespace

void ShowMediaCounters(const VisionChapter& scene, bool show) {
    ForEach<MediaActor>(scene, ActorTypeCode::Media, [show](MediaActor& actor) {
        if (MediaObject* media = actor.GetMediaObject()) media->ShowPositionCounter(show);
    });
}

/// Prepares the editor for playing, e.g. hides the tool bars. The destructor shows everything again.
class Playing::Stage {
public:
    explicit Stage(Playing& playing)
        : playing_(playing), editor_(playing.editor_), scene_(editor_.currentChapter),
          editing_(editor_.viewMode == ViewMode::Actors), backdrop_(std::exchange(ShowBackdrop, false)),
          canvasEdited_(std::exchange(vscreen.sceneEditing, true)) {
        if (scene_) EndTextEditing(editor_);
        // Save the author's work now, because the actors change while the presentation plays.
        editor_.crashFile->Save();
        playing_.playing_ = true;
        if (scene_) editor_.selection->RemoveEditHooks(*scene_);
        editor_.desk->HideGUI();
        editor_.storyboard->HideSmallChapterViews();
        // The actors are still where the author has edited them. Hide them until the scene begins.
        if (scene_) scene_->ShowOrHideActorObjects(false);
        SetUpView();
        PresentationPointer = pointer::Arrow;
    }

    ~Stage() {
        PresentationPointer = -1;
        VeltroGUI::SetCursor(pointer::Arrow);
        ShowBackdrop = backdrop_;
        vscreen.sceneEditing = canvasEdited_;
        playing_.playing_ = false;
        if (!ProgramRunning) return;
        RestoreView();
        LastSceneActor::ClearChapterDeath(*editor_.presentation);
        if (editing_)
            ResumeEditing();
        else
            editor_.scenes->EnterEditChapterView();
        editor_.desk->ReshowGUI();
        const Screen& screen = *vscreen.GetScreen();
        if (screen.GetWidth() != screenWidth_ || screen.GetHeight() != screenHeight_) {
            editor_.desk->ScreenResized();
            editor_.desk->CentreAllScenes();
        }
    }
    Stage(const Stage&) = delete;
    Stage& operator=(const Stage&) = delete;

    /// Unloads the pictures, sounds and films of the edited scene, because another scene or presentation will
    /// play. They are loaded again afterwards.
    void PutSceneAway() {
        if (scene_) scene_->SetPurgeState(true);
    }

private:
    void SetUpView() {
        ViewObject& view = *editor_.view;
        viewShown_ = view.IsVisible();
        view.PushView();
        PlaybackHost::Installed().ShowCentredCanvas();
        view.SetShowScrollers(false);
        view.SetShowGrid(false);
        view.SetShowBounds(false);
        view.SetInteractive(false);
        view.SetDrawCanvasBackground(true);
        // Clear the whole screen now, because only the canvas is redrawn while the presentation plays. The
        // view is hidden meanwhile.
        view.Hide();
        vscreen.GetScreen()->ClearToBackground();
        vscreen.GetScreen()->Invalidate();
        vscreen.Draw();
        view.Show();
    }

    void RestoreView() {
        ViewObject& view = *editor_.view;
        view.ShowUnzoomedCanvas(CanvasSize::Own);
        view.PopView();
        view.SetInteractive(editing_);
        view.SetDrawCanvasBackground(editing_);
        if (!viewShown_) view.Hide();
        if (!editing_) return;
        ApplyViewSettings(editor_);
    }

    void ResumeEditing() {
        if (!scene_) return;
        const WaitCursorGuard wait;
        vscreen.GetScreen()->SetBackgroundColour(scene_->backgroundColour);
        scene_->SetPurgeState(false);
        ForEach<LastSceneActor>(*scene_, ActorTypeCode::LastScene,
                                [](LastSceneActor& actor) { actor.UpdateFromLastScene(); });
        editor_.scenes->RestoreActors();
        editor_.selection->SetupEditHooks(*scene_);
        editor_.selection->SetSelectBox();
        editor_.bars->UpdateVisibleBars();
        editor_.desk->UpdateView();
    }

    Playing& playing_;
    Editor& editor_;
    VisionChapter* scene_;
    const bool editing_;
    const bool backdrop_;
    const bool canvasEdited_;
    const double screenWidth_ = vscreen.GetScreen()->GetWidth();
    const double screenHeight_ = vscreen.GetScreen()->GetHeight();
    bool viewShown_ = false;
};

void Playing::Play() {
    const CallTrace trace("Playing::Play()", this);
    Vision& presentation = *editor_.presentation;
    if (playing_ || editor_.viewMode == ViewMode::None || presentation.GetChapterCount() == 0) return;
    Stage stage(*this);
    stage.PutSceneAway();
    const AskedScreen screen(presentation.properties);
    presentation.Play(RulesOf(presentation.properties));
}

VisionChapter* Playing::SceneToPreview() const {
    if (editor_.viewMode != ViewMode::Storyboard) return editor_.currentChapter;
    const SmallChapterView* selected = editor_.storyboard->selectedThumb;
    return selected ? &selected->Scene() : nullptr;
}

void Playing::Preview() {
    const CallTrace trace("Playing::Preview()", this);
    VisionChapter* scene = SceneToPreview();
    if (playing_ || !scene) return;
    editor_.currentChapter = scene;
    Vision& presentation = *editor_.presentation;
    const Stage stage(*this);
    PlayRules rules = RulesOf(presentation.properties);
    // End the scene after a script error and show the error, because the author is testing.
    rules.endsAtErrors = true;
    vscreen.GetScreen()->SetBackgroundColour(scene->backgroundColour);
    const bool wasPurged = scene->IsPurged();
    scene->SetPurgeState(false);
    ShowMediaCounters(*scene, editor_.showMediaTime && !playback.recording);
    LastSceneActor::ClearChapterDeath(presentation);
    ForgetShownMessages();
    scene->ResetPrograms();
    {
        const Surroundings surroundings;
        bool isFirst = true;
        const ScopedValue advice(ScriptHost::Get().adviceOnUndefined, [&](const WString& error) {
            return std::exchange(isFirst, false) ? AdviceOnUndefined(error, presentation.variables)
                                                 : WString();
        });
        PlaySession session(presentation, rules);
        // Run the start script of the presentation first, because scripts of the scene may call functions
        // that it defines.
        presentation.RunScript(ScriptName({"Presentation", "Birth"}));
        presentation.variables.ResetVariables();
        session.PlayScene(*scene);
        session.EndActors(*scene);
    }
    ShowMediaCounters(*scene, false);
    if (editor_.viewMode != ViewMode::Actors) scene->ShowOrHideActorObjects(false);
    if (wasPurged) scene->SetPurgeState(true);
}

void Playing::PlayPresentationFile(const WString& name) {
    const CallTrace trace("Playing::PlayPresentationFile()", this);
    if (playing_) return;
    const MediaFolder folder;
    Stage stage(*this);
    stage.PutSceneAway();
    Vision presentation;
    try {
        {
            const WaitCursorGuard wait;
            presentation.Load(name, false);
        }
        // Draw a background around the canvas if it is smaller than the window.
        ShowBackdrop = playback.wholeWindow = true;
        presentation.Play(RulesOf(presentation.properties));
    } catch (const veltroFileException& error) {
        LogPrintfLn("failed to load presentation \"%s\" - %hs", PathForDisplay(name), error.what());
    }
}

} // namespace ambrel
