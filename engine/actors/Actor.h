#pragma once

#include "engine/actors/FileShape.h"
#include "engine/actors/SceneHost.h"
#include "engine/commands/data/PlayState.h"
#include "engine/commands/data/ProgramMap.h"
#include "engine/commands/data/RunningPrograms.h"
#include "engine/commands/script/ScriptWorld.h"
#include "engine/host/Copies.h"
#include "engine/host/Geometry.h"
#include "engine/host/NamedList.h"
#include "engine/host/SerialNumber.h"
#include "platform/Geometry.h"

#include <functional>
#include <limits>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <vector>

namespace ambrel {

enum class PathTriple;
class Bitmap;
class FX;
class StepPath;
class VeltroFile;
class VisionStep;
struct ActorState;

/// Kinds of actors. The values are stored in presentation files.
enum class ActorTypeCode : int32_t {
    None = -1,
    Image = 0,
    Text = 1,
    Sound = 2,
    Media = 3,
    Threed = 4,
    Button = 5,
    LastScene = 9,
    Window = 11,
    Check = 17,
};

/// Property pages of the editor, as bits. Each kind of actor has some of them.
namespace editpage {
enum : uint32_t {
    Path = 0x1,
    States = 0x2,
    Size = 0x4,
    Actions = 0x8,
    Animation = 0x10,
    Font = 0x20,
    Embellish = 0x40,
    Media = 0x80,
    /// Spare and OtherSpare are unused bits.
    Spare = 0x100,
    Sound = 0x200,
    Image = 0x400,
    TimeLine = 0x800,
    OtherSpare = 0x100000,
};
}

/// A file that an actor shows or plays, and how to copy it into a published package.
struct ActorFile {
    WString name;
    /// Folder of the published package into which the file is copied, with backslashes.
    WString folder;
    /// True if the package needs a separate folder for this file and its `companions`, e.g. for a 3D model
    /// and its textures. The companions keep their names, because the file refers to them by name.
    bool hasOwnFolder = false;
    std::vector<WString> companions{};
    /// True if the file is played as a film or music. Then it must not be converted like a picture, even if
    /// it is e.g. a GIF file.
    bool isFilm = false;

    /// Returns the text that identifies the file in the list of published files. One file may be used as a
    /// film and as a picture. It is then published twice, so the two texts must differ.
    WString Key() const { return isFilm ? u"|film|" + name : name; }
};

/// While an actor's scene is not playing, stores the function calls that scripts make for this actor. They
/// are executed when the scene plays.
class StoredScriptCalls : public ScriptReceiver {
public:
    bool Talk(ABFunction& call, WString& value) override;
    /// Executes the stored calls. `name` is the name of the actor, for error messages.
    void ExecuteStoredCallsOn(ScriptReceiver& receiver, const WString& name) const;
    void Clear() { calls_.clear(); }

private:
    struct Call {
        WString method;
        std::vector<WString> arguments;
    };
    std::vector<Call> calls_;
};

/// The author's settings that all kinds of actors have.
struct ActorProperties {
    enum class Persistence : uint32_t { None, Always, SceneCount, UntilScene, UntilPathEnds };

    WString comment;
    Persistence persistence = Persistence::None;
    uint32_t persistenceCount = 0;
    WString untilSceneName;
    bool seeThroughMessaging = true;
    bool noMessaging = false;
    bool positionLocked = false;
    bool sizeLocked = false;

    bool operator==(const ActorProperties&) const = default;
};

/// Base class of Actor. Contains all members that are copied when an actor is copied.
class ActorContents : public Named, public ActorProperties {
public:
    // If `fitToCanvas` is true, the picture of a new actor is made as large as the canvas. If `keepAspect` is
    // true, it keeps its proportions.

    bool fitToCanvas = false;
    bool keepAspect = false;

    /// Adapts the sizes on the path to the actor's file. If an older path is restored, its `fileShape` must
    /// be restored, too.
    FileShape fileShape;

private:
    friend class Actor;
    ActorContents(ActorTypeCode typeCode, SceneHost& host);

    ActorTypeCode typeCode_;
    SceneHost* host_;
    std::vector<CopiedPtr<VisionStep>> steps_;
    ProgramMap programs_;
};

/// Anything that the author places in a scene, e.g. a picture, text, sound or button. An actor has an object
/// that displays it, and a path along which the object moves. Both are stored in a VisionStep. When an event
/// happens, the actor runs a program, i.e. a list of commands.
class Actor : public ScriptReceiver, public ActorContents {
public:
    enum class PauseMode { Toggle, Set, Clear };
    enum class Press { Never, Held, Released };
    /// The two reasons why an actor can be paused, as bits of `pauseBits`: a command has paused this actor,
    /// or the whole presentation is paused.
    static constexpr uint32_t CommandPause = 1;
    static constexpr uint32_t PresentationPause = 2;

    virtual ~Actor();
    Actor& operator=(const Actor&) = delete;

    // --- Kind and presentation of the actor ---

    const SerialNumber serial;
    ActorTypeCode TypeCode() const { return typeCode_; }
    /// True for buttons and check boxes. If the mouse button was pressed on them, but is released elsewhere,
    /// they do not react to the release. Other actors do.
    bool IsControl() const { return typeCode_ == ActorTypeCode::Button || typeCode_ == ActorTypeCode::Check; }
    SceneHost& Host() const { return *host_; }
    /// Sets the presentation that contains the actor.
    void SetHost(SceneHost& host) { host_ = &host; }
    /// The scene to which the actor belongs, even while the actor stays on in a later scene.
    const VisionChapter* homeScene = nullptr;

    // State of the actor while a scene plays. If the actor continues in the next scene, it keeps this state.

    /// Name of the actor with its scene, in the form "Scene"."Actor". The names of the actor's scripts begin
    /// with this text.
    WString qualifiedName;
    /// Events that have happened to the actor since its last update, as bits from `play`.
    uint32_t pendingEvents = 0;
    /// Whether the left mouse button was pressed on this actor, and whether it is still held. It stays Held
    /// if the mouse leaves the actor.
    Press press = Press::Never;
    uint32_t pauseBits = 0;
    bool pathEnded = false;
    /// True if a command restarts the actor again and again. While a movie is recorded, the scene does not
    /// wait for such an actor. Otherwise, the movie would never end.
    bool repeatsForEver = false;
    /// Number of scenes in which the actor will still be visible after this one. Only used for the option
    /// "For some scenes".
    int64_t scenesToCome = 0;

    // --- Steps and programs of the actor ---
    // A step is a path with the object that moves along it. A program is a list of commands.

    const std::vector<CopiedPtr<VisionStep>>& Steps() const { return steps_; }
    VisionStep* FirstStep() const;
    /// FirstObject() returns the object that displays the actor. FirstPath() returns the path along which it
    /// moves. Both return null if there is none.
    GObject* FirstObject() const;
    StepPath* FirstPath() const;
    /// Adds a step to the actor. If another step already has this name, the new step gets a different one.
    VisionStep& AddStep(std::unique_ptr<VisionStep> step, const WString& name);
    /// Creates a step with a new object, but without a path, and adds it to the actor. Returns null if the
    /// object cannot be created.
    VisionStep* AddNewStep(const WString& name);
    VisionStep* FindStepByObject(const GObject* object) const;
    void DeleteSteps();
    ProgramMap& Programs() { return programs_; }
    const ProgramMap& Programs() const { return programs_; }

    // Functions for playing. Commands and scripts may change the actor while its scene plays.
    // SaveOriginalState() saves its state before, and RestoreOriginalState() restores it afterwards.

    void SaveOriginalState();
    void RestoreOriginalState();
    bool IsInPlayingScene() const { return static_cast<bool>(restore_); }
    /// Called when the scene starts or restarts. Returns the actor to its original state and starts it.
    void BeginScene();
    /// True if the actor has started to play and may continue after its scene has ended or restarted. It is
    /// then not started again.
    bool ContinuesAcrossScenes() const { return IsInPlayingScene() && persistence != Persistence::None; }
    /// Returns the object to which scripts send calls for this actor. While the actor's scene is not playing,
    /// this object only stores the calls, and they are executed later.
    ScriptReceiver& ScriptCallReceiver() {
        return IsInPlayingScene() ? static_cast<ScriptReceiver&>(*this) : storedScriptCalls_;
    }
    void ExecuteStoredScriptCalls() { storedScriptCalls_.ExecuteStoredCallsOn(*this, qualifiedName); }
    void DiscardStoredScriptCalls() { storedScriptCalls_.Clear(); }

    /// Starts the actor's programs for those of the given `events` that have happened. Their commands are
    /// normally executed later, by UpdatePrograms(). Must be called for all actors before UpdatePrograms() is
    /// called for the first one.
    void FirePendingEvents(uint32_t events = ~0u);
    /// Moves the actor's time forward to the scene time `time`: the time on its path, and the remaining time
    /// of waits. Must be called for all actors before any program runs, so that commands start at the right
    /// time.
    void AdvanceToTime(double time);
    /// Ends all waits whose time is over. Returns true if there were any.
    bool EndElapsedWaits();
    /// Moves the actor forward on its path by the duration of one picture. Called between two waits.
    /// Otherwise, a program that waits again and again would stop the actor forever.
    void AdvanceFrameBetweenWaits();
    /// Updates the actor to the scene time `time`: runs its programs, continues fades and films, and moves
    /// its object. Returns true if the scene must not end yet because of this actor.
    bool UpdateToTime(double time);
    /// Returns the time in seconds until something happens to the actor, e.g. a wait ends or the actor
    /// reaches the end of its path. The result is at most `seconds`.
    double TimeToNextEvent(double seconds) const;
    /// Must be called when a new scene starts and the actor continues from the previous one, because scene
    /// time then starts from 0 again. `seconds` is the time since the actor was last updated.
    void SetTimeSinceUpdate(double seconds);
    /// Returns the actor to the start of its path at its next update. The actor's programs then end, except
    /// the one that has called this function. If it belongs to the actor's own path, the actor moves in a
    /// loop. Then only the programs of the path end, but not e.g. those for the mouse.
    void Restart();
    /// True if the program belongs to a control point of the actor's path.
    bool IsPathProgram(const Program* program) const;
    /// True if a program has called Restart(), but the actor has not returned to the start of its path yet.
    bool IsRestartPending() const { return pendingEvents & play::RestartActor && elapsed_ > 0; }
    /// Stops the actor on its path for `seconds`. `who` is the program that waits. If it is already waiting,
    /// the new time replaces the old one. If several programs wait, the actor continues when all waits are
    /// over.
    void Wait(double seconds, const Program* who = nullptr);
    bool IsWaiting(const Program* who) const { return waits_.contains(who); }
    bool IsWaiting() const { return !waits_.empty(); }
    /// Moves, resizes or rotates the actor at all control points of its path. If `relative` is true, `value`
    /// is added at each control point. Otherwise, the first control point gets `value`, and the others change
    /// by the same amount. Only angles are then set to `value` at all control points. Unset components of
    /// `value` have no effect.
    void ChangePath(PathTriple triple, Vector3 value, bool relative);
    /// Moves the actor's object to the current position on the path. Must be called after the path was
    /// changed, because the object of a waiting actor is not moved automatically.
    void MoveToPathPosition();
    /// Updates the position and appearance of the actor's object. If the scene moves forward in several
    /// steps, only the last step is visible. The object is then not updated before the last step, unless
    /// `atOnce` is true.
    void ShowCurrentState(bool atOnce = false);
    /// Updates the actor's object if ShowCurrentState() has postponed the update.
    void ShowPostponedState() {
        if (isUnseen_) ShowCurrentState();
    }
    /// Requests a new picture if the look of the actor's object has changed since the last call, e.g. its
    /// opacity. Objects that move or show other contents request it themselves.
    void RedrawIfLookChanged();
    /// Pauses or resumes the actor. `mask` contains the reasons for the pause, as bits of `pauseBits`. The
    /// actor only continues when no reason is left. Returns true if it is paused afterwards.
    bool SetPaused(uint32_t mask, PauseMode mode);
    /// Must be called when a fade of the actor begins. If a command has paused the actor before, the fade
    /// runs nevertheless.
    void BeginFade() { fadePauses_ = pauseBits & CommandPause; }
    /// Starts the program and the script for an event. If `program` is null, searches the actor's programs
    /// for it.
    Program* FireEvent(EventCode eventCode, Program* program = nullptr);
    /// True if the author has written a script for this event of the actor.
    bool HasScript(EventCode eventCode) const;
    /// True if the actor has actions or a script for this event.
    bool ReactsTo(EventCode eventCode) const {
        return programs_.HasCommands(eventCode) || HasScript(eventCode);
    }
    /// Executes the actor's running programs. Returns true if any program must continue in the next pass of
    /// the main loop.
    bool UpdatePrograms();
    /// Returns true if the actor is invisible after a fade. `passes` says how many times the actor fades,
    /// alternately in and out. `fadesIn` is true if it fades in first. If `passes` is negative, the fade
    /// never ends.
    static bool IsInvisibleAfterFades(int passes, bool fadesIn) {
        return passes == 0 ? !fadesIn : passes > 0 && (passes % 2 != 0) != fadesIn;
    }
    /// Executes a function that a script has called for this actor. Returns false if there is no such
    /// function, or if the call fails.
    bool Talk(ABFunction& call, WString& value) override;

    virtual void AnimPlay() {}
    virtual void AnimPause() {}
    virtual void AnimStop() {}
    virtual bool IsPlaying() const { return false; }
    /// Returns true if the actor's sound or film has ended since the last call of this function.
    virtual bool HasFinished() { return false; }
    /// True if a fade is running after which the actor will be invisible.
    bool IsFadingOut() const;

    // --- Objects that display the actor ---

    /// Creates the object that displays the actor. If this fails, e.g. because the file is missing, creates
    /// an object with a message instead. Returns null if that fails, too.
    virtual GObject* MakeActorStepGObject(VisionStep& step) = 0;
    /// Creates new objects for all steps, and moves them to the control point that was last edited.
    void RebuildStepObjects();
    /// Makes the actor visible. If it is fading out, the fade ends.
    virtual void Show();
    virtual void Hide();
    bool IsHidden() const { return hidden_; }
    /// Shows or hides the actor. Actors that a command has hidden are only invisible while a scene plays, not
    /// while it is edited.
    virtual void UpdateVisibility(bool playing);
    void ShowStepObjects(bool show);
    /// Sets which object receives mouse clicks on transparent pixels of the actor. If `clear` is true, it is
    /// the actor. Otherwise, the author's setting `seeThroughMessaging` determines whether it is the actor or
    /// an object behind it.
    void SetStepObjectsFlag(bool clear);
    /// Moves and resizes the actor's object. If the author has locked the position, the object keeps its
    /// centre. If he has locked the size, it only changes while a scene plays. Unset components of `place`
    /// have no effect.
    virtual void ResizeCurrent(const Rect& place);
    void RotateCurrent(const Vector3& angles);
    /// Shows the actor with the position and appearance that it has at a control point of its path.
    virtual void ShowAtPathPoint(int point);
    /// If `purge` is true, unloads the actor's pictures and sounds. Otherwise, loads them. When an actor was
    /// read from a presentation file, this function must be called before the actor can be shown.
    bool SetPurgeState(bool purge);
    /// If the actor shows a placeholder because its file was missing, and the file exists now, shows the
    /// file. The actor then gets a new object without message handlers.
    virtual void ReplacePlaceholder() {}
    virtual void RefreshAppearance() {}
    /// Returns the largest size at which the actor shows the picture on its path. The file is then loaded in
    /// this size. Returns 0 if the file must be loaded in its original size.
    virtual platform::Size GetLargestSize(const WString& /*fileName*/) const { return {}; }
    /// Must be called after the settings of the actor were changed, e.g. those of an animation.
    virtual void ApplySettings() {}
    virtual void ResetEntirePathActorState() {}
    /// Must be called after the actor's file was loaded again. If the picture or film has other proportions
    /// than before, e.g. because the author has cropped it in another program, the actor gets them, too.
    /// Returns true if the path has changed.
    virtual bool AdaptPathToFile() { return false; }
    /// Saves the actor's current picture to a file. Throws veltroFileException if this fails.
    virtual void SaveBitmap(const WString& fileName);

    // --- Times of the path, in seconds ---

    double PathTime() const;
    double PathTimeAtPoint(int point) const;
    /// Returns the control point at which the actor is shown on the storyboard, on prints and on web slides.
    int GetSnapshotPathPoint() const;
    /// Returns the control point of the path that was last edited.
    int GetEditedPathPoint() const;
    int GetLastPathPointIndex() const;

    // --- Files of the actor ---

    /// Sets what the actor shows, also when the author chooses another file. `content` is a file name, or the
    /// text of a new text actor.
    virtual void Create(const WString& content) { SetFileName(content); }
    virtual const WString& GetFileName() const;
    virtual void SetFileName(const WString&) {}
    virtual WString GetPublishFolder() const;
    /// If the actor's files are no longer in their folder, searches for them. May ask the user where they
    /// are.
    virtual void FindMovedFiles();
    /// Returns all files that a published package needs for this actor.
    virtual std::vector<ActorFile> GetFiles() const;

    /// WriteChunk() and ReadChunk() write or read the complete actor with its steps and programs. Both
    /// functions throw veltroFileException.
    void WriteChunk(VeltroFile& file);
    void ReadChunk(VeltroFile& file);

    // --- Functions for the editor ---

    virtual std::unique_ptr<Actor> Clone() const = 0;
    /// Returns the name for a new actor: the title of its file or, if it has none, the name of its kind.
    virtual WString GetKindName() const = 0;
    /// Returns which property pages the editor shows for this actor, as bits of `editpage`.
    virtual uint32_t GetEditMask() const;
    /// Returns which properties may have different values at each control point, e.g. size and opacity. The
    /// result is a combination of flags from `property`.
    virtual uint32_t GetStateMask() const;
    /// Returns the number of appearances that the actor has at each control point. A button has several, e.g.
    /// for its normal and its pressed state.
    int GetStateCount() const;
    virtual WString GetReportText() const { return "(None)"; }
    void AppendReportText(int detail, WString& out, const CommandText& describe) const;
    virtual size_t CalcMemUsage(bool withObjects) const;
    virtual void GetPathColours(Colour& a, Colour& b, Colour& c, Colour& d) const;
    /// Called when the mouse is over the actor's object. Returns false if the mouse does not hit the actor,
    /// e.g. because it is beside the letters of a text.
    virtual bool IsHit() const { return true; }

    /// Calls `visit` for all names in the actor and its programs that refer to something else, e.g. to other
    /// actors, scenes or variables.
    virtual void VisitReferencedNames(const NameVisitor& visit);
    void GetVariableList(std::set<WString>& names) const;

protected:
    Actor(ActorTypeCode typeCode, SceneHost& host);
    /// Copies the actor. The copy has no object yet, so it is not displayed.
    Actor(const Actor& other);
    /// Writes a picture to a file. If `picture` is null, throws an exception.
    static void WritePicture(const Bitmap* picture, const WString& fileName);

    /// WriteToFile() and ReadFromFile() write and read the data of the actor. Overrides must call the
    /// function of the base class first.
    virtual void WriteToFile(VeltroFile& file);
    virtual void ReadFromFile(VeltroFile& file);
    /// WriteAdditionalData() and ReadAdditionalChunk() write and read data that older versions of the program
    /// do not know. These versions skip the data.
    virtual void WriteAdditionalData(VeltroFile&) const {}
    virtual void ReadAdditionalChunk(uint32_t /*chunkId*/, VeltroFile& /*contents*/) {}

    /// Saves data of this kind of actor that may change while a scene plays. Returns a function that restores
    /// them.
    virtual std::function<void()> SaveForRestore() { return {}; }
    /// Called after the actor's scene has started, before the actor becomes visible.
    virtual void PrepareObjectsForDisplay() {}
    /// Applies the values of `state` that only this kind of actor has, e.g. the volume of a sound.
    virtual void ApplyState(const ActorState& /*state*/) {}
    /// Called when the actor returns to the start of its path.
    virtual void OnPathRestarted() {}
    /// Moves animations forward by `seconds`. Films and sounds play by themselves, so they are only moved
    /// forward if the scene does not play in real time, e.g. while a movie is recorded. `show` is false if
    /// the result is not visible.
    virtual void AdvanceMedia(double /*seconds*/, bool /*show*/) {}
    virtual void OnPauseChanged() {}
    /// Returns the time in seconds until the actor's film or sound is due to end. Must be called after the
    /// end of the actor's path. Infinite if the film or sound is repeated or not playing. On a busy computer,
    /// a film may end later.
    virtual double TimeToMediaEnd() const { return std::numeric_limits<double>::infinity(); }
    /// Called before the actor's objects load their files.
    virtual void PrepareFileLoading() {}
    /// If the argument is true, unloads data that do not belong to the actor's object, e.g. a sound.
    /// Otherwise, loads them.
    virtual bool SetNonGFXPurgeState(bool) { return true; }

    /// Creates a hidden object for a copied actor if `original` has an object. Must be called at the end of
    /// Clone().
    void CopyObjectsFrom(const Actor& original);
    /// Creates the object of the actor's first step. If there is one already, replaces it.
    bool BuildFirstObject();

private:
    void ReadAdditionalData(VeltroFile& file);
    void ReturnToPathStart();
    bool IsActive() const { return pendingEvents & play::RestartActor || !pathEnded; }
    void PerformRestart();
    bool ApplyElapsedTime();
    /// True if the scene may end before the actor has reached the end of its path.
    bool MayOutlastScene() const;
    /// True if the scene must not end yet because of this actor. Actors that may outlast the scene normally
    /// do not count. If they are paused, visible ones count, because the viewer may have to click them.
    bool NeedsScene(bool programsRun) const;
    /// True if the actor's film or sound ends within half a second, and the author has added actions or a
    /// script for its end.
    bool IsAboutToFinish() const;
    /// True if the actor stands still on its path because a program waits.
    bool IsStoppedByWait() const;
    void EnterSegment(int from, int to);
    bool MoveToCurrentSegment();
    void ApplyAppearance(const ActorState& state);
    void UpdatePosition();
    /// Returns the settings of the fade that is running now. Returns null if there is none.
    FX* FindRunningFade() const;
    void AdvanceFade();
    double TotalWaitInEvents() const;
    double TotalWaitAtPathPoints() const;

    RunningPrograms runningPrograms_;
    StepPath* currentPath_ = nullptr;
    int currentSegment_ = 0;
    int previousSegment_ = 0;
    /// Scene time of the actor's last update. Has no value before the first update.
    std::optional<double> lastPass_;
    /// Time in seconds by which the actor's films, animations and fades must move forward in the next update.
    double passLength_ = 0;
    /// The actor's present time on its path, in seconds.
    double elapsed_ = 0;
    /// Time in seconds by which AdvanceFrameBetweenWaits() has moved the actor ahead. In the next updates,
    /// the actor moves less far until this is compensated.
    double ahead_ = 0;
    struct WaitTime {
        /// Remaining time of the wait in seconds.
        double left = 0;
        bool holds = true;
        /// True if a command has paused the actor during this wait. Only waits of the actor's own programs
        /// are paused. Waits that begin during the pause are not, because a program may pause the actor,
        /// wait, and let it continue.
        bool isPaused = false;
    };
    std::map<const Program*, WaitTime> waits_;
    /// True if a wait of the actor has ended since its last update.
    bool hasWaited_ = false;
    /// Scene time at which the last wait ended.
    std::optional<double> lastWaitEnd_;
    /// The program that has restarted the actor.
    const Program* restarter_ = nullptr;
    /// True if the actor's film or sound has ended since the actor began to play. The scene does not wait for
    /// its end again. Otherwise, a short sound that repeats itself with an action would prevent the scene
    /// from ending.
    bool mediaHasEnded_ = false;
    /// Bits of `pauseBits` that do not pause the current fade. See BeginFade().
    uint32_t fadePauses_ = 0;
    /// ChangeCount() of the object's look when RedrawIfLookChanged() was last called.
    uint32_t shownLook_ = 0;
    bool onPoint_ = false;
    /// True if the actor's object has not been moved to the actor's current position yet.
    bool isUnseen_ = false;
    bool hidden_ = false;
    /// Function that restores the state saved by SaveOriginalState(). Null if the actor's scene is not
    /// playing.
    std::function<void()> restore_;
    StoredScriptCalls storedScriptCalls_;
};

} // namespace ambrel
