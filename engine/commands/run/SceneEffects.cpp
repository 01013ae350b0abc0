#include "engine/commands/data/CommandDescriptions.h"
#include "engine/commands/run/CommandEffects.h"
#include "engine/commands/run/EffectRows.h"
#include "engine/commands/script/ScriptHost.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/host/files/Files.h"
#include "engine/host/log/Log.h"
#include "engine/host/settings/Permission.h"
#include "engine/presentation/playing/PlaySession.h"
#include "platform/files/NewFile.h"

#include <utility>

namespace ambrel {

namespace {

using enum CommandField;

PlayState& State() {
    return PlayState::Current();
}

bool Request(uint32_t event) {
    State().events |= event;
    return false;
}

/// The presentation that a command has requested to play.
struct PendingPresentation {
    WString file;
    bool endThis = false;
    bool showProgress = false;
} pending;

// Plays the presentation that a command has requested. Does nothing if the presentation that contains this
// command has already ended.
void PlayPendingPresentation() {
    const PendingPresentation next = std::exchange(pending, {});
    PlaySession* session = PlaySession::Current();
    if (!session || !session->call.caller) return;
    if (!next.file.IsEmpty()) LoadAndPlayPres(next.file, next.endThis, next.showProgress);
    session->call = {};
}

/// Returns true if the running list of commands has started another presentation and must wait until that one
/// has ended. The list can then load what the other presentation has saved.
bool WaitsForCalled() {
    PlaySession* session = PlaySession::Current();
    if (!session || !session->call.caller || session->call.caller != State().program) return false;
    return session->call.isAwaited = !pending.endThis && !session->IsSceneEnding();
}

/// Makes the presentations that have opened this one read the data file `saved` from its start again. Must be
/// called when this presentation saves to the file.
void TellCallers(const PlaySession& session, const WString& saved) {
    for (PlaySession* caller = session.CallingSession(); caller; caller = caller->CallingSession())
        caller->state.variableFiles.ResetReadPosition(saved);
}

// These commands only set a bit. The scene loop reads it in its next pass and changes the scene.
bool NextScene(const Command&) {
    return Request(play::NextScene);
}
bool PreviousScene(const Command&) {
    return Request(play::PreviousScene);
}
bool RestartScene(const Command& command) {
    const bool isUnconditional =
        command.conditionMode == ConditionMode::None && !State().runsConditionalTrigger;
    return Request(play::RestartScene | (isUnconditional ? play::UnconditionalRestart : 0));
}
bool EndPresentation(const Command&) {
    return Request(play::Stop);
}
bool RestartPresentation(const Command&) {
    return Request(play::RestartPresentation);
}

bool JumpToScene(const Command& command) {
    State().JumpTo(command.Text(SceneName));
    return false;
}

bool DivertToScene(const Command& command) {
    const PlaySession* session = PlaySession::Current();
    const VisionChapter* scene = session ? session->CurrentScene() : nullptr;
    State().JumpToSceneWithReturn(command.Text(SceneName), scene ? scene->GetName() : WString());
    return false;
}

bool ReturnFromScene(const Command&) {
    State().ReturnFromScene();
    return false;
}

bool PlayPresentation(const Command& command) {
    const WString file = FileNameOfCommand(command);
    if (file.IsEmpty()) return false;
    pending = {file, command.Flag(EndThisPresentation), command.Flag(ShowProgressBar)};
    QueueDeferredCall(PlayPendingPresentation);
    if (PlaySession* session = PlaySession::Current()) session->call = {State().program};
    return false;
}

/// Appends a text to a variable. The length is limited. Otherwise, a text that is appended to itself again
/// and again would use all memory.
void JoinTexts(Variable& variable, const WString& text) {
    constexpr size_t LongestText = (16 << 20) / sizeof(char16_t);
    WString value = variable.ShownValue();
    if (value.Length() + text.Length() <= LongestText) {
        variables::AddValues(value, text);
        return variable.SetValue(value);
    }
    const WString error = u"The variable \"" + variable.Name() + u"\" has reached its maximum length";
    if (State().pendingScriptError != error) LogPrintfLn("ScriptError: %s", error);
    State().ReportError(error);
}

/// Returns the data file of the command. Its name may be in a variable.
WString DataFile(const Command& command) {
    return FileNameOfCommand(command, FileName, SourceVariable);
}

/// Returns the last command after `load` that saves to the same file. Returns null if no command replaces the
/// contents of the file. The file is locked until the returned command has run. The search ends when a value
/// is loaded after the file was saved. It also ends at a command that may ask the user a question, because
/// other players would have to wait for the answer.
const Command* FindSaveBelow(const Command& load, const Program& program) {
    const WString file = DataFile(load).Lowered();
    const Command* last = nullptr;
    bool isBelow = false;
    for (const Command& each : program) {
        isBelow = isBelow || &each == &load;
        if (!isBelow) continue;
        const bool mayAsk = each.Is(command::Execute) || each.Is(command::PrintScreen);
        if (mayAsk || (last && each.Is(command::Load))) break;
        if (each.Is(command::Save) && (last || each.Flag(Overwrite)) && DataFile(each).Lowered() == file)
            last = &each;
    }
    return last;
}

void MakeFolderFor(const WString& path, const WString& name) {
    const PlaySession* session = PlaySession::Current();
    // If the disk was removed, do not create the folder now. It would be created on another disk, and would
    // be hidden when the removed disk is back.
    if (!IsAbsolutePath(name) && !(session && session->presentation.files.IsDiskUnavailable()))
        platform::MakeSharedFolder(NativePath(GetPathFolder(path)));
}

void TakeTurnToCount(const Command& load, const WString& file) {
    const PlaySession* session = PlaySession::Current();
    if (!session || session->presentation.Mode().scrubbing)
        return; // Nothing is saved while the author moves the slider of the time line.
    if (load.IsRepeating() || !State().program) return;
    const Command* last = FindSaveBelow(load, *State().program);
    const WString own = last ? session->presentation.files.PathToWrite(file) : WString();
    if (!last || !MayChangeFile(own)) return;
    // First ask the user for permission to change the files, and then lock them. Otherwise, other players
    // would have to wait for his answer.
    for (const Command* each = &load; each != last; ++each)
        if (each->Is(command::Save)) MayChangeFile(session->presentation.files.PathToWrite(DataFile(*each)));
    MakeFolderFor(own, file);
    State().variableFiles.LockFolderForUpdate(own, *last);
}

VariableFiles::File FileToLoad(const WString& name) {
    const PlaySession* session = PlaySession::Current();
    if (!session) return name;
    VariableFiles::File file(session->presentation.files.FindTable(name), name);
    // If the file does not exist yet, use the name under which it will be saved.
    if (file.path == name) file.path = session->presentation.files.PathToWrite(name);
    file.isAway = session->presentation.files.IsDiskUnavailable();
    return file;
}

/// Returns the variable that the command changes or saves. Creates it if it does not exist.
Variable& TargetOf(const Command& command) {
    Variables& variables = State().variables;
    const WString& name = command.Text(VariableName);
    Variable* target = variables.FindVariableByName(name);
    return target ? *target : variables[variables.AddVariable(name, true)];
}

bool HasDataFile(const WString& file) {
    return !file.IsEmpty() && file != u"(No File)";
}

bool LoadVariable(const Command& command) {
    const Variable& target = TargetOf(command);
    if (WaitsForCalled()) return true;
    const WString file = DataFile(command);
    if (!HasDataFile(file)) return false;
    // Lock the file before searching for it, because another player may create it at this moment.
    TakeTurnToCount(command, file);
    State().variableFiles.LoadVariable(State().variables, FileToLoad(file), target.Name(),
                                       static_cast<uint16_t>(command.Number(Delimiter)), State().program,
                                       State().step);
    return false;
}

bool SaveVariable(const Command& command) {
    const Variable& target = TargetOf(command);
    const WString file = DataFile(command);
    if (!HasDataFile(file)) return false;
    const PlaySession* session = PlaySession::Current();
    VariableFiles& files = State().variableFiles;
    VariableFiles::File own(session ? session->presentation.files.PathToWrite(file) : file, file);
    if (!MayChangeFile(own.path)) return false;
    MakeFolderFor(own.path, file);
    // The old value is replaced without loading it, so only lock the folder for this command.
    if (command.Flag(Overwrite)) files.LockFolderForUpdate(own.path, command);
    if (session && IsNameFree(own.path)) {
        const WString former = session->presentation.files.FindInDataFolder(file);
        if (session->presentation.files.Find(file) == former) own.origin = former;
    }
    if (session) TellCallers(*session, own.path);
    files.CollectVariableForSaving(State().variables, own, target.Name(),
                                   static_cast<uint16_t>(command.Number(Delimiter)), command.Flag(Overwrite));
    return false;
}

bool ChangeVariable(const Command& command) {
    const Variables& variables = State().variables;
    Variable& target = TargetOf(command);
    const Variable* source = nullptr;
    if (HasSourceVariable(command)) {
        source = variables.FindVariableByName(command.Text(SourceVariable));
        if (!source) return false;
    }
    const WString text = source ? source->GetValue() : command.Text(ValueText);
    WString value = variables::WithDecimalPoint(target.GetValue());
    const WString operand = variables::WithDecimalPoint(text);
    if (command.Is(command::Set)) {
        target.SetValue(text, source && source->IsComputed());
    } else if (variables::IsVariableNumber(value) && variables::IsVariableNumber(operand)) {
        if (command.Is(command::Add)) variables::AddValues(value, operand);
        if (command.Is(command::Subtract)) variables::SubtractValues(value, operand);
        if (command.Is(command::Multiply)) variables::MultiplyValues(value, operand);
        if (command.Is(command::Divide)) variables::DivideValues(value, operand);
        target.SetValue(value, true);
    } else if (command.Is(command::Add)) {
        JoinTexts(target, source ? source->ShownValue() : text);
    }
    return false;
}

bool RunScript(const Command& command) {
    PlaySession* session = PlaySession::Current();
    const WString name = VariableValueOrText(command, ScriptVariable, ScriptName);
    if (!session || name.IsEmpty()) return false;
    const Variables& variables = State().variables;
    const Variable* argument = variables.FindVariableByName(command.Text(ArgumentVariable));
    ScriptHost& host = ScriptHost::Get();
    host.DefineScriptVariable("argument", argument ? argument->GetValue() : WString());
    const int errors = host.ErrorCount();
    WString result;
    const bool isNumber = session->presentation.RunScript(name, result);
    if (host.ErrorCount() != errors) return false;
    // Name of the variable that gets the result of the script. Older presentations do not contain it. They
    // store the result in the variable that contained the script's name.
    const WString& target = command.Text(ResultVariable);
    Variable* variable =
        variables.FindVariableByName(target.IsEmpty() ? command.Text(ScriptVariable) : target);
    if (variable) variable->SetValue(result, isNumber);
    return false;
}

bool Trigger(const Command& command) {
    State().FireTrigger(static_cast<uint32_t>(command.Number(TriggerNumber)),
                        command.conditionMode != ConditionMode::None);
    return false;
}

constexpr EffectRow Rows[] = {
    {command::NextScene, NextScene},
    {command::PreviousScene, PreviousScene},
    {command::JumpToScene, JumpToScene},
    {command::RestartScene, RestartScene},
    {command::DivertToScene, DivertToScene},
    {command::ReturnFromScene, ReturnFromScene},
    {command::EndPresentation, EndPresentation},
    {command::RestartPresentation, RestartPresentation},
    {command::Set, ChangeVariable},
    {command::Add, ChangeVariable},
    {command::Subtract, ChangeVariable},
    {command::Multiply, ChangeVariable},
    {command::Divide, ChangeVariable},
    MakeOutsideEffectRow(command::Save, SaveVariable),
    {command::Load, LoadVariable},
    {command::RunScript, RunScript},
    MakeOutsideEffectRow(command::PlayPresentation, PlayPresentation),
    {command::Trigger, Trigger},
};

} // namespace

const std::span<const EffectRow> SceneEffects = Rows;

} // namespace ambrel
