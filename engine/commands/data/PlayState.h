#pragma once

#include "engine/commands/data/CommandRunner.h"
#include "engine/commands/data/RunningPrograms.h"
#include "engine/commands/data/VariableFiles.h"
#include "engine/commands/data/Variables.h"

#include <optional>
#include <set>

namespace ambrel {

class Program;
class ProgramMap;
class TextActor;

/// Bits of PlayState::events. Each stands for an event or a request that the scene loop handles in its next
/// pass. Events that happen to an actor are first stored in Actor::pendingEvents, with the same bits.
namespace play {
inline constexpr uint32_t NextScene = 0x1, PreviousScene = 0x2, JumpToScene = 0x4, RestartScene = 0x8,
                          Stop = 0x10, RestartPresentation = 0x20, Leaving = 0x37;
/// Set together with JumpToScene. Divert: the viewer will return to the scene that he leaves. Return: he
/// returns to such a scene.
inline constexpr uint32_t Divert = 0x40, Return = 0x400, Detour = Divert | Return;
inline constexpr uint32_t WayOut = Leaving | RestartScene | Detour;
inline constexpr uint32_t MouseMoved = 0x80, TogglePause = 0x100, ScriptError = 0x200;
inline constexpr uint32_t LeftDown = 0x2000, RightDown = 0x4000, MiddleDown = 0x8000, LeftUp = 0x10000,
                          RightUp = 0x20000, MiddleUp = 0x40000, WheelTowards = 0x80000, WheelAway = 0x100000,
                          AnyRelease = LeftUp | RightUp | MiddleUp;
/// Set together with RestartScene if neither the command "Restart" nor the trigger that runs it has a
/// condition.
inline constexpr uint32_t UnconditionalRestart = 0x800;
/// The right mouse button was pressed or released, but there are no commands for this event. The player can
/// then e.g. open its menu.
inline constexpr uint32_t RightDownUnused = 0x200000, RightUpUnused = 0x400000;
inline constexpr uint32_t TextChanged = 0x800000;
/// Events that only actors receive, not the scene.
inline constexpr uint32_t MouseEnter = 0x2000000, MouseExit = 0x4000000,
                          OnlyForActors = MouseEnter | MouseExit;
/// Only in Actor::pendingEvents: the actor restarts with its next update.
inline constexpr uint32_t RestartActor = 0x8000000;
/// Only in Actor::pendingEvents, together with LeftUp, RightUp or MiddleUp: the mouse button was pressed on
/// the actor, but released outside of it.
inline constexpr uint32_t ReleasedElsewhere = 0x10000000;

/// Connects the bit of an input event with the event for which programs run, in the order in which events are
/// handled. Used for the events of an actor and for those of the scene.
struct InputEvent {
    uint32_t bit;
    EventCode code;
};
inline constexpr InputEvent InputEvents[] = {
    {LeftDown, event::LeftDown},     {RightDown, event::RightDown},    {MiddleDown, event::MiddleDown},
    {LeftUp, event::LeftUp},         {RightUp, event::RightUp},        {MiddleUp, event::MiddleUp},
    {MouseEnter, event::MouseEnter}, {MouseExit, event::MouseExit},    {MouseMoved, event::MouseMove},
    {WheelAway, event::WheelUp},     {WheelTowards, event::WheelDown}, {TextChanged, event::TextChanged},
};
} // namespace play

/// Finds the list of commands that must run when a key or mouse button is pressed.
class InputEventTable {
public:
    /// Adds all lists of commands for keys in `programs`. Also adds those for the mouse, unless `keysOnly` is
    /// true. If there are several lists for the same key, the one with the highest priority runs.
    void RegisterInputEvents(ProgramMap& programs, uint32_t priority, bool keysOnly = false);
    Program* FindInputEventProgram(EventCode code) const;
    /// Returns the event for a pressed key. `typed` is the character that was typed with it. If there are
    /// only commands for this character, returns the event of the character instead.
    EventCode EventOfKey(int key, bool isCharacter, char16_t typed) const;
    void Clear() { entries_.clear(); }

private:
    struct Entry {
        Program* program = nullptr;
        uint32_t priority = 0;
    };
    std::map<EventCode, Entry> entries_;
};

/// The text field in which the viewer is typing. `actor` is null if there is none.
struct TextEdit {
    TextActor* actor = nullptr;
    /// Name of the variable in which the typed text is stored.
    WString variableName{};
    /// The value that the variable got when the viewer last clicked outside of the field. Has no value before
    /// the first click.
    std::optional<WString> stored{};
    /// The value of the variable before the first click, as it was shown to viewers.
    WString former{};
};

/// What happens after the current scene.
struct Destination {
    /// Why the scene ends, as bits from `play`, e.g. JumpToScene.
    uint32_t wayOut = 0;
    /// Name of the next scene, if `wayOut` contains JumpToScene.
    WString sceneName;
    std::vector<WString> returnScenes;
};

/// The state of a playing presentation, used by its commands, scripts and actors. If the presentation plays
/// another one, the other one has a separate state.
struct PlayState {
    uint32_t events = 0;
    WString jumpSceneName;
    /// Names of the scenes to which ReturnFromScene() returns, the most recent one last.
    std::vector<WString> returnScenes;
    /// Triggers whose actions have not run yet, in the order in which they were fired.
    std::vector<uint32_t> triggers;
    /// Triggers that were last fired by a command with a condition.
    std::set<uint32_t> conditionalTriggers;
    /// True while the commands of one of these triggers run.
    bool runsConditionalTrigger = false;
    /// The last error of a command, expression or script.
    WString pendingScriptError;
    TextEdit textEdit;
    InputEventTable inputEvents;
    /// The lists of commands started by keys and mouse buttons.
    RunningPrograms inputPrograms;
    /// The list of commands that is running now.
    Program* program = nullptr;
    /// Number of the current pass of the scene loop.
    int64_t step = 1;
    /// True if commands that repeat while a condition is true must run in this pass of the scene loop.
    bool repeats = true;
    VariableFiles variableFiles;
    Variables& variables;
    CommandRunner& runner;

    /// Creates the state of a new presentation. Current() returns this state until it is destroyed.
    explicit PlayState(Variables& variables, CommandRunner& runner = CommandRunner::Installed());
    ~PlayState();
    PlayState(const PlayState&) = delete;
    PlayState& operator=(const PlayState&) = delete;

    /// Returns the state of the playing presentation. If this presentation plays another one, returns the
    /// state of the other one. If nothing is playing, returns a state that has only built-in variables.
    static PlayState& Current();

    void ReportError(const WString& text);
    /// Adds a trigger to `triggers`. If it is already there, moves it to the end. `hasCondition` is true if
    /// the command that fires it has a condition.
    void FireTrigger(uint32_t number, bool hasCondition = false);
    void JumpTo(const WString& sceneName);
    /// Jumps to a scene, and remembers the scene `from` for ReturnFromScene(). If both are the same scene, it
    /// begins anew, and ReturnFromScene() still returns to the scene that was remembered before.
    void JumpToSceneWithReturn(const WString& sceneName, const WString& from);
    /// Jumps back to the scene from which JumpToSceneWithReturn() was called last. If there is none, reports
    /// an error.
    void ReturnFromScene();
    /// Returns the command that decides which scene follows: play::PreviousScene, RestartScene or
    /// JumpToScene. If several of them were called in the same step, the first in this order wins. Returns 0
    /// if there was none. The next scene of the presentation then follows.
    uint32_t WayOut() const {
        for (const uint32_t way : {play::PreviousScene, play::RestartScene, play::JumpToScene})
            if (events & way) return way;
        return 0;
    }
    Destination GetJumpDestination() const { return {events & play::WayOut, jumpSceneName, returnScenes}; }
    void SetJumpDestination(const Destination& destination);
    void ClearProgramTables();
    /// Called when a scene begins. Removes events that were meant for the previous scene.
    void DiscardPreviousSceneEvents();

private:
    PlayState* outer_;
};

} // namespace ambrel
