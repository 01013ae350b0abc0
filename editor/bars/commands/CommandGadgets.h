#pragma once

#include "editor/bars/commands/GadgetRow.h"
#include "engine/commands/data/Command.h"
#include "engine/gui/controls/ComboObject.h"
#include "engine/gui/controls/Controls.h"

namespace ambrel {

class CommandsBar;
class Variables;

/// The gadgets that show and change the values of the edited command.
class CommandGadgets {
public:
    /// The controls are the bar's.
    CommandGadgets(Editor& editor, CommandsBar& bar, Controls& controls)
        : editor_(editor), bar_(bar), controls_(controls) {}
    void SetLeft(double x) { left_ = x; }

    /// Makes the gadgets that the command needs, where they are others than now, and shows its values.
    void Show(const Command* command);
    /// The arrow beside an effect says whether its settings are open.
    void ShowFadeArrow(bool open);

private:
    struct Gadget {
        const GadgetRow* row;
        GuiPtr<> object;
        GuiPtr<TextObject> caption;
    };

    void Make(const std::vector<const GadgetRow*>& rows);
    GuiPtr<> MakeObject(const GadgetRow& row, double x, double y);
    GuiPtr<> MakeList(const GadgetRow& row, const TagList& place);
    ControlActions ActionsOf(const GadgetRow& row);
    /// That the gadgets are for.
    Command* ShownCommand() const;
    void Fill(const Gadget& gadget, const Command& command);
    void FillAnew(const GadgetRow& row);
    void FillList(const GadgetRow& row, ComboObject& list);
    void SelectInList(const GadgetRow& row, ComboObject& list, const Command& command);
    /// Changes the edited command as the user wants.
    void Take(const GadgetRow& row, bool picked);
    /// True when the value is another one now.
    bool Read(const Gadget& gadget, Command& command) const;
    bool IsPickedAgain(const Gadget& gadget, Command& command) const;
    bool ReadText(const GadgetRow& row, WString text, Command& command) const;
    bool ReadList(const GadgetRow& row, const ComboObject& list, Command& command) const;
    WString VariableNamed(const WString& typed, const GadgetRow& row, const Command& usedBy) const;
    void Press(const GadgetRow& row);
    void AskForFile(const GadgetRow& row);

    Editor& editor_;
    CommandsBar& bar_;
    Controls& controls_;
    double left_ = 0;
    std::optional<CommandCode> shown_;
    std::vector<Gadget> gadgets_;
};

/// All variables: the author's own, the newest first, then the built-in ones in their own colour. A first
/// entry stands for none.
void FillVariableList(ComboObject& list, const Variables& variables, const WString& firstEntry,
                      bool withBuiltIns);

/// Of a variable that is made for the command: what counts is seen before it has counted for the first time.
WString FirstValueFor(const Command* command);

/// Splits at the first blank outside quotes. The file loses its quotes.
void SplitCommandLine(const WString& line, WString& file, WString& parameters);

} // namespace ambrel
