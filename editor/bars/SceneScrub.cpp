#include "editor/bars/SceneScrub.h"

#include "editor/Editor.h"
#include "editor/menus/CommandActions.h"
#include "editor/scene/Selection.h"
#include "editor/scene/paths/PathViewObject.h"
#include "editor/scene/storyboard/Scenes.h"
#include "editor/shell/Playing.h"
#include "engine/host/ScopedValue.h"
#include "engine/presentation/playing/PlaySession.h"

#include <cmath>

namespace ambrel {

namespace {

/// Number of steps per second in which a scene is played to show it at a certain time. With longer steps,
/// some events would be missed.
constexpr double StepsPerSecond = 100;

} // namespace

SceneScrub::SceneScrub(Editor& editor)
    : editor_(editor), scene_(*editor.currentChapter), pathsShown_(editor.pathView->IsVisible()) {
    EndTextEditing(editor);
    // Scripts only change actors whose state was saved. The author may now try a script in the script editor.
    for (Actor* actor : scene_.Actors()) actor->SaveOriginalState();
    editor_.selection->SizeBoxShow(false);
    editor_.pathView->Hide();
    editor_.playing->mode.scrubbing = true;
    ShowMediaCounters(scene_, editor_.showMediaTime);
}

SceneScrub::~SceneScrub() {
    editor_.playing->mode = {};
    if (editor_.currentChapter == &scene_) ResumeEditing();
}

void SceneScrub::Rewind(PlaySession& session) {
    editor_.presentation->variables.ResetVariables();
    scene_.ResetPrograms();
    session.RewindScene(scene_);
    nextStep_ = 0;
}

// Plays the scene in small steps until the given time. Each step updates all actors, because they may affect
// each other.
void SceneScrub::ShowTime(double seconds) {
    const int step = std::max(0, static_cast<int>(std::lround(seconds * StepsPerSecond)));
    if (step == nextStep_ - 1) return;
    PlaySession session(*editor_.presentation);
    {
        const ScopedValue quiet(editor_.playing->mode.stepping, true);
        step < nextStep_ ? Rewind(session) : session.SetCurrentScene(scene_);
        for (; nextStep_ < step; ++nextStep_)
            for (Actor* actor : scene_.Actors()) actor->UpdateToTime(nextStep_ / StepsPerSecond);
    }
    for (Actor* actor : scene_.Actors()) {
        actor->UpdateToTime(step / StepsPerSecond);
        actor->ShowCurrentState();
    }
    ++nextStep_;
}

void SceneScrub::ResumeEditing() {
    PlaySession::ResetScene(scene_);
    ShowMediaCounters(scene_, false);
    editor_.scenes->RestoreActors();
    editor_.selection->SizeBoxShow(true);
    if (pathsShown_) editor_.pathView->Show();
}

} // namespace ambrel
