#include "engine/commands/data/Expression.h"

#include "engine/commands/data/PlayState.h"
#include "engine/host/files/VeltroFile.h"

namespace ambrel {

namespace {

constexpr const char* OperatorNames[] = {"=", "!=", ">", "<", ">=", "<="};
constexpr float VariableOnTheRight = 1.98f;

Variable* FindOrReport(const WString& name, PlayState& play) {
    Variable* variable = play.variables.FindVariableByName(name);
    if (!variable) play.ReportError(u"Invalid variable or value '" + name + u"' found");
    return variable;
}

} // namespace

const char* Expression::OperatorName(uint32_t op) {
    return op < std::size(OperatorNames) ? OperatorNames[op] : "";
}

bool Expression::IsExpressionTrue(PlayState& play) const {
    const Variable* leftVariable = FindOrReport(left, play);
    if (!leftVariable) return false;
    const Variable* rightVariable = rightIsVariable ? FindOrReport(right, play) : nullptr;
    if (rightIsVariable && !rightVariable) return false;

    const WString a = leftVariable->GetValue(), b = rightVariable ? rightVariable->GetValue() : right;
    if (op == Equal || op == NotEqual) return variables::AreValuesEqual(a, b) == (op == Equal);
    const int order = variables::CompareValues(a, b);
    switch (op) {
    case Greater: return order > 0;
    case Less: return order < 0;
    case GreaterOrEqual: return order >= 0;
    case LessOrEqual: return order <= 0;
    default: return false;
    }
}

void Expression::WriteToFile(VeltroFile& file) const {
    file.WriteString(left);
    file.WriteString(right);
    file.Write(op);
    file.Write(rightIsVariable);
}

void Expression::ReadFromFile(VeltroFile& file) {
    left = file.ReadString();
    right = file.ReadString();
    file.Read(op);
    if (file.context.IsVersionAtLeast(VariableOnTheRight)) file.Read(rightIsVariable);
}

} // namespace ambrel
