#pragma once

#include "engine/actors/NamedSounds.h"
#include "engine/commands/data/PlayState.h"
#include "engine/gui/base/GuiRef.h"
#include "engine/gui/base/Messages.h"
#include "engine/presentation/Vision.h"

#include <array>
#include <functional>
#include <map>
#include <optional>
#include <set>

namespace ambrel {

/// Plays a presentation, and contains all data that is only needed while it plays. If the presentation plays
/// another one, a second session is created for the other one. The first session waits until the second one
/// has ended, and then continues.
class PlaySession {
public:
    explicit PlaySession(Vision& presentation, const PlayRules& rules = {});
    ~PlaySession();
    PlaySession(const PlaySession&) = delete;
    PlaySession& operator=(const PlaySession&) = delete;

    /// Returns the session of the presentation that plays now. If one presentation plays another, this is the
    /// inner one. Null if nothing plays.
    static PlaySession* Current();

    Vision& presentation;
    PlayState state;
    /// Sounds started by commands. They pause with the scene, and normally end with it.
    NamedSounds sounds;
    /// A request by a command to play another presentation. The other presentation starts in the next pass of
    /// the main loop, or at the end of the scene.
    struct Call {
        Program* caller = nullptr;
        /// If true, `caller` waits until the other presentation has ended, and then continues.
        bool isAwaited = false;
    } call;

    /// Plays the scenes from `first` to `last`, including both.
    void Play(int first, int last);
    /// Ends this presentation and plays `next`, which was loaded from `file`. If the viewer does not know the
    /// password of `next`, nothing happens. If `isChosen` is true, all other presentations that were to play
    /// after this one are cancelled.
    ///
    /// If `file` is already playing and waits for this presentation, e.g. a menu that has opened this lesson,
    /// the menu starts again instead. Therefore, a menu and its lessons can open each other any number of
    /// times.
    void ReplacePresentationBy(std::unique_ptr<Vision> next, const WString& file, bool isChosen);
    /// Plays the presentation that was passed to ReplacePresentationBy(). If that presentation is replaced in
    /// turn, plays the next one, and so on.
    void PlayReplacingPresentations();
    /// Called when the viewer ends the presentation. Afterwards, commands can no longer play another
    /// presentation.
    void Stop();
    /// True if commands may still play another presentation. False if this presentation is about to end, e.g.
    /// because the viewer has stopped it.
    bool MayPlayAnotherPresentation() const { return !stopped_ && !isLeftBehind_; }
    /// Plays a scene until it ends. The caller must load its media before and free them afterwards.
    void PlayScene(VisionChapter& scene);
    /// Ends actors that stay visible after the end of their own scene. Called when no other scene follows.
    void EndActors(VisionChapter& scene);

    // Functions for the editor's time line. They move the actors of a scene to a certain time without playing
    // the scene.

    /// Moves the scene to its start.
    void RewindScene(VisionChapter& scene);
    /// Selects a scene without changing its actors. Used if an earlier session has already moved the actors
    /// to the right time.
    void SetCurrentScene(VisionChapter& scene) { scene_ = &scene; }
    /// Stops the actors and shows them as the author made them. Does not run any actions.
    static void ResetScene(VisionChapter& scene);

    /// Returns the session of the presentation that has opened this one and waits for its end, e.g. of the
    /// menu that has opened this lesson. Null if no other presentation is waiting.
    PlaySession* CallingSession() const { return isFollowing_ ? outer_->CallingSession() : outer_; }
    /// True if the viewer has already entered this password for a presentation that is still playing. He is
    /// then not asked for it again.
    static bool WasPasswordEntered(const PresentationPassword& password);
    const PlayRules& Rules() const { return rules_; }
    /// True if the scene is about to end. Lists of actions must then run to their end without waiting.
    bool IsSceneEnding() const { return isEnding_; }
    /// 1 for the first presentation, 2 for a presentation that it plays, and so on.
    int Depth() const { return depth_; }
    bool IsPlayingWholePresentation() const { return wholePresentation_; }
    /// Returns the scene that is playing, or null before the first scene.
    VisionChapter* CurrentScene() const { return scene_; }
    bool IsPaused() const { return paused_; }
    /// Milliseconds since the scene began, without pauses.
    double SceneTime() const { return static_cast<double>(sceneTime_); }
    /// Time since the presentation began, in hundredths of a second.
    double PlayTime() const { return scene_ ? static_cast<double>(totalTime_ + sceneTime_) * 0.1 : 0.0; }
    /// True if the scene is late and moves forward in several steps to make up for it. Only the last step is
    /// drawn, so the current one is never visible.
    bool IsStepInvisible() const { return catchesUp_; }

    /// Stops the scene and its clock, e.g. while a message is open.
    void SuspendPlayback();
    void Resume();
    bool IsPlaybackSuspended() const { return suspended_ > 0; }
    /// Restores the size of the canvas and the background effect after another presentation has played.
    void RestoreScreen();

    /// Handles a message of the screen or of a control in the scene. See PlayHooks.h.
    void OnMessage(GObject* sender, int message, MessParam p1, MessParam p2);
    /// Makes an object report mouse events to its actor.
    static void WatchMouse(GObject& object, Actor& actor);
    void OnActorMessage(Actor& actor, int message);
    /// Closes the open text field, if there is one, and stores its text. The text is an answer if the viewer
    /// has changed it, or if `isAnswer` is true.
    void CloseTextField(bool isAnswer);
    /// Must be called when a command has blocked the program, e.g. to print. Ignores the clicks that the
    /// viewer has made meanwhile, and the second part of a double click.
    void IgnoreClicksUntilNow();

private:
    struct MouseButton {
        Actor* pressed = nullptr; ///< actor on which this mouse button was pressed and is still held
        bool isHeard = false;     ///< true if the current scene has received the press
    };

    struct KeyPress {
        int key;
        bool isCharacter;
        char16_t typed;
        bool isText; ///< true if the key was typed into a text field
        bool operator==(const KeyPress&) const = default;
    };

    /// An answer that the viewer has given in a text field.
    struct Answer {
        WString text;
        std::function<void()> show; ///< shows the answer again where it was typed
        /// Shown value of the variable at the end of the scene. Actions may have changed the typed text, e.g.
        /// to lower case. Has no value until the scene ends.
        std::optional<WString> value{};
    };

    /// An earlier answer that a text field shows when a scene begins.
    struct ShownAnswer {
        TextActor* field;
        WString authored; ///< the author's text, which the answer replaces
        const Variable* variable;
        WString value; ///< value of the variable before the actions for the start of the scene
    };

    class Steps;

    /// Sends mouse presses outside of all actors to the scene, as long as this object exists.
    class ViewMouseObserver {
    public:
        explicit ViewMouseObserver(GObject* view);
        ~ViewMouseObserver();
        ViewMouseObserver(const ViewMouseObserver&) = delete;
        ViewMouseObserver& operator=(const ViewMouseObserver&) = delete;

    private:
        GuiRef<> view_;
    };

    // --- Order of the scenes (PlaySession.cpp) ---
    bool PlayScenes(int first, int last);
    int IndexOf(const VisionChapter& scene) const;
    /// Index of the scene that plays after the one at `index`. -1 if a command jumps to a scene that does not
    /// exist.
    int FindNextScene(int index) const;
    /// Returns the scene that plays after `scene`. Returns null if the presentation ends there.
    const VisionChapter* FollowingScene(const VisionChapter& scene) const;
    /// Like FindNextScene, but reports an error if a command jumps to a scene that does not exist.
    int DetermineNextScene(int index);
    void DiscardStoredScriptCalls();
    void ShowWatermark();
    void PlaceWatermark();
    void PreloadPictures() const;
    /// Adds the actors of other scenes that play in `scene`, too. Some of them begin again, e.g. if the
    /// viewer goes back.
    void AddContinuingActors(VisionChapter& scene);
    void CollectContinuingActors(VisionChapter& scene);
    /// Hides and pauses an actor until "Return" opens one of its scenes.
    void LetActorAwaitReturn(Actor& actor);
    /// True if an actor must also play in `scene`, according to the author's setting "Stays on".
    bool StaysOnIn(const Actor& actor, const VisionChapter& scene) const;
    /// True if "Return" still leads back to a scene in which the actor stays on.
    bool StaysOnInReturnScene(const Actor& actor) const;
    /// True for songs and sounds for which the author has chosen the last scene. They end when "Jump To" or
    /// "Return" opens a scene outside of their scenes, and begin again when the viewer comes back.
    bool IsMusicOfScenes(const Actor& actor) const;
    /// True if an actor that plays in `scene` continues in the next scene. Jumps take along what is seen,
    /// even if they skip the last scene in which it was to play.
    bool ContinuesInNextScene(const Actor& actor, const VisionChapter& scene) const;
    void EndContinuingActors();
    void EndContinuingActor(Actor& actor);

    // --- Playing one scene (SceneLoop.cpp) ---
    bool RunScene(VisionChapter& scene);
    void StartScene(VisionChapter& scene, bool again);
    void RestartSceneClock(const VisionChapter& scene);
    void UpdateSceneClock();
    void IgnoreFirstPictureDelay();
    std::vector<Actor*> BeginActors(VisionChapter& scene);
    void RunBirthEvents(VisionChapter& scene, const std::vector<Actor*>& starting, bool again);
    void RunSceneStep(VisionChapter& scene);
    void AdvanceSceneTime(const VisionChapter& scene, double seconds);
    bool UpdateActors(VisionChapter& scene);
    bool IsTimeToRepeat();
    bool NeedsAnotherSceneStep(const VisionChapter& scene) const;
    void ShowNextFrame(const VisionChapter& scene);
    bool MustEndScene(const VisionChapter& scene) const;
    void EndScene(VisionChapter& scene, bool again);
    bool PlayCalledPresentation();
    /// Saves the last picture of the scene, because actors of the next scene can show it. `again` is true if
    /// the same scene plays again.
    void PaintFinalFrameOfScene(const VisionChapter& scene, bool again);
    void StopActor(Actor& actor);
    void SetPaused(bool paused);
    void PauseOrContinueActors(bool held);
    bool IsPlaybackAborted() const;

    // --- Keyboard and mouse events (PlayInput.cpp) ---
    void PrepareSceneInput(VisionChapter& scene, const std::vector<Actor*>& starting);
    void RecordMouseEvent(Actor* actor, int message);
    void DelayFurtherInput();
    void DiscardWaitingInput();
    void FireActorEvents(VisionChapter& scene);
    void RunTriggers(VisionChapter& scene);
    void RunDelayedTriggers(VisionChapter& scene);
    void RunTrigger(VisionChapter& scene, uint32_t trigger);
    void FinishSceneEvents(VisionChapter& scene);
    void LeaveActorUnderMouse();
    void DispatchInput();
    bool FireInputEvent(EventCode code);
    Program* StartEventProgram(VisionChapter& scene, EventCode code);
    void RunEventProgramOnce(VisionChapter& scene, EventCode code);
    void KeyDown(const KeyPress& press, bool isRepeated);
    void KeyUp(int key);
    bool IsPageTurningKey(const KeyPress& press) const;
    void FireKeyEvent(const KeyPress& press);
    void UpdateHeldMouseButtons();
    bool IsReleaseOfOtherActor(const Actor& actor, size_t button) const;
    bool HasPressHiddenActor(size_t button) const;
    bool IsPreviousSceneClick(const Actor* actor, size_t button) const;
    bool DoesClickKeepScene(const Actor& actor) const;

    // --- Typed answers (TypedAnswers.cpp) ---
    void HandleClickOutsideField(const Actor* clicked, size_t button, bool isReleased);
    void StoreTypedText(bool isAnswer);
    void LeaveTextField(const VisionChapter& scene);
    void RestoreFormerValue();
    void StoreAnswerValues();
    const Answer* FindEarlierAnswer() const;
    std::vector<ShownAnswer> ShowEarlierAnswers(const std::vector<Actor*>& starting, bool again);
    void ForgetChangedAnswers(const std::vector<ShownAnswer>& shown);

    PlaySession* outer_;
    const PlayRules rules_;
    int depth_;
    bool outerPaused_;
    bool wholePresentation_ = false;
    /// True if this presentation has replaced the presentation of `outer_`, false if `outer_` waits for its
    /// end.
    bool isFollowing_ = false;
    struct Following {
        std::unique_ptr<Vision> presentation;
        WString file;
    };
    /// Presentations to play after this one. The last element is played first.
    std::vector<Following> following_;
    bool stopped_ = false;
    /// True if this presentation must end because the viewer returns to a presentation that has opened it.
    /// Example: A main menu has opened this chapter, which has opened a lesson. The lesson returns to the
    /// main menu.
    bool isLeftBehind_ = false;
    bool isEnding_ = false;
    VisionChapter* scene_ = nullptr;
    int64_t totalTime_ = 0;
    /// Actors that have played on from the previous scene to the present one, or will do so in the next one.
    std::vector<Actor*> continuingActors_;
    /// Actors that are hidden and paused, because "Divert To" has led out of their scenes.
    std::vector<Actor*> actorsAwaitingReturn_;
    std::set<const VisionChapter*> shownScenes_;
    RunningPrograms scenePrograms_;
    GuiPtr<> watermark_;

    bool paused_ = false;
    int suspended_ = 0;
    // All times are in milliseconds. `clock_` advances in real time. In each pass of the main loop, the scene
    // is moved forward in small steps until `sceneTime_` has reached `clock_`.

    /// Maximum time that a scene may play before its first picture is visible.
    static constexpr int64_t MostAhead = 250;
    int64_t sceneTime_ = 0;
    int64_t stepTime_ = 0; ///< scene time of the last step
    /// Triggers that run in the next picture, because other triggers have fired them again.
    std::vector<uint32_t> delayedTriggers_;
    /// True if another step is necessary at the same scene time, because a wait has ended or a trigger has
    /// run, so that further actions may have to run now.
    bool needsStep_ = false;
    double nextRepeat_ = 0; ///< scene time at which repeated actions run next
    /// Time since the scene began, in real time. 0 or less until the first picture of the scene is visible.
    int64_t clock_ = -MostAhead;
    int64_t lastPass_ = 0;            ///< system time of the last pass of the main loop
    int64_t pictureTime_ = MostAhead; ///< time needed to draw the last picture of the previous scene
    bool catchesUp_ = false;
    bool finished_ = false; ///< true if all actors have reached the end of their paths

    std::array<MouseButton, 3> buttons_{};
    /// Time of the last mouse press before this scene began to accept input.
    std::optional<int64_t> pressBefore_;
    /// Time when the first picture of this scene was drawn. Has no value before that.
    std::optional<int64_t> visibleSince_;
    /// True if the last mouse press hit an actor with actions or a script for clicks.
    bool isClickUsed_ = outer_ && outer_->isClickUsed_;
    bool hasInput_ = false; ///< true if input was received that the next step must handle
    /// Pressed keys that are not handled yet. Each step of the scene handles one key. If keys are left when
    /// the scene ends, the next scene handles them.
    std::vector<KeyPress> keys_;
    std::vector<KeyPress> repeated_; ///< repetitions of a held key since the last drawn picture
    int heldKey_ = 0;                ///< last key that was pressed in this scene
    /// Time when the viewer last typed a letter to which no action reacts.
    std::optional<int64_t> unusedLetter_;
    bool mousePressed_ = false;  ///< true if the left mouse button was pressed in this scene
    bool mouseReleased_ = false; ///< true if it was also released in this scene
    /// The last answers in each text field, by the names of the variables in which they are stored.
    std::map<TextActor*, std::map<WString, Answer>> answers_;
    /// True if the left mouse button was released over an actor, and this click must not end the scene.
    bool keepsScene_ = false;
    bool keyPressed_ = false;
};

/// Plays another presentation, and then continues the current one. If `endThis` is true, the current
/// presentation ends, and the other one replaces it.
void LoadAndPlayPres(const WString& fileName, bool endThis, bool showProgress);

/// Returns the name of a script function: each part in double quotes, separated by dots.
WString ScriptName(std::initializer_list<WString> parts);

} // namespace ambrel
