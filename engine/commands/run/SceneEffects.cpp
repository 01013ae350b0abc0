#include "engine/commands/data/CommandDescriptions.h"
#include "engine/commands/run/CommandEffects.h"
#include "engine/commands/run/EffectRows.h"
#include "engine/commands/script/ScriptHost.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/host/Files.h"
#include "engine/host/Log.h"
#include "engine/host/Permission.h"
#include "engine/presentation/PlaySession.h"
#include "platform/NewFile.h"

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

/// The presentation that the last command of its kind asked for.
struct PendingPresentation {
    WString file;
    bool endThis = false;
    bool showProgress = false;
} pending;

// Two commands in one pass play the later file, once. Who has called it may have ended meanwhile.
void PlayPendingPresentation() {
    const PendingPresentation next = std::exchange(pending, {});
    PlaySession* session = PlaySession::Current();
    if (!session || !session->call.caller) return;
    if (!next.file.IsEmpty()) LoadAndPlayPres(next.file, next.endThis, next.showProgress);
    session->call = {};
}

/// What a called presentation saves can be loaded once it has ended.
bool WaitsForCalled() {
    PlaySession* session = PlaySession::Current();
    if (!session || !session->call.caller || session->call.caller != State().program) return false;
    return session->call.isAwaited = !pending.endThis && !session->IsEnding();
}

/// Who has called the presentation loads the file anew.
void TellCallers(const PlaySession& session, const WString& saved) {
    for (PlaySession* caller = session.Caller(); caller; caller = caller->Caller())
        caller->state.variableFiles.ForgetPlaceIn(saved);
}

// The scene loop acts on these once the present pass is over.
bool NextScene(const Command&) {
    return Request(play::NextScene);
}
bool PreviousScene(const Command&) {
    return Request(play::PreviousScene);
}
bool RestartScene(const Command&) {
    return Request(play::RestartScene);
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
    State().DivertTo(command.Text(SceneName), scene ? scene->GetName() : WString());
    return false;
}

bool ReturnFromScene(const Command&) {
    State().ReturnFromScene();
    return false;
}

bool PlayPresentation(const Command& command) {
    const WString file = NamedFile(command);
    if (file.IsEmpty()) return false;
    pending = {file, command.Flag(EndThisPresentation), command.Flag(ShowProgressBar)};
    QueueDeferredCall(PlayPendingPresentation);
    if (PlaySession* session = PlaySession::Current()) session->call = {State().program};
    return false;
}

/// A text that is joined to itself again and again would take all memory.
void JoinTexts(Variable& variable, const WString& text) {
    constexpr size_t LongestText = (16 << 20) / sizeof(char16_t);
    WString value = variable.ShownValue();
    if (value.Length() + text.Length() <= LongestText) {
        variables::AddValues(value, text);
        return variable.SetValue(value);
    }
    const WString error = u"The variable \"" + variable.Name() + u"\" is full: its text grows without an end";
    if (State().pendingScriptError != error) LogPrintfLn("ScriptError: %s", error);
    State().ReportError(error);
}

/// Files keep the variable that names the data file only as the source.
WString DataFile(const Command& command) {
    return NamedFile(command, FileName, HasSourceVariable(command) ? SourceVariable : FileVariable);
}

/// The last one that saves below this in the place of what it loads. Others wait until then, so nothing may
/// stand in between that asks somebody.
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
    // A new folder in place of a disk that is away would hide behind it later.
    if (!IsAbsolutePath(name) && !(session && session->presentation.files.IsDiskAway()))
        platform::MakeSharedFolder(NativePath(GetPathFolder(path)));
}

void TakeTurnToCount(const Command& load, const WString& file) {
    const PlaySession* session = PlaySession::Current();
    if (!session || session->presentation.Mode().scrubbing) return; // nothing will be saved
    if (load.IsRepeating() || !State().program) return;
    const Command* last = FindSaveBelow(load, *State().program);
    const WString own = last ? session->presentation.files.PathToWrite(file) : WString();
    if (!last || !MayChangeFile(own)) return;
    // Others would wait for whatever is asked later.
    for (const Command* each = &load; each != last; ++each)
        if (each->Is(command::Save)) MayChangeFile(session->presentation.files.PathToWrite(DataFile(*each)));
    MakeFolderFor(own, file);
    State().variableFiles.TakeTurn(own, *last);
}

VariableFiles::File FileToLoad(const WString& name) {
    const PlaySession* session = PlaySession::Current();
    if (!session) return name;
    VariableFiles::File file(session->presentation.files.Find(name), name);
    // One that is not there yet may wait for its place.
    if (file.path == name) file.path = session->presentation.files.PathToWrite(name);
    file.isAway = session->presentation.files.IsDiskAway();
    return file;
}

bool ChangeVariable(const Command& command) {
    Variables& variables = State().variables;
    const WString& name = command.Text(VariableName);
    Variable* target = variables.FindVariableByName(name);
    if (!target) target = &variables[variables.AddVariable(name, true)];

    if (command.Is(command::Save) || command.Is(command::Load)) {
        if (command.Is(command::Load) && WaitsForCalled()) return true;
        const WString file = DataFile(command);
        if (file.IsEmpty() || file == u"(No File)") return false;
        const PlaySession* session = PlaySession::Current();
        const auto delimiter = static_cast<uint16_t>(command.Number(Delimiter));
        VariableFiles& files = State().variableFiles;
        if (command.Is(command::Load)) {
            TakeTurnToCount(command, file); // first: the file may only come meanwhile
            files.LoadVariable(variables, FileToLoad(file), name, delimiter, State().program, State().step);
        } else {
            VariableFiles::File own(session ? session->presentation.files.PathToWrite(file) : file, file);
            if (!MayChangeFile(own.path)) return false;
            MakeFolderFor(own.path, file);
            if (command.Flag(Overwrite)) files.TakeTurn(own.path, command); // nobody counts on from before
            if (session && IsNameFree(own.path)) {
                const WString former = session->presentation.files.FindInDataFolder(file);
                if (session->presentation.files.Find(file) == former) own.origin = former;
            }
            if (session) TellCallers(*session, own.path);
            files.GatherVariable(variables, own, name, delimiter, command.Flag(Overwrite));
        }
        return false;
    }

    const Variable* source = nullptr;
    if (HasSourceVariable(command)) {
        source = variables.FindVariableByName(command.Text(SourceVariable));
        if (!source) return false;
    }
    const WString operand = source ? source->GetValue() : command.Text(ValueText);
    if (command.Is(command::Set)) {
        target->SetValue(operand, source && source->IsComputed());
    } else if (variables::IsVariableNumber(target->GetValue()) && variables::IsVariableNumber(operand)) {
        WString value = target->GetValue();
        if (command.Is(command::Add)) variables::AddValues(value, operand);
        if (command.Is(command::Subtract)) variables::SubtractValues(value, operand);
        if (command.Is(command::Multiply)) variables::MultiplyValues(value, operand);
        if (command.Is(command::Divide)) variables::DivideValues(value, operand);
        target->SetValue(value, true);
    } else if (command.Is(command::Add)) {
        JoinTexts(*target, source ? source->ShownValue() : operand);
    }
    return false;
}

bool RunScript(const Command& command) {
    PlaySession* session = PlaySession::Current();
    const WString name = ValueOr(command, ScriptVariable, ScriptName);
    if (!session || name.IsEmpty()) return false;
    const Variables& variables = State().variables;
    const Variable* argument = variables.FindVariableByName(command.Text(ArgumentVariable));
    ScriptHost& host = ScriptHost::Get();
    host.Define("argument", argument ? argument->GetValue() : WString());
    const int errors = host.ErrorCount();
    WString result;
    const bool isNumber = session->presentation.RunScript(name, result);
    if (host.ErrorCount() != errors) return false;
    // Presentations made before there were variables for results expect them in the one that names the
    // script.
    const WString& target = command.Text(ResultVariable);
    Variable* variable =
        variables.FindVariableByName(target.IsEmpty() ? command.Text(ScriptVariable) : target);
    if (variable) variable->SetValue(result, isNumber);
    return false;
}

bool Trigger(const Command& command) {
    State().FireTrigger(static_cast<uint32_t>(command.Number(TriggerNumber)));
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
    ReachingOut(command::Save, ChangeVariable),
    {command::Load, ChangeVariable},
    {command::RunScript, RunScript},
    ReachingOut(command::PlayPresentation, PlayPresentation),
    {command::Trigger, Trigger},
};

} // namespace

const std::span<const EffectRow> SceneEffects = Rows;

} // namespace ambrel
