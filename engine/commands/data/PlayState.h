#pragma once

#include "engine/commands/data/CommandRunner.h"
#include "engine/commands/data/RunningPrograms.h"
#include "engine/commands/data/VariableFiles.h"
#include "engine/commands/data/Variables.h"

namespace ambrel {

class Program;
class ProgramMap;
class TextActor;

/// Bits of PlayState::events: requests and input that the scene loop acts on at its next pass.
namespace play {
inline constexpr uint32_t NextScene = 0x1, PreviousScene = 0x2, JumpToScene = 0x4, RestartScene = 0x8,
                          Stop = 0x10, RestartPresentation = 0x20, Leaving = 0x37,
                          WayOut = Leaving | RestartScene;
inline constexpr uint32_t MouseMoved = 0x80, TogglePause = 0x100, ScriptError = 0x200, Triggers = 0x400;
inline constexpr uint32_t LeftDown = 0x2000, RightDown = 0x4000, MiddleDown = 0x8000, LeftUp = 0x10000,
                          RightUp = 0x20000, MiddleUp = 0x40000, WheelTowards = 0x80000, WheelAway = 0x100000;
/// A press and a release of the right button that no program took.
inline constexpr uint32_t RightDownUnused = 0x200000, RightUpUnused = 0x400000;
inline constexpr uint32_t TextChanged = 0x800000, Collision = 0x1000000;
} // namespace play

/// The programs that input reaches while a scene plays: those of the presentation, the scene and its actors.
class InputEventTable {
public:
    /// Enters the map's key programs and, unless `keysOnly`, its mouse programs. A higher priority wins, and
    /// of equal ones the later.
    void RegisterInputEvents(ProgramMap& programs, uint32_t priority, bool keysOnly = false);
    Program* FindInputEventProgram(EventCode code) const;
    /// The event of a pressed key: by its name, or else, where only that has a program, by what it types.
    EventCode EventOfKey(int key, bool isCharacter, char16_t typed) const;
    void Clear() { entries_.clear(); }

private:
    struct Entry {
        Program* program = nullptr;
        uint32_t priority = 0;
    };
    std::map<EventCode, Entry> entries_;
};

/// The text actor that is being edited while a scene plays, if any.
struct TextEdit {
    TextActor* actor = nullptr;
    /// With its markup, to tell whether the viewer has typed anything.
    WString before{};
    /// Receives the text when editing ends.
    WString variableName{};
    /// A program ends the typing, not the viewer: the text has changed only if something was typed.
    bool isTakenOver = false;
    /// The viewer has clicked elsewhere without typing anything.
    bool endsWithClick = false;
};

/// Where the show goes on after the present scene.
struct Destination {
    uint32_t wayOut = 0; ///< of play::WayOut
    WString sceneName;   ///< to jump to
    std::vector<WString> returnScenes;
};

/// All that commands, scripts, actors and the scene loop share while one presentation plays. A presentation
/// that plays inside another has its own, so that neither sees the other's keys, programs or variables.
struct PlayState {
    uint32_t events = 0;
    WString jumpSceneName;
    /// Scenes to return to, the last one first.
    std::vector<WString> returnScenes;
    std::vector<uint32_t> triggers;
    /// The last error of a command, expression or script.
    WString pendingScriptError;
    TextEdit textEdit;
    InputEventTable inputEvents;
    /// Programs that input has started.
    RunningPrograms inputPrograms;
    /// The one that is at work at this moment.
    Program* program = nullptr;
    /// Counts the steps in which all programs run.
    int64_t step = 1;
    /// Whether it is time again for what conditions repeat.
    bool repeats = true;
    VariableFiles variableFiles;
    Variables& variables;
    CommandRunner& runner;

    /// Becomes the current play state until it is destroyed.
    explicit PlayState(Variables& variables, CommandRunner& runner = CommandRunner::Installed());
    ~PlayState();
    PlayState(const PlayState&) = delete;
    PlayState& operator=(const PlayState&) = delete;

    /// The innermost one; while nothing plays, an idle one without variables of its own.
    static PlayState& Current();

    void ReportError(const WString& text);
    void FireTrigger(uint32_t number);
    void JumpTo(const WString& sceneName);
    /// Jumps, and notes the scene to return to.
    void DivertTo(const WString& sceneName, const WString& from);
    /// Jumps to the scene noted last, or reports that there is none.
    void ReturnFromScene();
    Destination GetDestination() const { return {events & play::WayOut, jumpSceneName, returnScenes}; }
    void SetDestination(const Destination& destination);
    void ClearProgramTables();
    /// A scene begins: what came in for the last one is not for it.
    void ForgetEvents();

private:
    PlayState* outer_;
};

} // namespace ambrel
