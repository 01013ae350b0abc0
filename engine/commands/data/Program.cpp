#include "engine/commands/data/Program.h"

#include "engine/commands/data/PlayState.h"
#include "engine/host/ScopedValue.h"

#include <algorithm>
#include <utility>

namespace ambrel {

Program& Program::operator=(const Program& other) {
    commands_ = other.commands_;
    Rewind();
    return *this;
}

Command* Program::GetCommandPtr(int index) {
    return index >= 0 && index < Count() ? &commands_[static_cast<size_t>(index)] : nullptr;
}
const Command* Program::GetCommandPtr(int index) const {
    return const_cast<Program*>(this)->GetCommandPtr(index);
}

int Program::AddCommand(CommandCode code) {
    return InsertCommand(Count(), code);
}

int Program::InsertCommand(int position, CommandCode code) {
    std::optional<Command> command = Command::Make(code);
    return command ? InsertCommand(position, std::move(*command)) : -1;
}

int Program::InsertCommand(int position, Command command) {
    if (position < 0 || position > Count()) return -1;
    commands_.insert(commands_.begin() + position, std::move(command));
    return position;
}

bool Program::RemoveCommand(int index) {
    if (!GetCommandPtr(index)) return false;
    commands_.erase(commands_.begin() + index);
    return true;
}

void Program::MoveCommandUp(int index) {
    if (index >= 1 && index < Count()) std::swap(*GetCommandPtr(index - 1), *GetCommandPtr(index));
}

const Command* Program::Rewind() {
    current_ = commands_.empty() ? -1 : 0;
    started_ = false;
    return GetCommandPtr(0);
}

bool Program::IsConditionTrue(const Command& command, PlayState& play) const {
    bool holds = true;
    if (command.conditionMode != ConditionMode::None) {
        holds = command.conditionKind == ConditionKind::Expression
                    ? command.expression.IsExpressionTrue(play)
                    : play.runner.IsActorInState(command.conditionKind, command.targetName);
    }
    return command.conditionMode == ConditionMode::Until ? !holds : holds;
}

bool Program::ExecuteCurrentProgram(PlayState& play) {
    const ScopedValue running(play.program, this);
    const bool holds = RunCommands(play);
    play.variableFiles.WriteVariablesAndUnlock();
    return holds;
}

bool Program::RunCommands(PlayState& play) {
    if (current_ < 0) return false;
    if (current_ == 0 && !started_) play.variableFiles.OnProgramStart(*this);
    for (; const Command* command = GetCommandPtr(current_); current_++, started_ = false) {
        // A condition is checked when its command begins. Conditions with "until" or "while" are checked
        // again in each pass of the scene loop.
        if (!started_ || command->IsRepeating()) {
            const bool isRepeated = started_;
            started_ = IsConditionTrue(*command, play);
            if (started_ && isRepeated && !play.repeats) return true;
            if (started_ && !command->Is(command::Save))
                play.variableFiles.WriteVariablesBeforeCommand(*command);
            if (started_) play.runner.Start(*command);
        }
        if (started_ && (play.runner.Execute(*command) || command->IsRepeating())) return true;
    }
    current_ = -1;
    started_ = false;
    return false;
}

void Program::VisitReferencedNames(const NameVisitor& visit) {
    for (Command& command : commands_) command.VisitReferencedNames(visit);
}

void Program::CollectVariableNames(std::set<WString>& names) const {
    for (const Command& command : commands_) {
        names.insert(command.expression.left);
        names.insert(command.expression.right);
        for (const CommandFieldInfo& info : command.Kind().fields)
            if (info.names == Names::Variable) names.insert(command.Text(info.field));
    }
}

void Program::AppendReportText(WString& text, int indent, const CommandText& describe) const {
    const std::u16string tabs(static_cast<size_t>(std::clamp(indent, 0, 43)), u'\t');
    for (const Command& command : commands_) text << tabs << describe(command) << u"\n|Cffffff";
}

size_t Program::MemoryUse() const {
    size_t size = sizeof(Program);
    for (const Command& command : commands_) size += command.MemoryUse();
    return size;
}

} // namespace ambrel
