#include "editor/bars/commands/ConditionGadgets.h"

#include "assets/Pictures.h"
#include "editor/Editor.h"
#include "editor/bars/BarGadgets.h"
#include "editor/bars/CommandsBar.h"
#include "engine/display/text/TextMarkup.h"
#include "engine/gui/base/MessageQueue.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/presentation/Vision.h"

namespace ambrel {

namespace {

constexpr uint32_t OperatorCount = 6;
constexpr double NameWidth = 94;
constexpr double OperatorWidth = 34;
constexpr double Gap = 3;

} // namespace

void ConditionGadgets::Make() {
    if (variable_) return;
    const auto place = [this](double x, double width, const char* toolTip) {
        return TagList{tag::X(x),
                       tag::Y(y_),
                       tag::Width(width),
                       tag::Height(GadgetHeight),
                       tag::ToolTip(toolTip),
                       tag::Font(guiSettings.fontName, guiSettings.smallFontSize)};
    };
    const double operatorX = x_ + NameWidth + Gap;
    const double valueX = operatorX + OperatorWidth + Gap;
    variable_ = NewObject<ButtonObject>(&bar_, place(x_, NameWidth, "Choose the variable that decides"));
    operator_ = NewObject<ChoiceButtonObject>(&bar_, place(operatorX, OperatorWidth, "How the two compare"));
    for (uint32_t op = 0; op < OperatorCount; ++op)
        operator_->AddChoice({.id = static_cast<int>(op) + 1, .text = Expression::OperatorName(op)});
    otherVariable_ =
        NewObject<ButtonObject>(&bar_, place(valueX, NameWidth, "Choose the variable to compare with"));
    value_ = MakeTextField(&bar_, 0, valueX, y_, NameWidth);

    constexpr double boxHeight = 12;
    namespace controls = picture::ControlBank;
    toVariable_ = NewObject<CheckBoxObject>(
        &bar_,
        TagList{tag::X(x_), tag::Y(y_ - boxHeight - 2), tag::Width(11), tag::Height(boxHeight),
                tag::Boxed(true), tag::SourceKey(GadgetKey), tag::UseSourceKey(true),
                tag::Font(guiSettings.fontName, guiSettings.smallFontSize), tag::Text("Compare to Variable"),
                CheckBoxObject::TickImages(guiSettings.controlBank, controls::SmallChecked)}
            .Add(tag::Faces(guiSettings.controlBank, controls::SmallUnchecked)));
}

void ConditionGadgets::Show(const Expression* expression) {
    const MessageBlock block;
    if (!expression) {
        variable_ = nullptr;
        operator_ = nullptr;
        otherVariable_ = nullptr;
        value_ = nullptr;
        toVariable_ = nullptr;
        return;
    }
    Make();
    const WString& left = expression->left;
    variable_->SetButtonText(u"|Cffff00" + MarkupOfPlainText(left.IsEmpty() ? Expression().left : left));
    operator_->SelectChoice(static_cast<int>(expression->op) + 1);
    toVariable_->SetCheckState(expression->rightIsVariable);
    const WString right = MarkupOfPlainText(expression->right);
    if (expression->rightIsVariable) {
        lastVariable_ = expression->right;
        otherVariable_->SetButtonText(u"|Cffff00" + right);
        otherVariable_->Show();
        value_->Hide();
    } else {
        value_->SetText(right);
        value_->Show();
        otherVariable_->Hide();
    }
}

void ConditionGadgets::CompareToVariable(Expression& expression, bool toVariable) const {
    expression.rightIsVariable = toVariable;
    if (!toVariable) {
        expression.right = value_->GetText().IsEmpty() ? WString("1") : value_->GetText();
        return;
    }
    const Variables& variables = bar_.TheEditor().presentation->variables;
    expression.right = variables.FindVariableByName(lastVariable_) ? lastVariable_ : WString("???");
    for (int i = variables.Count() - 1; i >= BuiltInVariableCount() && expression.right == u"???"; --i)
        if (!variables[i].IsNumber() && variables[i].Name() != expression.left)
            expression.right = variables[i].Name();
}

bool ConditionGadgets::Heard(const GObject* sender, int message, MessParam p2) {
    const auto isFrom = [sender](const auto& gadget) { return gadget && gadget.get() == sender; };
    Command* command = bar_.GetEditCommand();
    if (!sender || !command) return false;
    Expression& expression = command->expression;

    if (isFrom(variable_) || isFrom(otherVariable_)) {
        if (message != MSG_RELEASED) return true;
        WString Expression::*side = isFrom(variable_) ? &Expression::left : &Expression::right;
        bar_.PickVariable([this, side](const WString& name) {
            Command* edited = bar_.GetEditCommand();
            if (!edited) return;
            edited->expression.*side = name;
            bar_.CommandChanged();
        });
        return true;
    }
    if (isFrom(operator_)) {
        if (message != MSG_SELECTED || p2 < 1) return true;
        expression.op = static_cast<uint32_t>(p2 - 1);
    } else if (isFrom(toVariable_)) {
        if (message != MSG_RELEASED) return true;
        CompareToVariable(expression, toVariable_->GetCheckState() != 0);
    } else if (isFrom(value_)) {
        if (message != MSG_TEXTCHANGED || p2) return true;
        expression.right = value_->GetText();
    } else {
        return false;
    }
    bar_.CommandChanged();
    return true;
}

} // namespace ambrel
