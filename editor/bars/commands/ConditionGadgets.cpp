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
constexpr char16_t ColourOfVariables[] = u"|Cffff00";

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
    variable_ = NewObject<ButtonObject>(&bar_, place(x_, NameWidth, "Choose the variable that is checked"));
    controls_.On(variable_, {.released = [this] { ChooseVariable(&Expression::left); }});
    operator_ = NewObject<ChoiceButtonObject>(
        &bar_, place(operatorX, OperatorWidth, "Choose how the two values are compared"));
    for (uint32_t op = 0; op < OperatorCount; ++op)
        operator_->AddChoice({.id = static_cast<int>(op) + 1, .text = Expression::OperatorName(op)});
    controls_.On(operator_, {.menuUsed = [this](int entry) {
                     if (entry < 1) return;
                     Change(
                         [=](Expression& expression) { expression.op = static_cast<uint32_t>(entry - 1); });
                 }});
    otherVariable_ =
        NewObject<ButtonObject>(&bar_, place(valueX, NameWidth, "Choose the variable to compare with"));
    controls_.On(otherVariable_, {.released = [this] { ChooseVariable(&Expression::right); }});
    value_ = MakeTextField(&bar_, 0, valueX, y_, NameWidth);
    controls_.On(value_, {.changed = [this] {
                     Change([this](Expression& expression) { expression.right = value_->GetText(); });
                 }});

    constexpr double boxHeight = 12;
    namespace controls = picture::ControlBank;
    toVariable_ = NewObject<CheckBoxObject>(
        &bar_,
        TagList{tag::X(x_), tag::Y(y_ - boxHeight - 2), tag::Width(11), tag::Height(boxHeight),
                tag::Boxed(true), tag::SourceKey(TransparentControlColour), tag::UseSourceKey(true),
                tag::Font(guiSettings.fontName, guiSettings.smallFontSize), tag::Text("Compare to Variable"),
                CheckBoxObject::TickImages(guiSettings.controlBank, controls::SmallChecked)}
            .Add(tag::PictureOptionsForStates(guiSettings.controlBank, controls::SmallUnchecked)));
    controls_.On(toVariable_, {.released = [this] {
                     Change([this](Expression& expression) {
                         SetRightOperandKind(expression, toVariable_->GetCheckState() != 0);
                     });
                 }});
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
    SetButtonName(*variable_, left.IsEmpty() ? Expression().left : left, ColourOfVariables);
    operator_->SelectChoice(static_cast<int>(expression->op) + 1);
    toVariable_->SetCheckState(expression->rightIsVariable);
    if (expression->rightIsVariable) {
        lastVariable_ = expression->right;
        SetButtonName(*otherVariable_, expression->right, ColourOfVariables);
        otherVariable_->Show();
        value_->Hide();
    } else {
        value_->SetText(PlainTextToMarkup(expression->right));
        value_->Show();
        otherVariable_->Hide();
    }
}

void ConditionGadgets::SetRightOperandKind(Expression& expression, bool toVariable) const {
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

void ConditionGadgets::Change(const std::function<void(Expression&)>& change) {
    Command* command = bar_.SelectedCommand();
    if (!command) return;
    change(command->expression);
    bar_.RecordCommandChange();
}

void ConditionGadgets::ChooseVariable(WString Expression::*side) {
    if (!bar_.SelectedCommand()) return;
    bar_.ChooseVariable([this, side](const WString& name) {
        Change([&](Expression& expression) { expression.*side = name; });
    });
}

} // namespace ambrel
