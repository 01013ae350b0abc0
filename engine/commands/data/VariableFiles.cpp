#include "engine/commands/data/VariableFiles.h"

#include "engine/commands/data/DelayedWrites.h"
#include "engine/commands/data/PlayState.h"
#include "engine/commands/data/Program.h"
#include "engine/commands/data/Variables.h"
#include "engine/host/files/Files.h"
#include "engine/host/log/Log.h"
#include "platform/files/NewFile.h"

#include <algorithm>
#include <chrono>
#include <filesystem>

namespace ambrel {

namespace {

bool NameSameFile(const Command& one, const Command& other) {
    const auto isEqual = [&](CommandField field) { return one.Text(field) == other.Text(field); };
    return isEqual(CommandField::FileName) && isEqual(CommandField::SourceVariable);
}

/// True if the list of commands loads both variables from the same file.
bool AreLoadedTogether(const Program& program, const WString& first, const WString& second) {
    const auto isLoad = [](const Command& command, const WString& name) {
        return command.Is(command::Load) && command.Text(CommandField::VariableName) == name;
    };
    for (const Command& one : program) {
        if (!isLoad(one, first)) continue;
        for (const Command& other : program)
            if (isLoad(other, second) && NameSameFile(one, other)) return true;
    }
    return false;
}

/// Returns true if the commands compare the loaded variable with an empty text to find out whether the end of
/// the data file was reached.
///
/// `takesSeveralRuns` is true if the commands must run several times to load the whole file. If it is false,
/// only a command that restarts them until the value is empty counts. Other comparisons may only check
/// whether e.g. a score was saved before.
bool AsksForEnd(const Program& program, const WString& variableName, bool takesSeveralRuns) {
    return std::any_of(program.begin(), program.end(), [&](const Command& command) {
        const Expression& asked = command.expression;
        const bool asksForEmpty = command.conditionMode != ConditionMode::None &&
                                  command.conditionKind == ConditionKind::Expression &&
                                  !asked.rightIsVariable && asked.right.IsEmpty();
        if (!asksForEmpty) return false;
        const bool isThis = asked.left == variableName;
        const bool restarts = command.Is(command::RestartScene) || command.Is(command::RestartPath);
        if (restarts && asked.op == Expression::NotEqual)
            return isThis || AreLoadedTogether(program, asked.left, variableName);
        return isThis && takesSeveralRuns;
    });
}

WString KeyOf(const VariableFiles::File& file) {
    return WithBackslashes(file.name).Lowered();
}

/// Writes to the log that a file could not be saved. Returns the same information for the error message.
WString NoteNotSaved(const WString& path, const std::string& reason) {
    LogPrintfLn("failed to create the file \"%s\" for saving variable: %hs", PathForDisplay(path), reason);
    return u"\n'" + PathForDisplay(path, 40) + u"'\n" + WString::FromUtf8(reason);
}

bool TellNotSaved(const WString& files) {
    PlayState::Current().ReportError(u"Can not save to" + files);
    return false;
}

} // namespace

bool VariableFiles::SaveVariable(Variables& variables, const File& file, const WString& variableName,
                                 uint16_t delimiter, bool overwrite) {
    return CollectVariableForSaving(variables, file, variableName, delimiter, overwrite) &&
           WriteCollectedVariables();
}

bool VariableFiles::CollectVariableForSaving(Variables& variables, const File& file,
                                             const WString& variableName, uint16_t delimiter,
                                             bool overwrite) {
    if (file.path == path_) ResetReadPosition();
    const Variable* variable = variables.FindVariableByName(variableName);
    if (!variable) {
        LogPrintfLn("failed to find the variable \"%s\"", variableName);
        return false;
    }
    if (overwrite && unread_.contains(KeyOf(file)))
        return TellNotSaved(NoteNotSaved(file.path, "Its contents could not be read, and would be lost"));
    DelayedWrites::Get().Add(NativePath(file.path),
                             {.bytes = TableText::Field(variable->ShownValue(), delimiter),
                              .separator = TableText::Separator(delimiter),
                              .origin = file.origin.IsEmpty() ? "" : NativePath(file.origin),
                              .replaces = overwrite});
    if (std::ranges::find(gathered_, file.path) == gathered_.end()) gathered_.push_back(file.path);
    return true;
}

bool VariableFiles::WriteCollectedVariables() {
    DelayedWrites& writes = DelayedWrites::Get();
    WString notSaved;
    bool hasRoom = false;
    for (const WString& path : std::exchange(gathered_, {})) {
        const int error = writes.Write(NativePath(path));
        hasRoom = hasRoom || !error;
        if (!error) continue;
        notSaved << NoteNotSaved(path, platform::WriteErrorText(error));
        LogPrintfLn("the value is kept until something can be saved again");
    }
    if (hasRoom) writes.RetryDelayedWrites();
    return notSaved.IsEmpty() || TellNotSaved(notSaved);
}

void VariableFiles::LockFolderForUpdate(const WString& path, const Command& last) {
    lastOfTurn_ = std::max(lastOfTurn_, &last);
    const std::string folder = NativePath(GetPathFolder(path));
    if (turns_.contains(folder)) return;
    // Other players normally lock the folder only for milliseconds. If a longer wait has failed before, the
    // other player has probably stopped responding, so do not wait long again. Also wait only briefly if this
    // player has already locked another folder. Otherwise, two players could wait for each other.
    const bool isBrief = hasWaitedInVain_ || !turns_.empty();
    const auto patience = std::chrono::milliseconds(isBrief ? 100 : 2000);
    const auto turn = turns_.try_emplace(folder, folder, patience);
    hasWaitedInVain_ = turn.first->second.IsLockedByOther();
}

void VariableFiles::WriteVariablesBeforeCommand(const Command& next) {
    WriteCollectedVariables();
    if (&next > lastOfTurn_) turns_.clear();
}

void VariableFiles::WriteVariablesAndUnlock() {
    WriteCollectedVariables();
    turns_.clear();
    lastOfTurn_ = nullptr;
}

void VariableFiles::ResetReadPosition(const WString& path) {
    std::error_code notThere;
    if (path == path_ || std::filesystem::equivalent(NativePath(path), NativePath(path_), notThere))
        ResetReadPosition();
}

bool VariableFiles::LoadVariable(Variables& variables, const File& file, const WString& variableName,
                                 uint16_t delimiter, const Program* reader, int64_t pass) {
    Variable* variable = variables.FindVariableByName(variableName);
    if (!variable) {
        LogPrintfLn("variable not found");
        return false;
    }
    const bool isOpen = !file.path.IsEmpty() && file.path == path_;
    const bool isAtEnd = isOpen && !text_.HasField(delimiter);
    WString value;
    if (isAtEnd && MustReportFileEnd(variableName, delimiter, reader, pass)) {
        text_ = {};
    } else {
        if (!isOpen || isAtEnd) {
            if (!Open(file, pass)) return false;
            if (reader && MustSkipEmptyRow(*reader, variableName)) text_.RemoveEmptyRow();
        }
        lastReader_ = reader;
        value = text_.ReadField(delimiter);
    }
    lastPass_ = pass;
    variable->SetValue(value);
    return true;
}

void VariableFiles::ResetReadPosition() {
    path_.Clear();
    text_ = {};
    lastPass_ = 0;
    lastReader_ = nullptr;
}

bool VariableFiles::Open(const File& file, int64_t pass) {
    ResetReadPosition();
    const WString key = KeyOf(file);
    const auto unread = unread_.find(key);
    const bool isTried = pass != 0 && unread != unread_.end() && unread->second == pass;
    if (!isTried) unread_.erase(key);
    const auto remember = [&](int) { unread_[key] = pass; };
    auto bytes =
        isTried ? std::nullopt : DelayedWrites::Get().Read(NativePath(file.path), file.isAway, remember);
    if (!bytes) {
        LogPrintfLn("failed to load variable from file");
        return false;
    }
    text_ = TableText(std::move(*bytes));
    path_ = file.path;
    return true;
}

bool VariableFiles::MustReportFileEnd(const WString& variableName, uint16_t delimiter, const Program* reader,
                                      int64_t pass) const {
    const bool isSamePass = pass != 0 && pass == lastPass_;
    // If the text is empty, the end of the file was already reported. Only report it again in the same pass
    // of the scene loop.
    if (text_.IsEmpty()) return isSamePass;
    const int fields = text_.CountFields(delimiter);
    // If the file has several values, report its end to all lists of commands in the same pass of the scene
    // loop. A single value is loaded again for another list instead, because several lists may need it, e.g.
    // to show and to compare the best score.
    if (isSamePass && fields > 1) return true;
    if (lastReader_) return reader == lastReader_;
    if (!reader) return false;
    const auto loads =
        std::ranges::count_if(*reader, [](const Command& each) { return each.Is(command::Load); });
    return AsksForEnd(*reader, variableName, fields > loads);
}

bool VariableFiles::MustSkipEmptyRow(const Program& reader, const WString& variableName) const {
    if (!text_.IsAtEmptyRow()) return false;
    const Command* first = nullptr;
    int rowsOfRun = 0;
    for (const Command& each : reader) {
        if (!each.Is(command::Load)) continue;
        if (!first) first = &each;
        if (!NameSameFile(*first, each)) return false;
        if (static_cast<uint16_t>(each.Number(CommandField::Delimiter)) == LineEnd) ++rowsOfRun;
    }
    const int rows = text_.CountFields(LineEnd);
    const bool isAnswer = rowsOfRun > 1 && rows % rowsOfRun == 0;
    return rows > 1 && !isAnswer && AsksForEnd(reader, variableName, false);
}

} // namespace ambrel
