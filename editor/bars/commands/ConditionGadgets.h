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
    /// `controls` must be the collection in which the bar keeps its controls.
    ConditionGadgets(CommandsBar& bar, Controls& controls) : bar_(bar), controls_(controls) {}
    void SetGadgetPosition(double x, double y) {
        x_ = x;
        y_ = y;
    }

    /// Shows the condition of a command. `expression` is null if the command has none of this kind.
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
    /// Selects the second variable if the condition compares two variables. Otherwise, `value_` is shown
    /// instead.
    GuiPtr<ButtonObject> otherVariable_;
    GuiPtr<TextObject> value_;
    GuiPtr<CheckBoxObject> toVariable_;
    /// The second variable before the author switched to a value. It is selected again if the author switches
    /// back.
    WString lastVariable_;
};

} // namespace ambrel
