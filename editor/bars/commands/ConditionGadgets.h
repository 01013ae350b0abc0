#pragma once

#include "engine/commands/data/Expression.h"
#include "engine/gui/controls/CheckBoxObject.h"
#include "engine/gui/controls/ChoiceButtonObject.h"
#include "engine/gui/controls/Controls.h"

namespace ambrel {

class CommandsBar;

/// The expression of a command that runs only under a condition: a variable, how it compares, and a value or
/// another variable.
class ConditionGadgets {
public:
    /// The controls are the bar's.
    ConditionGadgets(CommandsBar& bar, Controls& controls) : bar_(bar), controls_(controls) {}
    void SetPlace(double x, double y) {
        x_ = x;
        y_ = y;
    }

    /// Null for a command without such a condition.
    void Show(const Expression* expression);

private:
    void Make();
    void Change(const std::function<void(Expression&)>& change);
    void PickVariable(WString Expression::*side);
    void CompareToVariable(Expression& expression, bool toVariable) const;

    CommandsBar& bar_;
    Controls& controls_;
    double x_ = 0;
    double y_ = 0;
    GuiPtr<ButtonObject> variable_;
    GuiPtr<ChoiceButtonObject> operator_;
    GuiPtr<ButtonObject> otherVariable_; ///< in the place of the value
    GuiPtr<TextObject> value_;
    GuiPtr<CheckBoxObject> toVariable_;
    WString lastVariable_; ///< that was compared with, while a value is
};

} // namespace ambrel
