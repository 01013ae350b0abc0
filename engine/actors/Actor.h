#pragma once

#include "engine/actors/SceneHost.h"
#include "engine/commands/data/ProgramMap.h"
#include "engine/commands/data/RunningPrograms.h"
#include "engine/commands/script/ScriptWorld.h"
#include "engine/host/Copies.h"
#include "engine/host/Geometry.h"
#include "engine/host/NamedList.h"
#include "engine/host/SerialNumber.h"
#include "platform/Geometry.h"

#include <functional>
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

/// Kinds of actors, as stored in presentation files. The missing numbers are unused.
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

/// Pages of the editor's property bars, as bits.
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
    /// The bits Spare and OtherSpare do not stand for any page of the property bars.
    Spare = 0x100,
    Sound = 0x200,
    Image = 0x400,
    TimeLine = 0x800,
    OtherSpare = 0x100000,
};
}

/// Events that have happened to an actor since its last update, as bits. They are set when the mouse is used
/// and by commands.
namespace PendingEvent {
enum : uint32_t {
    LeftDown = 0x1,
    LeftUp = 0x2,
    RightDown = 0x4,
    RightUp = 0x8,
    MiddleDown = 0x10,
    MiddleUp = 0x20,
    /// The actor restarts with its next update.
    Reset = 0x80,
    Enter = 0x100,
    Exit = 0x200,
    Move = 0x400,
    WheelUp = 0x800,
    WheelDown = 0x1000,
    TextChanged = 0x2000,
    Collision = 0x4000,
    /// The mouse button was pressed on the actor and released elsewhere.
    ReleasedElsewhere = 0x8000,
    AnyRelease = LeftUp | RightUp | MiddleUp,
};
}

/// A file that an actor shows or plays, with the information needed for publishing.
struct ActorFile {
    WString name;
    /// Folder of the file within the published package, with backslashes.
    WString folder;
    /// True if the file needs a separate folder in the package, which contains only this file and its
    /// `companions`. These files keep their names, because the file refers to them.
    bool hasOwnFolder = false;
    std::vector<WString> companions{};
    /// True for films, which are always published unchanged. Pictures of the same format may be converted.
    bool isFilm = false;

    /// Returns the file's key in the list of published files. The same file may be published as a film and as
    /// a picture, so films have different keys.
    WString Key() const { return isFilm ? u"|film|" + name : name; }
};

/// Stores the script calls to an actor while its scene is not playing.
class StoredScriptCalls : public ScriptReceiver {
public:
    bool Talk(ABFunction& call, WString& value) override;
    /// Executes the stored script calls. `name` is the name of the actor's script, for error messages.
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

/// The members that are copied when an actor is copied. The other members of class Actor are not copied.
class ActorContents : public Named, public ActorProperties {
public:
    // These options are only used when the actor is created: whether its picture fills the canvas, and
    // whether it keeps its proportions.

    bool fitToCanvas = false;
    bool keepAspect = false;

    /// Area into which the editor fits the picture or film if the author chooses another file. Width and
    /// height are 0 if the file was never changed.
    Vector3 fileFrame;

private:
    friend class Actor;
    ActorContents(ActorTypeCode typeCode, SceneHost& host);

    ActorTypeCode typeCode_;
    SceneHost* host_;
    std::vector<CopiedPtr<VisionStep>> steps_;
    ProgramMap programs_;
};

/// Anything that the author places in a scene, e.g. a picture, text, sound or button. An actor moves along
/// its path, runs programs (lists of commands) when events happen, and has an object that displays it. Path
/// and object are stored together in the actor's first VisionStep.
class Actor : public ScriptReceiver, public ActorContents {
public:
    enum class PauseMode { Toggle, Set, Clear };
    enum class Press { Never, Held, Released };
    /// Reasons for a pause, as bits of `pauseBits`: a command has paused the actor, or the whole presentation
    /// is paused.
    static constexpr uint32_t CommandPause = 1;
    static constexpr uint32_t PresentationPause = 2;

    virtual ~Actor();
    Actor& operator=(const Actor&) = delete;

    // --- Kind and presentation of the actor ---

    const SerialNumber serial;
    ActorTypeCode TypeCode() const { return typeCode_; }
    /// True for buttons and check boxes. They react when the mouse button is released over them. Other actors
    /// react to the press, because they may be dragged.
    bool IsControl() const { return typeCode_ == ActorTypeCode::Button || typeCode_ == ActorTypeCode::Check; }
    SceneHost& Host() const { return *host_; }
    /// Called when the actor moves to another presentation.
    void SetHost(SceneHost& host) { host_ = &host; }

    // State of the actor while a scene plays. If the actor continues in the next scene, it keeps this state.

    /// Names of the scene and the actor in the form "Scene"."Actor", including the quotes. The names of the
    /// actor's scripts begin with this text.
    WString qualifiedName;
    uint32_t pendingEvents = 0;
    /// State of a left click on this actor. It is Held until the mouse button is released, even if the mouse
    /// is no longer over the actor. It does not change during a pass of the main loop, so all programs see
    /// the same value.
    Press press = Press::Never;
    uint32_t pauseBits = 0;
    bool pathEnded = false;
    bool carriedOver = false;
    Persistence runPersistence = Persistence::None;
    uint32_t runPersistenceCount = 0;
    VisionChapter* homeScene = nullptr;

    // --- Steps (paths with the objects that move on them) and programs of the actor ---

    const std::vector<CopiedPtr<VisionStep>>& Steps() const { return steps_; }
    VisionStep* FirstStep() const;
    /// FirstObject() returns the object that displays the actor, FirstPath() the path on which it moves. Both
    /// return null if the actor has none.
    GObject* FirstObject() const;
    StepPath* FirstPath() const;
    /// Appends a step, i.e. a path and the object that moves on it. If its name is already used by another
    /// step, it gets a new name.
    VisionStep& AddStep(std::unique_ptr<VisionStep> step, const WString& name);
    /// Appends a new step, i.e. a path, and creates the object that moves on it. Returns null if the object
    /// cannot be created.
    VisionStep* AddNewStep(const WString& name);
    VisionStep* FindStepByObject(const GObject* object) const;
    void DeleteSteps();
    ProgramMap& Programs() { return programs_; }
    const ProgramMap& Programs() const { return programs_; }

    // Functions for playing. SaveOriginalState() saves the actor's state before a scene starts, and
    // RestoreOriginalState() restores it afterwards. Between these calls, commands and scripts may change
    // anything.

    void SaveOriginalState();
    void RestoreOriginalState();
    bool IsInPlayingScene() const { return static_cast<bool>(restore_); }
    /// Called when the scene starts or restarts. The actor returns to its original state.
    void BeginScene();
    /// True if the actor continues from the previous scene, or continues although the current scene was
    /// restarted.
    bool ContinuesAcrossScenes() const { return runPersistence != Persistence::None && carriedOver; }
    /// Returns the object that receives script calls to this actor. While the scene is not playing, the calls
    /// are stored and executed later.
    ScriptReceiver& ScriptCallReceiver() {
        return IsInPlayingScene() ? static_cast<ScriptReceiver&>(*this) : storedScriptCalls_;
    }
    void ExecuteStoredScriptCalls() { storedScriptCalls_.ExecuteStoredCallsOn(*this, qualifiedName); }
    void DiscardStoredScriptCalls() { storedScriptCalls_.Clear(); }

    /// Starts the actor's programs (lists of commands) for the given events if these events have happened. In
    /// each pass of the main loop, this function is called for all actors before any program runs.
    ///
    /// While the presentation is paused, the started programs are executed at once, up to the first command
    /// that must wait. Programs for the event TextChanged are always executed at once, because other programs
    /// may need their results.
    void FirePendingEvents(uint32_t events = ~0u);
    /// Advances the actor's time on its path to the scene time `time`, and shortens its remaining waiting
    /// times. In each pass of the main loop, this function is called for all actors before any program runs,
    /// so that commands start at the right time.
    void AdvanceToTime(double time);
    /// Ends all waits of the actor whose time is over. Returns true if a wait has ended.
    bool EndElapsedWaits();
    /// Lets the actor move on its path for the duration of one picture between two waits. Otherwise, a
    /// program that waits again and again would stop the actor forever.
    void AdvanceFrameBetweenWaits();
    /// Updates the actor to the scene time `time`: runs its programs, updates fades and media, and moves its
    /// object. Returns true while the scene must not end because of this actor.
    bool UpdateToTime(double time, bool runPrograms = true);
    /// Returns the time until the next event of the actor, but at most `seconds`. Such events are programs on
    /// its path, the end of the path, and ends of waits.
    double TimeToNextEvent(double seconds) const;
    /// Must be called when the scene time restarts from 0 but the actor continues. `seconds` is the time
    /// since the actor was last updated.
    void SetTimeSinceUpdate(double seconds);
    /// Restarts the actor. Its programs end, except the program that has called this function. Programs of
    /// other actors that are waiting continue to wait, but they no longer stop this actor.
    void Restart();
    /// True if a program has restarted the actor in this pass of the main loop.
    bool IsRestartPending() const { return pendingEvents & PendingEvent::Reset && elapsed_ > 0; }
    /// Stops the actor on its path for `seconds`. If the program `who` already waits, the new time replaces
    /// the old one. If several programs wait, the actor continues after the last wait.
    void Wait(double seconds, const Program* who = nullptr);
    bool IsWaiting(const Program* who) const { return waits_.contains(who); }
    bool IsWaiting() const { return !waits_.empty(); }
    /// Moves, resizes or rotates the whole path. Unset components of `value` stay unchanged. An absolute
    /// position or size applies to the first control point, and the others are changed by the same amount.
    /// Angles are in degrees. An absolute angle applies to all control points.
    void ChangePath(PathTriple triple, Vector3 value, bool relative);
    /// Moves the actor's object to its current position on the path. Must be called after changing the path
    /// of an actor that is waiting or has reached the end. Otherwise, its object would not move.
    void MoveToPathPosition();
    /// Updates position and appearance of the actor's object. This is not done automatically while the actor
    /// waits or after it has reached the end of its path. If the current state is not displayed on the
    /// screen, the update is postponed until the next picture, unless `atOnce` is true.
    void ShowCurrentState(bool atOnce = false);
    /// Updates the actor's object if ShowCurrentState has postponed this.
    void ShowPostponedState() {
        if (isUnseen_) ShowCurrentState();
    }
    /// Pauses or resumes the actor. `mask` contains the reasons as bits of `pauseBits`. An actor is paused as
    /// long as there is any reason. Returns true if it is paused afterwards.
    bool SetPaused(uint32_t mask, PauseMode mode);
    /// Must be called when a fade of the actor begins. If a command has already paused the actor, this pause
    /// does not stop the fade.
    void BeginFade() { fadePauses_ = pauseBits & CommandPause; }
    /// Starts the program of an event and runs the event's script. If `program` is null, searches for the
    /// program.
    Program* FireEvent(EventCode eventCode, Program* program = nullptr);
    /// Executes the actor's running programs. Returns true if any program must continue in the next pass of
    /// the main loop.
    bool UpdatePrograms();
    /// Returns whether the actor is invisible at the end of a fade. The actor fades in and out alternately,
    /// `passes` times. A negative number means that the fade never ends.
    static bool IsInvisibleAfterFades(int passes, bool fadesIn) {
        return passes == 0 ? !fadesIn : passes > 0 && (passes % 2 != 0) != fadesIn;
    }
    /// Executes a function that a script has called for this actor. Returns false if there is no such
    /// function or arguments are missing.
    bool Talk(ABFunction& call, WString& value) override;

    virtual void AnimPlay() {}
    virtual void AnimPause() {}
    virtual void AnimStop() {}
    virtual bool IsPlaying() const { return false; }
    /// Returns true if the actor's sound or film has reached its end. Returns true only once for each end.
    virtual bool HasFinished() { return false; }

    // --- Objects that display the actor ---

    /// Creates the object that moves on the path of a step. If that is impossible, e.g. because the file is
    /// missing, creates a placeholder. Returns null only if the placeholder cannot be created, either.
    virtual GObject* MakeActorStepGObject(VisionStep& step) = 0;
    /// Creates new objects for all steps and moves them to the end of the path.
    void RebuildStepObjects();
    virtual void Show();
    virtual void Hide();
    bool IsHidden() const { return hidden_; }
    /// Updates whether the actor can be seen. While the scene is edited, hidden actors are visible, too.
    virtual void UpdateVisibility(bool playing);
    void ShowStepObjects(bool show);
    /// Sets whether mouse clicks on transparent pixels of the actor reach the objects behind it. By default,
    /// this depends on the property `seeThroughMessaging`. If `clear` is true, the actor gets all clicks.
    void SetStepObjectsFlag(bool clear);
    /// Moves and resizes the actor. If its position is locked, its centre stays in place. If its size is
    /// locked, the size only changes while a scene plays. Unset components of `place` stay unchanged.
    virtual void ResizeCurrent(const Rect& place);
    void RotateCurrent(const Vector3& angles);
    /// Moves the actor's first object to a control point of its path, with the appearance that the actor has
    /// there.
    virtual void ShowAtPathPoint(int point);
    /// Unloads the actor's pictures and sounds if `purge` is true, otherwise loads them. When an actor was
    /// read from a presentation file, it has no object until it is loaded with this function.
    bool SetPurgeState(bool purge);
    virtual void RefreshAppearance() {}
    /// Returns the largest size at which the actor shows the picture file on its current path, so that the
    /// file can be loaded in this size. Returns 0 if the file must be loaded in its original size.
    virtual platform::Size GetLargestSize(const WString& /*fileName*/) const { return {}; }
    /// Must be called after changing the member `settings`, which some kinds of actors have.
    virtual void ApplySettings() {}
    virtual void ResetEntirePathActorState() {}
    /// Saves the actor's current picture. If that fails, throws veltroFileException with the reason.
    virtual void SaveBitmap(const WString& fileName);

    // --- Times of the path, in seconds ---

    double PathTime() const;
    double PathTimeAtPoint(int point) const;
    double GetSegmentDuration(int segment) const;
    /// Returns the control point at which the actor is shown on the storyboard, on prints and on web slides.
    int GetSnapshotPathPoint() const;
    /// Returns the control point of the path that was last edited.
    int GetEditedPathPoint() const;
    int GetLastPathPointIndex() const;

    // --- Files of the actor ---

    /// Sets what the actor shows: a file name, or the text of a text actor.
    virtual void Create(const WString& content) { SetFileName(content); }
    virtual const WString& GetFileName() const;
    virtual void SetFileName(const WString&) {}
    virtual WString GetPublishFolder() const;
    /// If the actor's files have moved, searches for them. May ask the user.
    virtual void FindMovedFiles();
    /// Returns all files of the actor that a published package must contain, under their names before
    /// publishing.
    virtual std::vector<ActorFile> GetFiles() const;

    /// WriteChunk() and ReadChunk() write or read the complete actor with its steps and programs. Both
    /// functions throw veltroFileException.
    void WriteChunk(VeltroFile& file);
    void ReadChunk(VeltroFile& file);

    // --- Functions for the editor ---

    virtual std::unique_ptr<Actor> Clone() const = 0;
    /// Returns the name of this kind of actor. New actors are named after it.
    virtual WString GetKindName() const = 0;
    /// Returns the property pages that the editor shows for this actor, as bits of `editpage`.
    virtual uint32_t GetEditMask() const;
    /// Returns which values may differ between the control points of the actor's path, e.g. its size or its
    /// opacity. The result is a combination of flags from `property`.
    virtual uint32_t GetStateMask() const;
    /// Returns the number of different appearances for each control point of the path, e.g. one for each
    /// state of a button.
    int GetStateCount() const;
    virtual WString GetReportText() const { return "(None)"; }
    void AppendReportText(int detail, WString& out, const CommandText& describe) const;
    virtual size_t CalcMemUsage(bool withObjects) const;
    virtual void GetPathColours(Colour& a, Colour& b, Colour& c, Colour& d) const;
    /// Returns false if the mouse is over a part of the object that does not belong to the actor, e.g. beside
    /// the letters of a text.
    virtual bool IsHit() const { return true; }

    /// Calls `visit` for all names of actors, scenes and other objects that are stored in the actor and its
    /// programs.
    virtual void VisitReferencedNames(const NameVisitor& visit);
    void GetVariableList(std::set<WString>& names) const;

protected:
    Actor(ActorTypeCode typeCode, SceneHost& host);
    /// Copies the actor. The copy has no objects for displaying it yet.
    Actor(const Actor& other);
    /// Writes a picture to a file for SaveBitmap(). If `picture` is null, throws an exception.
    static void WritePicture(const Bitmap* picture, const WString& fileName);

    /// WriteToFile() and ReadFromFile() write or read the data of this kind of actor. Overrides must call the
    /// function of the base class first.
    virtual void WriteToFile(VeltroFile& file);
    virtual void ReadFromFile(VeltroFile& file);
    /// WriteAdditionalData() and ReadAdditionalChunk() write or read additional data. Older versions of the
    /// programs skip them.
    virtual void WriteAdditionalData(VeltroFile&) const {}
    virtual void ReadAdditionalChunk(uint32_t /*chunkId*/, VeltroFile& /*contents*/) {}

    /// Saves the data of this kind of actor that commands, scripts and viewers can change. Returns a function
    /// that restores them.
    virtual std::function<void()> SaveForRestore() { return {}; }
    /// Called when the actor's scene has started, before the actor becomes visible.
    virtual void PrepareObjectsForDisplay() {}
    /// Shows the appearance between two control points of the path. `t` is 0 at the first one and 1 at the
    /// second one.
    virtual void ApplyState(const ActorState& from, const ActorState& to, double t);
    /// Called when the actor returns to the start of its path.
    virtual void OnPathRestarted() {}
    /// Advances animations by `seconds`. While the time line or a recording determines the scene's time, also
    /// advances films and sounds. `show` is false if the result is not displayed.
    virtual void AdvanceMedia(double /*seconds*/, bool /*show*/) {}
    virtual void OnPauseChanged() {}
    /// Called before the actor's objects load their files.
    virtual void PrepareFileLoading() {}
    /// Unloads or loads data that do not belong to an object, e.g. a sound.
    virtual bool SetNonGFXPurgeState(bool) { return true; }

    /// Prepares a copied actor for display. If `original` has an object on the screen, the copy gets its own
    /// object, which is hidden at first. Must be called at the end of Clone().
    void CopyObjectsFrom(const Actor& original);

private:
    void ReadAdditionalData(VeltroFile& file);
    /// Returns the actor to the start of its path and ends its programs. `keep` is true if a command has
    /// restarted the actor while the scene plays. The program that contains this command then continues.
    void ResetPlayState(bool keep);
    bool IsActive() const { return pendingEvents & PendingEvent::Reset || !pathEnded; }
    bool BuildFirstObject();
    void PerformRestart();
    bool ApplyElapsedTime(bool runPrograms);
    /// True if the scene must not end yet. A scene does not wait for an actor that stays on in later scenes,
    /// unless the actor is paused or a program of the scene waits for it.
    bool NeedsScene(bool programsRun) const;
    /// True if the actor stops on its path because a program waits.
    bool IsStoppedByWait() const;
    void EnterSegment(StepPath& path, int from, int to);
    bool MoveToPathSegment(int segment, bool runPrograms);
    void ApplyAppearance(const ActorState& from, const ActorState& to, double t);
    void UpdatePosition();
    /// Returns the actor's appearance if it is currently fading, otherwise null.
    FX* FindRunningFade() const;
    void AdvanceFade();
    double TotalWaitInEvents() const;
    double TotalWaitAtPathPoints() const;

    RunningPrograms runningPrograms_;
    StepPath* currentPath_ = nullptr;
    int currentSegment_ = 0;
    int previousSegment_ = 0;
    /// Scene time of the actor's last update. Empty before the actor has started.
    std::optional<double> lastPass_;
    /// Time in seconds since the previous update of the actor. 0 at its first update.
    double passLength_ = 0;
    /// Time since the start of the path, in seconds.
    double elapsed_ = 0;
    /// The part of `elapsed_` that AdvanceFrameBetweenWaits() has added. It is subtracted again later.
    double ahead_ = 0;
    struct WaitTime {
        /// Remaining time of the wait in seconds.
        double left = 0;
        bool holds = true;
    };
    std::map<const Program*, WaitTime> waits_;
    /// True if a wait of the actor has ended since its last update.
    bool hasWaited_ = false;
    /// Scene time at which the last wait ended.
    std::optional<double> lastWaitEnd_;
    /// The program that has restarted the actor.
    const Program* restarter_ = nullptr;
    /// Bits of `pauseBits` that do not stop the current fade.
    uint32_t fadePauses_ = 0;
    bool onPoint_ = false;
    /// True if the object on the screen does not show the actor's current position yet.
    bool isUnseen_ = false;
    bool hidden_ = false;
    /// Restores the state that SaveOriginalState() has saved. Null if the actor's scene is not playing.
    std::function<void()> restore_;
    StoredScriptCalls storedScriptCalls_;
};

} // namespace ambrel
