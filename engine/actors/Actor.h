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

/// As stored in presentation files; the numbers between name no kind.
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

/// Pages of the editor's property bars.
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
    Spare = 0x100, ///< no page has these two
    Sound = 0x200,
    Image = 0x400,
    TimeLine = 0x800,
    OtherSpare = 0x100000,
};
}

/// What happened to an actor since its last update, noted by the mouse watch and by commands.
namespace PendingEvent {
enum : uint32_t {
    LeftDown = 0x1,
    LeftUp = 0x2,
    RightDown = 0x4,
    RightUp = 0x8,
    MiddleDown = 0x10,
    MiddleUp = 0x20,
    /// Start over with the next update.
    Reset = 0x80,
    Enter = 0x100,
    Exit = 0x200,
    Move = 0x400,
    WheelUp = 0x800,
    WheelDown = 0x1000,
    TextChanged = 0x2000,
    Collision = 0x4000,
    /// The actor was pressed; the release that is noted with it came somewhere else.
    ReleasedElsewhere = 0x8000,
    AnyRelease = LeftUp | RightUp | MiddleUp,
};
}

/// A file that an actor shows or plays, as publishing must know it.
struct ActorFile {
    WString name;
    /// Sub-folder of the package, with backslashes.
    WString folder;
    /// The folder holds nothing but this file and those that it names itself, under the names that they have.
    bool hasOwnFolder = false;
    std::vector<WString> companions{};
    /// Published as it is, even where pictures of this kind become others.
    bool isFilm = false;

    /// The file's name in the list of published ones. It may also stand there as a picture, under its own
    /// name.
    WString Key() const { return isFilm ? u"|film|" + name : name; }
};

/// What scripts ask of an actor while its scene does not play.
class WaitingCalls : public ScriptReceiver {
public:
    bool Talk(ABFunction& call, WString& value) override;
    /// The script's name is for messages about calls that the receiver does not know.
    void MakeTo(ScriptReceiver& receiver, const WString& name) const;
    void Clear() { calls_.clear(); }

private:
    struct Call {
        WString method;
        std::vector<WString> arguments;
    };
    std::vector<Call> calls_;
};

/// What the author sets for an actor as a whole, whatever its kind.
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

/// All that copies of an actor take over. Members of Actor itself belong to one actor alone.
class ActorContents : public Named, public ActorProperties {
public:
    // Wishes of the moment of creation: the picture covers the canvas, the picture keeps its proportions.

    bool fitToCanvas = false;
    bool keepAspect = false;

private:
    friend class Actor;
    ActorContents(ActorTypeCode typeCode, SceneHost& host);

    ActorTypeCode typeCode_;
    SceneHost* host_;
    std::vector<CopiedPtr<VisionStep>> steps_;
    ProgramMap programs_;
};

/// One picture, text, sound or control of a scene: it moves along the path of its first step, runs programs
/// for what happens to it, and shows itself through the step's object.
class Actor : public ScriptReceiver, public ActorContents {
public:
    enum class PauseMode { Toggle, Set, Clear };
    enum class Press { Never, Held, Released };
    /// Bits of pauseBits.
    static constexpr uint32_t CommandPause = 1;
    static constexpr uint32_t PresentationPause = 2;

    virtual ~Actor();
    Actor& operator=(const Actor&) = delete;

    // Identity

    const SerialNumber serial;
    ActorTypeCode TypeCode() const { return typeCode_; }
    /// What is clicked acts only when it is let go under the mouse. Anything else may have been dragged.
    bool IsControl() const { return typeCode_ == ActorTypeCode::Button || typeCode_ == ActorTypeCode::Check; }
    SceneHost& Host() const { return *host_; }
    /// For an actor that changes its presentation.
    void SetHost(SceneHost& host) { host_ = &host; }

    // State while a scene plays. The scene carries persistent actors on.

    WString qualifiedName; ///< "Scene"."Actor", quotes included: the start of its script functions' names
    uint32_t pendingEvents = 0;
    /// The left mouse button on this actor: held until it is let go, wherever that is. All programs of a pass
    /// find the same.
    Press press = Press::Never;
    uint32_t pauseBits = 0;
    bool pathEnded = false;
    bool carriedOver = false;
    Persistence runPersistence = Persistence::None;
    uint32_t runPersistenceCount = 0;
    VisionChapter* homeScene = nullptr;

    // Steps and programs

    const std::vector<CopiedPtr<VisionStep>>& Steps() const { return steps_; }
    VisionStep* FirstStep() const;
    /// The object and the path of the first step, or null.
    GObject* FirstObject() const;
    StepPath* FirstPath() const;
    /// Puts the step at the end, under a name that no other step has.
    VisionStep& AddStep(std::unique_ptr<VisionStep> step, const WString& name);
    /// A new step with its object; null when the object cannot be built.
    VisionStep* AddNewStep(const WString& name);
    VisionStep* FindStepByObject(const GObject* object) const;
    void DeleteSteps();
    ProgramMap& Programs() { return programs_; }
    const ProgramMap& Programs() const { return programs_; }

    // Playing. Between entering and leaving the stage, commands and scripts change an actor as they like. On
    // both ends it is as its author made it.

    void EnterStage();
    void LeaveStage();
    bool IsOnStage() const { return static_cast<bool>(restore_); }
    /// The scene starts, for the first time or again: the actor begins, as its author made it.
    void BeginScene();
    /// It has come from an earlier scene, or from before a restart, and goes on as it is.
    bool RunsOn() const { return runPersistence != Persistence::None && carriedOver; }
    /// Who hears what scripts ask of the actor now. Off the stage, it waits until the actor begins.
    ScriptReceiver& Listener() { return IsOnStage() ? static_cast<ScriptReceiver&>(*this) : waitingCalls_; }
    void AnswerWaitingCalls() { waitingCalls_.MakeTo(*this, qualifiedName); }
    void ForgetWaitingCalls() { waitingCalls_.Clear(); }

    /// Starts the programs for those of the pending events that have happened since the last pass. All actors
    /// do so before any program of the pass runs. While the scene stands still, they do what they can at
    /// once, and the rest when it goes on. So do those that judge what was typed, for what else has happened
    /// may rest on it.
    void FireNotedEvents(uint32_t events = ~0u);
    /// The scene's time has gone on, and with it the actor's path and waits. All actors hear of it before any
    /// program runs, so that what programs ask of them counts from this moment.
    void KeepTime(double time);
    /// Lets go on who has waited long enough; true if there was anybody.
    bool EndWaits();
    /// Who waits again and again, without a moment in between, must not hold it for ever: each round lets it
    /// go on by a picture, ahead of its time.
    void GoOnBetweenWaits();
    /// One pass: runs programs, keeps the clock, moves and dresses the object. True while the actor needs its
    /// scene to go on.
    bool UpdateToTime(double time, bool runPrograms = true);
    /// So many seconds, or fewer where a program of its path, the path's end or that of a wait comes earlier.
    double DueWithin(double seconds) const;
    /// The scene's time begins anew, so many seconds after the last pass of an actor that runs on.
    void ContinueIn(double seconds);
    /// Begins anew at this moment. The actor's programs end, except for the one that asks for this. Who else
    /// waits on the actor goes on waiting, but does not hold it any more.
    void Restart();
    /// Somebody has restarted it since time has gone on.
    bool IsToStartOver() const { return pendingEvents & PendingEvent::Reset && elapsed_ > 0; }
    /// Holds the actor on its path for so long, in place of an earlier wait of the same program. Programs
    /// that wait on one actor have times of their own; it goes on after the last of them.
    void Wait(double seconds, const Program* who = nullptr);
    bool IsWaiting(const Program* who) const { return waits_.contains(who); }
    bool IsWaiting() const { return !waits_.empty(); }
    /// Moves, sizes or turns the whole path; unset components stay. An absolute place or size is for the
    /// point where the actor starts, and the others keep their distance from it. Angles are in degrees, and
    /// absolute ones the same everywhere.
    void ChangePath(PathTriple triple, Vector3 value, bool relative);
    /// Puts the object where its path has it by now. Passes do so while the actor moves; who changes the path
    /// of one that waits, or stands at its end, calls this.
    void FollowPath();
    /// Places and dresses the object as it is by now. Passes leave it alone while the actor waits, and once
    /// it has arrived. In a pass that nobody sees, this waits for the next picture, unless it is wanted at
    /// once.
    void ShowPresentMoment(bool atOnce = false);
    /// The same, if it has moved in passes that nobody was to see.
    void ShowUnseenPasses() {
        if (isUnseen_) ShowPresentMoment();
    }
    /// True when anything still pauses the actor.
    bool SetPaused(uint32_t mask, PauseMode mode);
    /// A fade of its look begins. It goes on through a pause of the path that was there before.
    void BeginFade() { fadePauses_ = pauseBits & CommandPause; }
    /// Starts the event's program (looked up when none is given) and runs the event's script function.
    Program* FireEvent(EventCode eventCode, Program* program = nullptr);
    /// Advances the running programs; true while any must run again.
    bool UpdatePrograms();
    /// Whether a fade of so many passes leaves its actor invisible. A negative number never ends.
    static bool EndsFadedOut(int passes, bool fadesIn) {
        return passes == 0 ? !fadesIn : passes > 0 && (passes % 2 != 0) != fadesIn;
    }
    /// A call of a script; false for an unknown method or missing arguments.
    bool Talk(ABFunction& call, WString& value) override;

    virtual void AnimPlay() {}
    virtual void AnimPause() {}
    virtual void AnimStop() {}
    virtual bool IsPlaying() const { return false; }
    /// True once after the actor's sound or film has ended by itself.
    virtual bool HasFinished() { return false; }

    // Its objects

    /// Builds the object of a step and makes it the step's. Null only when not even a placeholder is
    /// possible.
    virtual GObject* MakeActorStepGObject(VisionStep& step) = 0;
    /// Makes the objects of all steps anew and puts them where the path ends.
    void RebuildStepObjects();
    virtual void Show();
    virtual void Hide();
    bool IsHidden() const { return hidden_; }
    /// While playing, hidden actors are hidden; while editing, everything is shown.
    virtual void UpdateVisibility(bool playing);
    void ShowStepObjects(bool show);
    /// Applies the see-through property to the objects, or clears it from them.
    void SetStepObjectsFlag(bool clear);
    /// Moves and sizes the object as far as the locks allow; unset components stay.
    virtual void ResizeCurrent(const Rect& place);
    void RotateCurrent(const Vector3& angles);
    /// Puts the first object on a point of its path, with everything that it shows there.
    virtual void ShowAtPoint(int point);
    /// Unloads (true) or reloads the actor's pictures and sounds. An actor from a file has no object before
    /// it is loaded for the first time.
    bool SetPurgeState(bool purge);
    virtual void RefreshAppearance() {}
    /// The largest size at which a picture file is shown here, while nothing changes the path; 0 where the
    /// file's own size matters.
    virtual platform::Size GetLargestSize(const WString& /*fileName*/) const { return {}; }
    /// After a change of the `settings` that some kinds have.
    virtual void ApplySettings() {}
    virtual void ResetEntirePathActorState() {}
    /// Saves the present picture. Throws veltroFileException, which says why not.
    virtual void SaveBitmap(const WString& fileName);

    // Path times, in seconds

    double PathTime() const;
    double PathTimeAtPoint(int point) const;
    double GetSegmentDuration(int segment) const;
    /// The point of its path at which the actor stands on the storyboard, in prints and on web slides.
    int GetSnapshotPoint() const;
    /// The one at which its author has edited it last, and finds it again.
    int GetEditedPoint() const;
    int GetLastPathPointIndex() const;

    // Files

    /// What the actor is made from: a file's name, or a text.
    virtual void Create(const WString& content) { SetFileName(content); }
    virtual const WString& GetFileName() const;
    virtual void SetFileName(const WString&) {}
    virtual WString GetPublishFolder() const;
    /// Looks for the actor's files, which may have moved; the user may be asked.
    virtual void FindFiles();
    /// Every file that a published package must carry. Writers look the names up in the file's context.
    virtual std::vector<ActorFile> GetFiles() const;

    /// The whole actor, steps and programs included. Both throw veltroFileException.
    void WriteChunk(VeltroFile& file);
    void ReadChunk(VeltroFile& file);

    // For the editor

    virtual std::unique_ptr<Actor> Clone() const = 0;
    /// Names a new actor.
    virtual WString GetKindName() const = 0;
    /// The pages that apply, of editpage.
    virtual uint32_t GetEditMask() const;
    /// Path properties that apply.
    virtual uint32_t GetStateMask() const;
    /// Looks per control point.
    int GetStateCount() const;
    virtual WString GetReportText() const { return "(None)"; }
    void AppendReportText(int detail, WString& out, const CommandText& describe) const;
    virtual size_t CalcMemUsage(bool withObjects) const;
    virtual void GetPathColours(Colour& a, Colour& b, Colour& c, Colour& d) const;
    /// False where the mouse over the object does not mean the actor.
    virtual bool IsHit() const { return true; }

    /// In its programs, and all else that it holds.
    virtual void VisitNames(const NameVisitor& visit);
    void GetVariableList(std::set<WString>& names) const;

protected:
    Actor(ActorTypeCode typeCode, SceneHost& host);
    /// Its steps have no objects yet.
    Actor(const Actor& other);
    /// For SaveBitmap, of a picture that may be missing.
    static void WritePicture(const Bitmap* picture, const WString& fileName);

    /// The record of the kind. The base's part comes first.
    virtual void WriteToFile(VeltroFile& file);
    virtual void ReadFromFile(VeltroFile& file);
    /// What the kind adds in chunks that other readers pass over.
    virtual void WriteAdditions(VeltroFile&) const {}
    virtual void ReadAddition(uint32_t /*chunkId*/, VeltroFile& /*contents*/) {}

    /// Answers what brings back everything of this kind alone that commands, scripts and viewers can change.
    virtual std::function<void()> WayBack() { return {}; }
    /// The actor has begun, and is not seen yet.
    virtual void PrepareObjects() {}
    /// The look between two control points, `t` from 0 to 1.
    virtual void ApplyState(const ActorState& from, const ActorState& to, double t);
    /// The actor is at the beginning of its path again.
    virtual void BeginRound() {}
    /// Animations go on by the length of each pass. So do films and sounds while the time line or a movie
    /// gives the time. Only some passes are shown.
    virtual void StepMedia(double /*seconds*/, bool /*show*/) {}
    virtual void PausesChanged() {}
    /// The objects are about to load what they show.
    virtual void PrepareLoading() {}
    /// Purges or restores what no object holds.
    virtual bool SetNonGFXPurgeState(bool) { return true; }

    /// The last act of Clone: the copy has an object where the original has one.
    void CopyObject(const Actor& original);

private:
    void ReadAdditions(VeltroFile& file);
    /// Starts over; `keep`: within a running scene, at the actor's own request.
    void ResetPlayState(bool keep);
    bool IsActive() const { return pendingEvents & PendingEvent::Reset || !pathEnded; }
    bool BuildFirstObject();
    void StartOver();
    bool RunToPresent(bool runPrograms);
    /// Waits hold it on its path.
    bool IsHeld() const;
    void EnterSegment(StepPath& path, int from, int to);
    bool MoveToSegment(int segment, bool runPrograms);
    void ApplyLook(const ActorState& from, const ActorState& to, double t);
    void Place();
    /// The look while a fade runs that the scene's time drives.
    FX* FadingLook() const;
    void StepFade();
    double MapWaits() const;
    double PointWaits() const;

    RunningPrograms runningPrograms_;
    StepPath* currentPath_ = nullptr;
    int currentSegment_ = 0;
    int previousSegment_ = 0;
    std::optional<double> lastPass_; ///< the scene's time; none before the actor begins
    /// Seconds that the present pass adds to whatever runs on the actor; 0 in the pass in which it begins.
    double passLength_ = 0;
    double elapsed_ = 0; ///< on the path
    double ahead_ = 0;   ///< of it, what it has got in advance between waits
    struct WaitTime {
        double left = 0; ///< seconds
        bool holds = true;
    };
    std::map<const Program*, WaitTime> waits_;
    bool hasWaited_ = false;             ///< a wait has ended since the last pass
    std::optional<double> lastWaitEnd_;  ///< the scene's time
    const Program* restarter_ = nullptr; ///< asked for the pending restart
    uint32_t fadePauses_ = 0;            ///< bits of pauseBits that do not stop the present fade
    bool onPoint_ = false;
    bool isUnseen_ = false; ///< the object does not show yet where the actor is
    bool hidden_ = false;
    std::function<void()> restore_; ///< while on stage: makes everything as the author has it
    WaitingCalls waitingCalls_;
};

} // namespace ambrel
