#pragma once

#include "editor/bars/commands/GadgetRow.h"
#include "engine/commands/data/Command.h"
#include "engine/gui/controls/ComboObject.h"
#include "engine/gui/controls/Controls.h"

namespace ambrel {

class CommandsBar;
class Variables;

/// The controls that show and change the values of the selected command.
class CommandGadgets {
public:
    /// `controls` must be the object that contains the other controls of the bar.
    CommandGadgets(Editor& editor, CommandsBar& bar, Controls& controls)
        : editor_(editor), bar_(bar), controls_(controls) {}
    void SetLeftEdge(double x) { left_ = x; }

    /// Shows the values of a command. Creates new controls if the previous command was of another kind.
    void Show(const Command* command);
    /// Sets the direction of the arrow next to an effect. It shows whether the window with the effect's
    /// settings is open.
    void UpdateEffectWindowArrow(bool open);

private:
    struct Gadget {
        const GadgetRow* row;
        GuiPtr<> object;
        GuiPtr<TextObject> caption;
    };

    void Make(const std::vector<const GadgetRow*>& rows);
    GuiPtr<> MakeCommandGadget(const GadgetRow& row, double x, double y);
    GuiPtr<> MakeList(const GadgetRow& row, const TagList& place);
    ControlActions ActionsOf(const GadgetRow& row);
    /// Returns the selected command, or null if the controls were created for another kind of command.
    Command* ShownCommand() const;
    void ShowCommandInGadget(const Gadget& gadget, const Command& command);
    void UpdateGadget(const GadgetRow& row);
    void FillList(const GadgetRow& row, ComboObject& list);
    void SelectInList(const GadgetRow& row, ComboObject& list, const Command& command);
    /// Changes the command after the user has changed a control.
    void Take(const GadgetRow& row, bool picked);
    /// Copies the value from the control to the command. Returns true if it has changed.
    bool Read(const Gadget& gadget, Command& command) const;
    bool ClearScriptIfReselected(const Gadget& gadget, Command& command) const;
    bool StoreTextInCommand(const GadgetRow& row, WString text, Command& command) const;
    bool StoreChoiceInCommand(const GadgetRow& row, const ComboObject& list, Command& command) const;
    WString FindOrAddVariable(const WString& typed, const GadgetRow& row, const Command& usedBy) const;
    void Press(const GadgetRow& row);
    void AskForFile(const GadgetRow& row);

    Editor& editor_;
    CommandsBar& bar_;
    Controls& controls_;
    double left_ = 0;
    std::optional<CommandCode> shown_;
    std::vector<Gadget> gadgets_;
};

/// Fills a list with all variables. Variables of the author come first, the newest at the top. Built-in
/// variables have a different colour. If `firstEntry` is given, it becomes the first row, e.g. "(No
/// Variable)".
void FillVariableList(ComboObject& list, const Variables& variables, const WString& firstEntry,
                      bool withBuiltIns);

/// Returns the initial value of a variable that the author creates for a command: 0 if the command adds or
/// subtracts, otherwise an empty text.
WString InitialVariableValue(const Command* command);

/// Splits a command line at the first space outside quotes, into a file name and parameters. Removes the
/// quotes around the file name.
void SplitCommandLine(const WString& line, WString& file, WString& parameters);

} // namespace ambrel
