#pragma once

#include "engine/actors/NamedSounds.h"
#include "engine/commands/data/PlayState.h"
#include "engine/gui/base/GuiRef.h"
#include "engine/gui/base/Messages.h"
#include "engine/presentation/Vision.h"

#include <array>
#include <optional>
#include <set>

namespace ambrel {

/// Everything that lives while a presentation plays. A presentation that plays inside another has a session
/// of its own on top of the outer one, which waits and finds everything as it left it.
class PlaySession {
public:
    explicit PlaySession(Vision& presentation, const PlayRules& rules = {});
    ~PlaySession();
    PlaySession(const PlaySession&) = delete;
    PlaySession& operator=(const PlaySession&) = delete;

    /// The innermost session; null while nothing plays.
    static PlaySession* Current();

    Vision& presentation;
    PlayState state;
    /// They pause with the scene, and end with this session.
    NamedSounds sounds;
    /// Another presentation that is to play in the next pass, which comes at once, or where the scene ends.
    struct Call {
        Program* caller = nullptr;
        bool isAwaited = false; ///< the caller goes on afterwards
    } call;

    /// Plays the presentation's scenes, both ends included.
    void Play(int first, int last);
    /// Ends this presentation and has the other one play in its place. One that waits for this one's end
    /// begins anew instead, so that menus and lessons may lead to each other for ever. What a scene only
    /// calls at its end plays before the one that has been chosen. Without the password, nothing happens.
    void ReplaceBy(std::unique_ptr<Vision> next, const WString& file, bool isChosen);
    /// Plays what this presentation has given way to, and what that one has given way to, until one ends by
    /// itself. The last one is not in memory any more.
    void PlayReplacingPresentations();
    /// The viewer wants it to end, whatever its programs are about to play.
    void Stop();
    /// Not where the viewer has ended it, or where one that it has called leads back beyond it.
    bool MayPlayAnother() const { return !stopped_ && !isLeftBehind_; }
    /// Plays one scene to its end; the caller loads its media before and unloads them afterwards.
    void PlayScene(VisionChapter& scene);
    /// Ends the scene's persistent actors, when no other scene follows.
    void EndActors(VisionChapter& scene);

    // For who moves the actors of a scene himself, without playing it: the editor's time line.

    /// The scene stands where it starts.
    void RewindScene(VisionChapter& scene);
    /// A session later: the scene stands where it was.
    void ResumeScene(VisionChapter& scene) { scene_ = &scene; }
    /// The actors are as the author made them again. No programs run.
    static void ResetScene(VisionChapter& scene);

    /// Who has called this presentation, or the one in whose place it plays, and waits for its end. Null for
    /// the first.
    PlaySession* Caller() const { return isFollowing_ ? outer_->Caller() : outer_; }
    /// Whoever plays one presentation with this password has given it, and may be led back there.
    static bool WasPasswordEntered(const PresentationPassword& password);
    const PlayRules& Rules() const { return rules_; }
    /// Programs have no further step in which they could go on.
    bool IsEnding() const { return isEnding_; }
    /// 1 for a presentation that plays by itself, 2 for one that plays inside it, and so on.
    int Depth() const { return depth_; }
    bool IsWholePresentation() const { return wholePresentation_; }
    /// Null before the first scene.
    VisionChapter* CurrentScene() const { return scene_; }
    bool IsPaused() const { return paused_; }
    /// Milliseconds since the scene began, pauses left out.
    double SceneTime() const { return static_cast<double>(sceneTime_); }
    /// Hundredths of a second since the presentation began.
    double PlayTime() const { return scene_ ? static_cast<double>(totalTime_ + sceneTime_) * 0.1 : 0.0; }
    /// The actors make a step that nobody sees: there are more until the next picture.
    bool IsStepInvisible() const { return catchesUp_; }

    /// Stops the scene and its clock while something else has the user's attention.
    void Suspend();
    void Resume();
    bool IsSuspended() const { return suspended_ > 0; }
    /// Gives the screen the scene's form again after another presentation has played on it.
    void RestoreScreen();

    /// A message of the screen or of a control that a scene shows; see PlayHooks.h.
    void OnMessage(GObject* sender, int message, MessParam p1, MessParam p2);
    /// Notes mouse activity over an actor's object in the actor.
    static void WatchMouse(GObject& object, Actor& actor);
    void OnActorMessage(Actor& actor, int message);
    /// Ends the typing of the viewer; what he has typed counts.
    void AcceptTypedText(bool byViewer = true);

private:
    /// The first values of variables, which commands change for the next round of a presentation.
    class InitialValuesGuard {
    public:
        explicit InitialValuesGuard(Variables& variables);
        ~InitialValuesGuard();
        InitialValuesGuard(const InitialValuesGuard&) = delete;
        InitialValuesGuard& operator=(const InitialValuesGuard&) = delete;

    private:
        Variables& variables_;
        std::vector<WString> values_;
    };

    struct MouseButton {
        Actor* pressed = nullptr; ///< on which it is held down
        bool isHeard = false;     ///< this scene has heard the press: the release is for it, too
    };

    struct KeyPress {
        int key;
        bool isCharacter;
        char16_t typed;
        bool isText; ///< KeyIsText
        bool operator==(const KeyPress&) const = default;
    };

    class Steps;

    /// Hears presses on the view, beside all actors.
    class ViewMouseObserver {
    public:
        explicit ViewMouseObserver(GObject* view);
        ~ViewMouseObserver();
        ViewMouseObserver(const ViewMouseObserver&) = delete;
        ViewMouseObserver& operator=(const ViewMouseObserver&) = delete;

    private:
        GuiRef<> view_;
    };

    // PlaySession.cpp: from scene to scene
    bool PlayScenes(int first, int last);
    int IndexOf(const VisionChapter& scene) const;
    /// Index of the scene that plays after the one at `index`. -1 if the name of a jump's target is unknown.
    int FindNextScene(int index) const;
    /// Null if the presentation ends after `scene`.
    const VisionChapter* FollowingScene(const VisionChapter& scene) const;
    /// Returns the same as FindNextScene, uses up the jump and reports an unknown target.
    int DetermineNextScene(int index);
    void DiscardStoredScriptCalls();
    void ShowWatermark();
    void PlaceWatermark();
    void PreloadPictures() const;
    void AddContinuingActors(VisionChapter& scene);
    void CollectContinuingActors(VisionChapter& scene);
    /// True if an actor of `scene` stays on in the next scene.
    bool ContinuesInNextScene(const Actor& actor, const VisionChapter& scene) const;
    /// True if the viewer goes back from `scene` to a scene before the actor's own. Music and sounds play on.
    bool EndsWhenGoingBack(const Actor& actor, const VisionChapter& scene) const;
    void EndContinuingActors();
    void EndContinuingActor(Actor& actor);

    // SceneLoop.cpp: one scene
    bool RunScene(VisionChapter& scene);
    void StartScene(VisionChapter& scene, bool again);
    void StartClock(const VisionChapter& scene);
    void ReadClock();
    void IgnoreFirstPictureDelay(const VisionChapter& scene);
    std::vector<Actor*> BeginActors(VisionChapter& scene);
    void RunBirthEvents(VisionChapter& scene, const std::vector<Actor*>& starting, bool again);
    void RunSceneStep(VisionChapter& scene);
    void AdvanceSceneTime(const VisionChapter& scene, double seconds);
    bool UpdateActors(VisionChapter& scene);
    bool IsTimeToRepeat();
    bool NeedsAnotherStep(const VisionChapter& scene) const;
    void AllowTriggersAgain();
    void ShowNextFrame(const VisionChapter& scene);
    bool MustEndScene(const VisionChapter& scene) const;
    void EndScene(VisionChapter& scene, bool again);
    bool PlayCalledPresentation();
    /// Paints the scene for the Last Scene actors of the next one, or of this one if it starts `again`.
    void PaintLastPicture(const VisionChapter& scene, bool again);
    void StopActor(Actor& actor);
    void SetPaused(bool paused);
    void PauseOrContinueActors(bool held);
    bool IsPlaybackAborted() const;

    // PlayInput.cpp: events
    void PrepareInput(VisionChapter& scene, const std::vector<Actor*>& starting);
    void RecordMouseEvent(Actor* actor, int message);
    void DelayOtherInput();
    void ConsumeRemainingInput();
    void FireActorEvents(VisionChapter& scene);
    void FinishEvents(VisionChapter& scene);
    void DispatchInput(VisionChapter& scene);
    void FireInputEvent(EventCode code, uint32_t ifUnused = 0);
    Program* StartEventProgram(VisionChapter& scene, EventCode code);
    void RunEventOnce(VisionChapter& scene, EventCode code);
    void KeyDown(const KeyPress& press, bool isRepeated);
    void KeyUp(int key);
    bool IsPageTurningKey(const KeyPress& press) const;
    void FireKeyEvent(const KeyPress& press);
    void UpdateHeldButtons();
    bool IsMeantForPreviousScene(const Actor& actor, size_t button) const;
    bool IsPrefilledTextAccepted() const;
    bool IsTextTyped() const;
    void StoreTypedText();
    void EndTypingByClick();
    void EndTextEdit();

    const InitialValuesGuard firstValues_{presentation.variables};
    PlaySession* outer_;
    const PlayRules rules_;
    int depth_;
    bool outerPaused_;
    bool wholePresentation_ = false;
    bool isFollowing_ = false; ///< in the place of the one around it, which has ended
    struct Following {
        std::unique_ptr<Vision> presentation;
        WString file;
    };
    std::vector<Following> following_; ///< the next one last
    bool stopped_ = false;
    bool isLeftBehind_ = false; ///< its programs may still load what was saved
    bool isEnding_ = false;
    VisionChapter* scene_ = nullptr;
    int64_t totalTime_ = 0;
    std::vector<Actor*> continuingActors_; ///< between two scenes: the actors that run on
    RunningPrograms scenePrograms_;
    GuiPtr<> watermark_;

    bool paused_ = false;
    int suspended_ = 0;
    // Milliseconds. The scene's time goes on in steps until it has reached the clock.

    static constexpr int64_t MostAhead = 250; ///< that a scene takes over from the one before
    int64_t sceneTime_ = 0;
    int64_t stepTime_ = 0;            ///< the scene's time in the last step
    std::set<uint32_t> begun_;        ///< triggers, at this time
    bool waitsEnd_ = false;           ///< in the last step
    double nextRepeat_ = 0;           ///< the scene's time for what conditions repeat
    int64_t clock_ = -MostAhead;      ///< the scene's time by the last pass; 0 until the scene was seen
    int64_t lastPass_ = 0;            ///< on the machine's own clock
    int64_t pictureTime_ = MostAhead; ///< that the last picture of the scene before has taken
    bool catchesUp_ = false;
    bool finished_ = false; ///< no actor needs more time

    std::array<MouseButton, 3> buttons_{};
    std::optional<int64_t> pressBefore_;  ///< when the user pressed a button last before the scene took input
    bool hasInput_ = false;               ///< for the next step
    std::vector<KeyPress> keys_;          ///< for the next steps, one for each, and the next scenes
    std::vector<KeyPress> repeated_;      ///< by a held key, since the last picture
    int heldKey_ = 0;                     ///< the last that was pressed for this scene
    std::optional<int64_t> unusedLetter_; ///< when the last letter came that no program uses
    bool mouseReleased_ = false;
    bool typerClicked_ = false; ///< released on the text that is being typed
    bool keyPressed_ = false;
};

/// Plays another presentation file inside the present pass of the playing one, which then goes on; with
/// `endThis` the other one plays in its place.
void LoadAndPlayPres(const WString& fileName, bool endThis, bool showProgress);

/// The name of a script function: each part in double quotes, joined by full stops.
WString ScriptName(std::initializer_list<WString> parts);

} // namespace ambrel
