#include "engine/presentation/playing/PlaySession.h"

#include "engine/actors/ActorKinds.h"
#include "engine/actors/MediaActor.h"
#include "engine/actors/ThreedActor.h"
#include "engine/display/Bitmap.h"
#include "engine/gui/base/Depths.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/base/input/MouseTracking.h"
#include "engine/gui/base/screen/Screen.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/gui/controls/requesters/RequesterParts.h"
#include "engine/gui/graphic/ImageObject.h"
#include "engine/gui/graphic/ThreeDeeObject.h"
#include "engine/host/ScopedValue.h"
#include "engine/host/files/FileSearch.h"
#include "engine/host/files/Files.h"
#include "engine/host/files/VeltroFile.h"
#include "engine/host/log/Log.h"
#include "engine/host/log/ShowMessageOnce.h"
#include "engine/path/VisionStep.h"
#include "engine/presentation/playing/ExpectedPictures.h"
#include "engine/presentation/playing/Surroundings.h"

#include <algorithm>
#include <utility>

namespace ambrel {

namespace {

PlaySession* currentSession = nullptr;

/// Saves the screen's background colour. The destructor restores it.
class BackgroundGuard {
public:
    BackgroundGuard() : screen_(vscreen.GetScreen()) {
        if (screen_) colour_ = screen_->GetBackgroundColour();
    }
    ~BackgroundGuard() {
        if (screen_) screen_->SetBackgroundColour(colour_);
    }
    BackgroundGuard(const BackgroundGuard&) = delete;
    BackgroundGuard& operator=(const BackgroundGuard&) = delete;

private:
    Screen* screen_;
    Colour colour_;
};

/// Pauses the presentation while the viewer answers a question.
void OnQuestion(bool begins) {
    if (currentSession) begins ? currentSession->SuspendPlayback() : currentSession->Resume();
}

/// Returns the rules for a presentation that is played by another one. If the outer presentation ignores
/// certain keys, the inner one ignores them, too.
PlayRules RulesInside(const PlayRules& outer, const PresentationProperties& called) {
    PlayRules rules = outer;
    rules.cursorKeysNavigate &= !called.ignoreCursorKeys;
    rules.spaceBarPauses &= !called.ignoreSpaceBar;
    return rules;
}

} // namespace

WString ScriptName(std::initializer_list<WString> parts) {
    WString name;
    for (const WString& part : parts) {
        name << (name.IsEmpty() ? "\"" : ".\"") << part << "\"";
    }
    return name;
}

PlaySession::PlaySession(Vision& presentation, const PlayRules& rules)
    : presentation(presentation), state(presentation.variables), outer_(std::exchange(currentSession, this)),
      rules_(outer_ ? RulesInside(outer_->rules_, presentation.properties) : rules),
      depth_(outer_ ? outer_->depth_ + 1 : 1), outerPaused_(std::exchange(playback.paused, false)),
      lastPass_(FrameStartTime) {
    presentation.session_ = this;
    ++playback.playing;
    AttentionGuard::listener = OnQuestion;
    // The author may have changed the presentation since it was loaded. When a file is missing, the search
    // prefers folders that contain other needed files, so update the list of needed files.
    ForgetNeededFiles();
    presentation.RegisterFilesForSearch();
    DiscardStoredScriptCalls();
}

PlaySession::~PlaySession() {
    EndContinuingActors();
    VeltroGUI::preloadBitmaps({});
    PreloadModels({});
    --playback.playing;
    playback.paused = outerPaused_;
    presentation.session_ = nullptr;
    currentSession = outer_;
}

PlaySession* PlaySession::Current() {
    return currentSession;
}

void PlaySession::Play(int first, int last) {
    const CallTrace trace("PlaySession::Play()", this);
    const ScopedValue canvasWidth(vscreen.canvasWidth, presentation.properties.canvasWidth);
    const ScopedValue canvasHeight(vscreen.canvasHeight, presentation.properties.canvasHeight);
    const BackgroundGuard background;
    const Surroundings surroundings;
    PlaybackHost& host = PlaybackHost::Installed();
    host.OnPlaybackBegin(presentation);
    host.ShowCentredCanvas();
    wholePresentation_ = true;
    if (!outer_) ForgetShownMessages();
    presentation.lastScenePicture_.reset();
    for (const auto& scene : presentation.Scenes()) scene->ResetPrograms();
    const ViewMouseObserver viewWatch(presentation.View());
    ShowWatermark();
    presentation.RunScript(ScriptName({"Presentation", "Birth"}));
    do {
        // The last viewer may have left the keyboard open before the presentation was restarted.
        HideOnScreenKeyboard();
        presentation.variables.ResetVariables();
        state.variableFiles.ResetReadPosition();
    } while (PlayScenes(first, last) && ProgramRunning);
    DiscardWaitingInput();
    presentation.RunScript(ScriptName({"Presentation", "Death"}));
    // If the viewer returns to a presentation that has opened this one, e.g. from a lesson to the main menu,
    // stop all sounds of this presentation.
    if (isLeftBehind_) sounds = {};
    scene_ = nullptr;
    wholePresentation_ = false;
    watermark_.reset();
    host.OnPlaybackEnd(presentation);
}

void PlaySession::DiscardStoredScriptCalls() {
    for (const auto& scene : presentation.Scenes())
        for (Actor* actor : scene->Actors()) actor->DiscardStoredScriptCalls();
}

void PlaySession::ShowWatermark() {
    if (presentation.watermark_.IsEmpty() || !vscreen.GetScreen()) {
        return;
    }
    // Largest difference between a pixel and the transparent colour at which the pixel is still transparent.
    // JPEG files do not store exact colours.
    constexpr int NearKey = 10;
    watermark_ = NewObject<ImageObject>(
        nullptr, {ImageObject::FileName(presentation.files.Folder() + presentation.watermark_),
                  tag::Alpha(80), tag::Z(depth::Watermark), tag::UseSourceKey(true),
                  tag::SourceKey(255, 0, 255), ImageObject::KeyTolerance(NearKey), tag::Dead(true)});
    PlaceWatermark();
}

// Places the watermark in the lower left corner of the visible area.
void PlaySession::PlaceWatermark() {
    if (!watermark_) return;
    constexpr double Margin = 10;
    Rect visible;
    Rect cut;
    vscreen.GetVisibleArea(visible, cut);
    watermark_->SetPosition(visible.x + Margin,
                            visible.y + visible.height - watermark_->GetHeight() - Margin);
}

// Loads pictures in advance: those that commands of this scene show later, and those at the start of the next
// scenes. Both kinds alternate in the list, so that some of each are loaded if memory is short.
void PlaySession::PreloadPictures() const {
    std::vector<PicturesAhead::Expected> changes, others, all;
    std::vector<const VisionChapter*> following;
    const auto& scenes = presentation.Scenes();
    const auto here = std::ranges::find(scenes, scene_, &std::unique_ptr<VisionChapter>::get);
    if (here != scenes.end() && here + 1 != scenes.end()) following.push_back(here[1].get());
    const auto look = [&](const Program& program) {
        for (const Command& command : program) {
            const Actor* actor = scene_->FindActorByName(command.Text(CommandField::ActorName));
            if (command.Is(command::ChangeImage) && actor) {
                const WString file = WithoutQuotes(command.Text(CommandField::ImageFile));
                changes.push_back(ExpectedPictureOf(*actor, file));
                // Also load the actor's original picture, because it is shown again when the scene ends.
                others.push_back(ExpectedPictureOf(*actor, actor->GetFileName()));
            } else if (command.Is(command::Effect)) {
                // Load the map that controls the cross-fade. It is small, and loading it later would delay
                // the fade.
                WString map = command.Text(CommandField::AlphaMapFile);
                if (!map.IsEmpty() && SearchForFile(map, false)) VeltroGUI::loadAlphaMap(map);
            } else if (command.Has(CommandField::SceneName)) {
                following.push_back(presentation.FindChapterByName(command.Text(CommandField::SceneName)));
            }
        }
    };
    scene_->ForEachProgram(look);
    for (const auto& [code, program] : presentation.programs) look(program);
    if (here != scenes.end() && here != scenes.begin()) following.push_back(here[-1].get());

    std::vector<ExpectedModel> models;
    for (const VisionChapter* scene : following) {
        if (!scene) continue;
        for (const Actor* actor : scene->Actors())
            if (actor->TypeCode() == ActorTypeCode::Threed)
                models.push_back({actor->GetFileName(),
                                  static_cast<const ThreedActor*>(actor)->GetSmallestViewerDistance()});
        for (auto& picture : PicturesAtSceneStart(*scene)) others.push_back(std::move(picture));
    }
    for (size_t i = 0; i < std::max(changes.size(), others.size()); ++i)
        for (const auto* list : {&changes, &others})
            if (i < list->size()) all.push_back((*list)[i]);
    VeltroGUI::preloadBitmaps(all);
    PreloadModels(std::move(models));
}

// Plays the scenes from index `first` to `last`. Returns true if the presentation must start again.
bool PlaySession::PlayScenes(int first, int last) {
    state.returnScenes.clear();
    answers_.clear();
    shownScenes_.clear();
    bool restart = false;
    int index = first;
    while (index >= 0 && index <= last && index < presentation.GetChapterCount()) {
        VisionChapter& scene = *presentation.Scenes()[index];
        if (Screen* screen = vscreen.GetScreen()) screen->SetBackgroundColour(scene.backgroundColour);
        AddContinuingActors(scene);
        shownScenes_.insert(&scene);
        scene.SetPurgeState(false);

        PlayScene(scene);
        totalTime_ += sceneTime_;
        clock_ -= std::exchange(sceneTime_, 0);

        CollectContinuingActors(scene);
        scene.SetPurgeState(true);

        if (IsPlaybackAborted() || state.events & play::Stop) {
            break;
        }
        if (state.events & play::RestartPresentation && !presentation.Mode().recording) {
            restart = true;
            break;
        }
        index = DetermineNextScene(index);
    }
    EndContinuingActors();
    DiscardStoredScriptCalls();
    return restart;
}

int PlaySession::IndexOf(const VisionChapter& scene) const {
    return presentation.FindChapterIndexByName(scene.GetName());
}

int PlaySession::FindNextScene(int index) const {
    switch (state.WayOut()) {
    case play::PreviousScene: return std::max(index - 1, 0);
    case play::RestartScene: return index;
    case play::JumpToScene: return presentation.FindChapterIndexByName(state.jumpSceneName);
    default: return index + 1;
    }
}

const VisionChapter* PlaySession::FollowingScene(const VisionChapter& scene) const {
    const int next = FindNextScene(IndexOf(scene));
    return next >= 0 && next < presentation.GetChapterCount() ? presentation.Scenes()[next].get() : nullptr;
}

int PlaySession::DetermineNextScene(int index) {
    const int next = FindNextScene(index);
    // A jump to an earlier scene usually begins a new round, e.g. for the next customer, so forget the
    // answers. The commands "Previous", "Divert To" and "Return" do not begin a new round.
    if (next <= index && !(state.events & (play::PreviousScene | play::Detour))) answers_.clear();
    const WString name = std::exchange(state.jumpSceneName, {});
    if (next < 0) {
        const WString who = presentation.DescribeJumpSource(name, *presentation.Scenes()[index]);
        ShowMessageOnce("Scripting Error", "Can't find scene to GOTO: " + name + "\n\n" + who);
    }
    return next;
}

void PlaySession::AddContinuingActors(VisionChapter& scene) {
    const bool goesBack = state.events & play::PreviousScene, returns = state.events & play::Return;
    for (Actor* actor : std::exchange(actorsAwaitingReturn_, {})) {
        if (!StaysOnIn(*actor, scene)) {
            actorsAwaitingReturn_.push_back(actor);
        } else if (returns) {
            actor->UpdateVisibility(true);
            continuingActors_.push_back(actor);
        } else {
            EndContinuingActor(*actor);
        }
    }
    std::vector<Actor*> staying = continuingActors_;
    for (const auto& other : presentation.Scenes()) {
        for (Actor* actor : other->Actors()) {
            if (actor->ContinuesAcrossScenes() || !StaysOnIn(*actor, scene)) continue;
            const bool wasShown = shownScenes_.contains(actor->homeScene);
            if (goesBack || (wasShown && (returns || IsMusicOfScenes(*actor)))) staying.push_back(actor);
        }
    }
    for (Actor* actor : staying)
        if (actor->homeScene != &scene) scene.AddContinuingActor(*actor);
    for (Actor* actor : scene.Actors()) {
        const int64_t left = presentation.ScenesToCome(*actor, scene);
        if (left >= 0 && (goesBack || returns || !actor->ContinuesAcrossScenes())) actor->scenesToCome = left;
    }
}

void PlaySession::CollectContinuingActors(VisionChapter& scene) {
    continuingActors_.clear();
    for (Actor* actor : std::vector(scene.Actors())) {
        if (!actor->ContinuesAcrossScenes()) continue;
        if (actor->homeScene != &scene) scene.RemoveContinuingActor(*actor);
        if (ContinuesInNextScene(*actor, scene)) {
            --actor->scenesToCome;
            continuingActors_.push_back(actor);
        } else if (state.events & play::Detour && StaysOnInReturnScene(*actor)) {
            LetActorAwaitReturn(*actor);
        } else {
            EndContinuingActor(*actor);
        }
    }
}

void PlaySession::LetActorAwaitReturn(Actor& actor) {
    actor.SetPaused(Actor::PresentationPause, Actor::PauseMode::Set);
    actor.ShowStepObjects(false);
    // While the actor is hidden, it receives no mouse messages. Therefore, add this event now. It is handled
    // when the actor continues.
    if (actor.press == Actor::Press::Held) actor.pendingEvents |= play::LeftUp | play::ReleasedElsewhere;
    actorsAwaitingReturn_.push_back(&actor);
}

bool PlaySession::StaysOnIn(const Actor& actor, const VisionChapter& scene) const {
    using enum Actor::Persistence;
    if (actor.persistence == None) return false;
    if (actor.persistence == Always && !shownScenes_.contains(actor.homeScene)) return false;
    if (actor.persistence == UntilPathEnds && (!actor.ContinuesAcrossScenes() || actor.pathEnded))
        return false;
    return presentation.ScenesToCome(actor, scene) >= 0;
}

bool PlaySession::StaysOnInReturnScene(const Actor& actor) const {
    return std::ranges::any_of(state.returnScenes, [&](const WString& name) {
        const VisionChapter* scene = presentation.FindChapterByName(name);
        return scene && StaysOnIn(actor, *scene);
    });
}

bool PlaySession::IsMusicOfScenes(const Actor& actor) const {
    return actor.persistence == Actor::Persistence::UntilScene && IsOnlyHeard(actor) &&
           presentation.FindChapterIndexByName(actor.untilSceneName) >= IndexOf(*actor.homeScene);
}

bool PlaySession::ContinuesInNextScene(const Actor& actor, const VisionChapter& scene) const {
    const VisionChapter* next = FollowingScene(scene);
    const bool belongs = next && StaysOnIn(actor, *next);
    if (state.events & play::PreviousScene) return belongs;
    // A jump from the last scene of an actor to its own scene begins it anew, but "Return" does not.
    if (next != actor.homeScene || state.events & play::Return) {
        const bool isInRun = actor.persistence == Actor::Persistence::UntilScene && StaysOnIn(actor, scene);
        if (belongs && (isInRun || state.events & play::Return)) return true;
        const bool jumps = (state.events & (play::JumpToScene | play::Divert)) == play::JumpToScene;
        if (!belongs && jumps && IsMusicOfScenes(actor)) return false;
    }
    switch (actor.persistence) {
    case Actor::Persistence::None: return false;
    case Actor::Persistence::SceneCount: return actor.scenesToCome > 0;
    case Actor::Persistence::UntilScene: return scene.GetName() != actor.untilSceneName;
    case Actor::Persistence::UntilPathEnds: return !actor.pathEnded;
    default: return true;
    }
}

void PlaySession::EndActors(VisionChapter& scene) {
    for (Actor* actor : scene.Actors()) {
        if (actor->ContinuesAcrossScenes()) EndContinuingActor(*actor);
    }
    DiscardWaitingInput();
}

void PlaySession::EndContinuingActors() {
    for (auto* actors : {&continuingActors_, &actorsAwaitingReturn_})
        for (Actor* actor : std::exchange(*actors, {})) EndContinuingActor(*actor);
}

void PlaySession::EndContinuingActor(Actor& actor) {
    const ScopedValue ending(isEnding_, true);
    StopActor(actor);
    actor.RestoreOriginalState();
    actor.ShowStepObjects(false);
    actor.SetStepObjectsFlag(true);
    actor.SetPurgeState(true);
}

} // namespace ambrel
