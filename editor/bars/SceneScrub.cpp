#include "editor/bars/SceneScrub.h"

#include "editor/Editor.h"
#include "editor/scene/PathViewObject.h"
#include "editor/scene/Scenes.h"
#include "editor/scene/Selection.h"
#include "editor/shell/Playing.h"
#include "engine/actors/MediaActor.h"
#include "engine/actors/TextActor.h"
#include "engine/gui/graphic/MediaObject.h"
#include "engine/presentation/PlaySession.h"

#include <cmath>

namespace ambrel {

namespace {

/// The actors go through the scene in steps that no event on the way is lost in. Their clocks begin with the
/// first time after 0.
constexpr double StepsPerSecond = 100;
double TimeOfStep(int step) {
    return 0.001 + step / StepsPerSecond;
}

void ShowCounters(const VisionChapter& scene, bool show) {
    for (Actor* actor : scene.Actors()) {
        if (actor->TypeCode() != ActorTypeCode::Media) continue;
        if (MediaObject* media = static_cast<MediaActor*>(actor)->GetMediaObject())
            media->SetShowCounter(show);
    }
}

} // namespace

SceneScrub::SceneScrub(Editor& editor)
    : editor_(editor), scene_(*editor.currentChapter), pathsShown_(editor.pathView->IsVisible()) {
    for (Actor* actor : scene_.Actors()) {
        if (actor->TypeCode() == ActorTypeCode::Text) {
            if (TextObject* text = static_cast<TextActor*>(actor)->GetTextObject()) text->ExitEditFocus(true);
        }
        actor->EnterStage();
    }
    editor_.selection->SizeBoxShow(false);
    editor_.pathView->Hide();
    editor_.playing->mode.scrubbing = true;
    ShowCounters(scene_, editor_.showMediaTime);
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

// All actors go through the time together, as they do when the scene plays: they may concern each other.
void SceneScrub::ShowTime(double seconds) {
    const int step = std::max(0, static_cast<int>(std::lround(seconds * StepsPerSecond)));
    if (step == nextStep_ - 1) return;
    PlaySession session(*editor_.presentation);
    bool& quiet = editor_.playing->mode.stepping;
    quiet = true;
    step < nextStep_ ? Rewind(session) : session.ResumeScene(scene_);
    for (; nextStep_ < step; ++nextStep_)
        for (Actor* actor : scene_.Actors()) actor->UpdateToTime(TimeOfStep(nextStep_));
    quiet = false;
    for (Actor* actor : scene_.Actors()) {
        actor->UpdateToTime(TimeOfStep(step));
        actor->ShowPresentMoment();
    }
    ++nextStep_;
}

void SceneScrub::ResumeEditing() {
    PlaySession::LeaveScene(scene_);
    ShowCounters(scene_, false);
    scene_.ResetActorLooks();
    editor_.scenes->ShowAllActors();
    Selection& selection = *editor_.selection;
    for (int record = 0; record < static_cast<int>(selection.editActors.size()); ++record)
        selection.EditActorUpdateLook(record);
    selection.SizeBoxShow(true);
    if (pathsShown_) editor_.pathView->Show();
}

} // namespace ambrel
