#pragma once

#include "engine/commands/data/CommandRunner.h"
#include "engine/commands/data/RunningPrograms.h"
#include "engine/commands/data/VariableFiles.h"
#include "engine/commands/data/Variables.h"

namespace ambrel {

class Program;
class ProgramMap;
class TextActor;

/// Flags for PlayState::events. They stand for input and requests that the scene loop handles in its next
/// pass.
namespace play {
inline constexpr uint32_t NextScene = 0x1, PreviousScene = 0x2, JumpToScene = 0x4, RestartScene = 0x8,
                          Stop = 0x10, RestartPresentation = 0x20, Leaving = 0x37,
                          WayOut = Leaving | RestartScene;
inline constexpr uint32_t MouseMoved = 0x80, TogglePause = 0x100, ScriptError = 0x200, Triggers = 0x400;
inline constexpr uint32_t LeftDown = 0x2000, RightDown = 0x4000, MiddleDown = 0x8000, LeftUp = 0x10000,
                          RightUp = 0x20000, MiddleUp = 0x40000, WheelTowards = 0x80000, WheelAway = 0x100000;
/// The right mouse button was pressed or released, and no commands were assigned to this event.
inline constexpr uint32_t RightDownUnused = 0x200000, RightUpUnused = 0x400000;
inline constexpr uint32_t TextChanged = 0x800000, Collision = 0x1000000;
} // namespace play

/// Finds the commands that react to keys and mouse buttons while a scene plays. The lists of commands belong
/// to the presentation, the scene and its actors.
class InputEventTable {
public:
    /// Adds the lists of commands for keys and, unless `keysOnly` is true, for the mouse. If several lists
    /// react to the same event, the one with the highest priority is used, or the last one added.
    void RegisterInputEvents(ProgramMap& programs, uint32_t priority, bool keysOnly = false);
    Program* FindInputEventProgram(EventCode code) const;
    /// Returns the event for a pressed key. If commands are only assigned to the typed character, returns the
    /// event of the character instead.
    EventCode EventOfKey(int key, bool isCharacter, char16_t typed) const;
    void Clear() { entries_.clear(); }

private:
    struct Entry {
        Program* program = nullptr;
        uint32_t priority = 0;
    };
    std::map<EventCode, Entry> entries_;
};

/// The text actor in which the viewer is typing, if any.
struct TextEdit {
    TextActor* actor = nullptr;
    /// The text with markup before editing. Shows whether the viewer has typed anything.
    WString before{};
    /// The variable that gets the text when editing ends.
    WString variableName{};
    /// True if a command ends editing instead of the viewer. The text then only counts as changed if the
    /// viewer has typed something.
    bool isTakenOver = false;
    /// True if the viewer clicked elsewhere without typing.
    bool endsWithClick = false;
};

/// Where to continue after the current scene.
struct Destination {
    /// How the scene ends, as flags from play::WayOut.
    uint32_t wayOut = 0;
    /// The scene to jump to.
    WString sceneName;
    std::vector<WString> returnScenes;
};

/// The state shared by commands, scripts, actors and the scene loop while a presentation plays. A
/// presentation played within another one has its own state, so that keys, commands and variables of the two
/// are separate.
struct PlayState {
    uint32_t events = 0;
    WString jumpSceneName;
    /// Names of the scenes to which ReturnFromScene returns. The most recent one is first.
    std::vector<WString> returnScenes;
    std::vector<uint32_t> triggers;
    /// The last error of a command, expression or script.
    WString pendingScriptError;
    TextEdit textEdit;
    InputEventTable inputEvents;
    /// The lists of commands started by keys and mouse buttons.
    RunningPrograms inputPrograms;
    /// The list of commands that is being executed.
    Program* program = nullptr;
    /// Number of the current pass of the scene loop.
    int64_t step = 1;
    /// True if commands with an "until" or "while" condition must be executed in this pass of the scene loop.
    bool repeats = true;
    VariableFiles variableFiles;
    Variables& variables;
    CommandRunner& runner;

    /// Makes the new object the current play state until it is destroyed.
    explicit PlayState(Variables& variables, CommandRunner& runner = CommandRunner::Installed());
    ~PlayState();
    PlayState(const PlayState&) = delete;
    PlayState& operator=(const PlayState&) = delete;

    /// Returns the state of the playing presentation, or of the inner one if it plays another presentation.
    /// If nothing is playing, returns a state that has only built-in variables.
    static PlayState& Current();

    void ReportError(const WString& text);
    void FireTrigger(uint32_t number);
    void JumpTo(const WString& sceneName);
    /// Jumps to a scene. ReturnFromScene can then jump back to the scene `from`.
    void JumpToSceneWithReturn(const WString& sceneName, const WString& from);
    /// Jumps back to the scene that was stored by the last JumpToSceneWithReturn. Reports an error if there
    /// is none.
    void ReturnFromScene();
    Destination GetJumpDestination() const { return {events & play::WayOut, jumpSceneName, returnScenes}; }
    void SetJumpDestination(const Destination& destination);
    void ClearProgramTables();
    /// Called when a scene begins. Discards events meant for the previous scene.
    void DiscardPreviousSceneEvents();

private:
    PlayState* outer_;
};

} // namespace ambrel
