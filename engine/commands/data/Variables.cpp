#include "engine/commands/data/Variables.h"

#include "engine/commands/data/ProgramMap.h"
#include "engine/host/UniqueName.h"
#include "engine/host/VeltroFile.h"

#include <algorithm>

namespace ambrel {

namespace {

constexpr const char* BuiltInNames[] = {
    "3D_Active",    "CPU_Speed",       "Current_Version", "Install_Path", "Time",         "ShortTime",
    "Date",         "ShortDate",       "Scene_Time",      "MouseX",       "MouseY",       "CanvasWidth",
    "CanvasHeight", "KeyboardShowing", "Random",          "CPU_Type",     "TotalMemory",  "FreeMemory",
    "OS",           "GFXCard",         "TotalVideoMem",   "TotalAGPMem",  "FreeVideoMem", "FreeAGPMem",
    "CurrentRes",   "SysToSysTime",    "SysToVidTime",    "SysToAGPTime", "AGPToSysTime", "AGPToVidTime",
    "AGPToAGPTime", "VidToSysTime",    "VidToVidTime",    "VidToAGPTime"};

BuiltInVariableReader readBuiltIn = nullptr;

// Before this version values were numbers.
constexpr float TextValues = 1.131f;

} // namespace

int BuiltInVariableCount() {
    return static_cast<int>(std::size(BuiltInNames));
}
const char* BuiltInVariableName(int index) {
    return BuiltInNames[index];
}
void SetBuiltInVariableReader(BuiltInVariableReader reader) {
    readBuiltIn = reader;
}

bool Variable::IsNumber() const {
    return !name_.IsEmpty() && name_ == initialValue_ && variables::IsVariableNumber(name_);
}

WString Variable::GetValue() const {
    if (!IsBuiltIn()) return value_;
    return readBuiltIn ? readBuiltIn(builtIn_) : WString();
}

void Variable::SetValue(const WString& text) {
    if (!IsBuiltIn()) value_ = text;
}
void Variable::SetInitialValue(const WString& text) {
    if (!IsBuiltIn()) initialValue_ = text;
}

void Variable::WriteToFile(VeltroFile& file) const {
    file.WriteString(name_);
    file.WriteString(file.context.PublishedText(initialValue_));
}

void Variable::ReadFromFile(VeltroFile& file) {
    name_ = file.ReadString();
    initialValue_ = file.context.AtLeast(TextValues) ? file.ReadString() : WString(file.Read<float>());
}

Variables::Variables() {
    for (int i = 0; i < BuiltInVariableCount(); i++)
        list_.push_back(std::unique_ptr<Variable>(new Variable(BuiltInNames[i], i)));
}

Variable* Variables::FindVariableByName(const WString& name, const Variable* skip) const {
    for (const auto& variable : list_)
        if (variable->name_ == name && variable.get() != skip) return variable.get();
    return nullptr;
}

int Variables::IndexOf(const WString& name) const {
    const auto found = std::ranges::find(
        list_, name, [](const auto& variable) -> const WString& { return variable->name_; });
    return found == list_.end() ? -1 : static_cast<int>(found - list_.begin());
}

int Variables::AddVariable(const WString& name, bool makeNew) {
    return AddVariable(Variable(name), makeNew);
}

int Variables::AddVariable(Variable variable, bool makeNew) {
    for (int taken; (taken = IndexOf(variable.name_)) >= 0;) {
        if (!makeNew) return taken;
        MakeUniqueName(variable.name_);
    }
    list_.push_back(std::make_unique<Variable>(std::move(variable)));
    return Count() - 1;
}

bool Variables::RenameVariable(int index, const WString& name) {
    Variable& variable = (*this)[index];
    if (variable.IsBuiltIn() || FindVariableByName(name, &variable)) return false;
    variable.name_ = name;
    return true;
}

void Variables::DeleteVariable(int index) {
    if (index >= BuiltInVariableCount() && index < Count()) list_.erase(list_.begin() + index);
}

void Variables::DestroyList() {
    list_.resize(static_cast<size_t>(BuiltInVariableCount()));
}

void Variables::ResetVariables() {
    for (const auto& variable : list_) variable->Reset();
}

void Variables::AddMissing(const Program& program) {
    for (const Command& command : program) {
        const WString& target = command.Text(CommandField::VariableName);
        const bool chosen = !target.IsEmpty() && target != u"???";
        if (command.IsOfClass(command::VariableClass) && chosen) AddVariable(target, false);
        if (command.conditionMode != ConditionMode::If || command.conditionKind != ConditionKind::Expression)
            continue;
        const Expression& expression = command.expression;
        if (IsValidVariableName(expression.left)) AddVariable(expression.left, false);
        // A value that is compared, such as Paris, is no variable.
        if (expression.rightIsVariable && IsValidVariableName(expression.right))
            AddVariable(expression.right, false);
    }
}

namespace variables {

namespace {

// Both as numbers, when both are.
template <typename Compute>
bool WithNumbers(const WString& a, const WString& b, Compute compute) {
    double left = 0, right = 0;
    if (!EvalNumberFromText(a, left) || !EvalNumberFromText(b, right)) return false;
    compute(left, right);
    return true;
}

} // namespace

bool IsVariableNumber(const WString& text) {
    return text.View().find_first_not_of(u"0123456789.-") == std::u16string_view::npos;
}

bool EvalNumberFromText(const WString& text, double& out) {
    if (!IsVariableNumber(text)) return false;
    out = text.ToDouble();
    return true;
}

void AddValues(WString& a, const WString& b) {
    if (!WithNumbers(a, b, [&](double left, double right) { a = WString(left + right); }))
        a = ShownValue(a) + ShownValue(b);
}

void SubtractValues(WString& a, const WString& b) {
    WithNumbers(a, b, [&](double left, double right) { a = WString(left - right); });
}

void MultiplyValues(WString& a, const WString& b) {
    WithNumbers(a, b, [&](double left, double right) { a = WString(left * right); });
}

void DivideValues(WString& a, const WString& b) {
    WithNumbers(a, b, [&](double left, double right) {
        a = WString(NearlyEqual(left, 0) ? 0.0 : NearlyEqual(right, 0) ? right : left / right);
    });
}

WString ShownValue(const WString& value) {
    const size_t point = value.Find(u'.');
    // Others were written by somebody, who wants them so.
    if (point == WString::npos || point == 0 || value.Length() != point + 4 || !IsVariableNumber(value))
        return value;
    const size_t last = value.View().find_last_not_of(u'0');
    const WString shown = value.Substring(0, last == point ? point : last + 1);
    return shown == u"-0" ? WString(u"0") : shown;
}

int CompareValues(const WString& a, const WString& b) {
    int order = 0;
    const bool numbers = WithNumbers(a, b, [&](double left, double right) {
        order = NearlyEqual(left, right) ? 0 : left > right ? 1 : -1;
    });
    if (numbers) return order;
    return a == b ? 0 : a > b ? 1 : -1;
}

} // namespace variables

} // namespace ambrel
