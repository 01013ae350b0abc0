#pragma once

#include "engine/commands/data/Expression.h"
#include "engine/gui/controls/CheckBoxObject.h"
#include "engine/gui/controls/ChoiceButtonObject.h"
#include "engine/gui/controls/Controls.h"

namespace ambrel {

class CommandsBar;

/// The controls for the condition of a command: a variable, an operator, and a value or second variable to
/// compare with.
class ConditionGadgets {
public:
    /// `controls` must be the object that contains the other controls of the bar.
    ConditionGadgets(CommandsBar& bar, Controls& controls) : bar_(bar), controls_(controls) {}
    void SetGadgetPosition(double x, double y) {
        x_ = x;
        y_ = y;
    }

    /// Shows the condition of a command. If the condition compares no variable, `expression` must be null.
    /// The controls are then removed.
    void Show(const Expression* expression);

private:
    void Make();
    void Change(const std::function<void(Expression&)>& change);
    void ChooseVariable(WString Expression::*side);
    void SetRightOperandKind(Expression& expression, bool toVariable) const;

    CommandsBar& bar_;
    Controls& controls_;
    double x_ = 0;
    double y_ = 0;
    GuiPtr<ButtonObject> variable_;
    GuiPtr<ChoiceButtonObject> operator_;
    /// Button for selecting the second variable. Only visible if the condition compares two variables. If it
    /// compares a variable with a fixed value, the field `value_` is visible instead.
    GuiPtr<ButtonObject> otherVariable_;
    GuiPtr<TextObject> value_;
    GuiPtr<CheckBoxObject> toVariable_;
    /// The last selected second variable. If the author compares with a fixed value and then with a variable
    /// again, this variable is selected.
    WString lastVariable_;
};

} // namespace ambrel
