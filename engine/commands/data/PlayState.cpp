#include "engine/commands/data/PlayState.h"

#include "engine/commands/data/ProgramMap.h"

namespace ambrel {

namespace {

CommandRunner idleRunner;
CommandRunner* installedRunner = &idleRunner;

PlayState* current = nullptr;

} // namespace

CommandRunner& CommandRunner::Installed() {
    return *installedRunner;
}
void CommandRunner::Install(CommandRunner* runner) {
    installedRunner = runner ? runner : &idleRunner;
}

void InputEventTable::RegisterInputEvents(ProgramMap& programs, uint32_t priority, bool keysOnly) {
    for (auto& [code, program] : programs) {
        const EventKind kind = KindOf(code);
        if (kind != EventKind::Key && (kind != EventKind::Mouse || keysOnly)) continue;
        if (program.IsEmpty()) continue; // Skip events whose commands were all deleted.
        Entry& entry = entries_[code];
        if (entry.priority <= priority) entry = {&program, priority};
    }
}

Program* InputEventTable::FindInputEventProgram(EventCode code) const {
    const auto found = entries_.find(code);
    return found == entries_.end() ? nullptr : found->second.program;
}

EventCode InputEventTable::EventOfKey(int key, bool isCharacter, char16_t typed) const {
    const EventCode named = KeyEventCode(key, isCharacter), other = KeyEventCode(typed, true);
    return typed && !FindInputEventProgram(named) && FindInputEventProgram(other) ? other : named;
}

PlayState::PlayState(Variables& variables, CommandRunner& runner)
    : variables(variables), runner(runner), outer_(current) {
    current = this;
}

PlayState::~PlayState() {
    current = outer_;
}

PlayState& PlayState::Current() {
    if (current) return *current;
    static Variables builtInOnly;
    static PlayState idle(builtInOnly);
    // The constructor has stored `idle` in `current`. Remove it, because no presentation is playing.
    current = nullptr;
    return idle;
}

void PlayState::ReportError(const WString& text) {
    pendingScriptError = text;
    events |= play::ScriptError;
}

void PlayState::FireTrigger(uint32_t number, bool hasCondition) {
    std::erase(triggers, number);
    triggers.push_back(number);
    conditionalTriggers.erase(number);
    if (hasCondition || runsConditionalTrigger) conditionalTriggers.insert(number);
}

void PlayState::JumpTo(const WString& sceneName) {
    jumpSceneName = sceneName;
    events = (events & ~play::Detour) | play::JumpToScene;
}

void PlayState::JumpToSceneWithReturn(const WString& sceneName, const WString& from) {
    const bool isAgain = sceneName == from && !returnScenes.empty();
    if (!from.IsEmpty() && !isAgain) returnScenes.push_back(from);
    JumpTo(sceneName);
    events |= play::Divert;
}

void PlayState::ReturnFromScene() {
    if (returnScenes.empty()) return ReportError(u"No return chapter found");
    JumpTo(returnScenes.back());
    events |= play::Return;
    returnScenes.pop_back();
}

void PlayState::SetJumpDestination(const Destination& destination) {
    events = (events & ~play::WayOut) | destination.wayOut;
    jumpSceneName = destination.sceneName;
    returnScenes = destination.returnScenes;
}

void PlayState::ClearProgramTables() {
    inputEvents.Clear();
    inputPrograms.Clear();
}

void PlayState::DiscardPreviousSceneEvents() {
    events = 0;
    triggers.clear();
}

} // namespace ambrel
