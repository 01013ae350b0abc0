#pragma once

#include "editor/bars/PropertyBar.h"
#include "editor/bars/commands/CommandGadgets.h"
#include "editor/bars/commands/CommandList.h"
#include "editor/bars/commands/ConditionGadgets.h"
#include "editor/bars/commands/EventChooser.h"

#include <functional>

namespace ambrel {

class CrossFadeWindow;
class VariableWindow;

/// The programs of the current actor, of the scene and of the presentation: an event is chosen, its commands
/// stand in a list below the bar, and the bar shows the values of the selected one.
///
/// Nothing here points into a program: the edited one is looked up by its event, the command by its row.
class CommandsBar : public PropertyBar {
public:
    explicit CommandsBar(Editor& editor);
    ~CommandsBar() override;
    bool Init() override;
    void Fill() override;
    void Show() override;
    void Hide() override;
    void Disable() override;
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;

    using enum EditedEvent;
    /// Shows its first program that has commands.
    void SetEvent(EditedEvent event);
    void FillCommandList();
    /// An undo has changed the program there.
    void ShowChange(const ProgramPlace& place, int row);
    void SetEditCommand(int row);
    /// Another presentation is open: its events are listed when the bar is next shown.
    void ForgetEvents() { forgotten_ = true; }

    // For the gadgets and windows that belong to the bar

    Editor& TheEditor() { return editor_; }
    /// Null when none is selected.
    Command* GetEditCommand();
    /// A value of it is another one now; the author can take that back.
    void CommandChanged();
    /// Opens the variable window; `use` gets the author's choice.
    void PickVariable(std::function<void(const WString&)> use, bool withBuiltIns = true);
    void ToggleFadeWindow();

private:
    bool CanChange() const override { return ready_ && HasActor(); }
    bool MakeButtons();
    bool MakeChoosers();
    Program* EditedProgram() { return events_.FindProgram(false); }
    void ShowProgram();
    bool HasActor() const;
    /// Only the choice of the event remains.
    void ShowNoActor();
    /// Before the program changes.
    void StoreUndo(const char* description);
    void HearMouse();

    void AddCommand(int row, const char* undo);
    void DeleteCommand();
    void MoveCommand(int step, const char* undo);
    void ChangeKind(CommandCode code);
    void ChangeCondition(CommandCode code);
    void ChooseActor(Command& command);
    /// A new command, or one of a new kind, gets an actor or a scene that is at hand, and an effect the usual
    /// settings. What is stored stays as it is, also while names in it are missing.
    void CompleteCommand(Command& command);
    void ChooseEvent(const EventChooser::Choice& choice);
    void HearKey(int message, int key);
    struct Picked {
        std::optional<ProgramPlace> place;
        int row = -1;
        std::optional<CommandCode> code;
        bool operator==(const Picked&) const = default;
    };
    Picked PickedCommand();

    void ShowFirstEvent();
    void RefreshCommand();
    void ShowCommand();
    void ShowFadeWindow(const Command* command);
    bool MakeFadeWindow();

    EventChooser events_;
    GuiPtr<CommandList> list_;
    CommandGadgets gadgets_;
    ConditionGadgets conditionGadgets_;
    std::vector<GuiPtr<ButtonObject>> buttons_;
    GuiPtr<ChoiceButtonObject> condition_;
    GuiPtr<ChoiceButtonObject> command_;
    GuiPtr<FrameObject> dividers_[2];
    std::vector<GuiPtr<>> commandParts_; ///< what else is seen only with a command
    GuiPtr<VariableWindow> variableWindow_;
    Picked pickedFor_; ///< the command that it was opened for
    GuiPtr<CrossFadeWindow> fadeWindow_;

    std::optional<ProgramPlace> shownPlace_;
    std::optional<Command> shownCommand_; ///< as the gadgets show it
    uint64_t filledFor_ = 0;              ///< the actor
    int row_ = -1;                        ///< of the edited command
    std::optional<int64_t> lastChange_;   ///< of its values, in the time of the main loop
    bool ready_ = false;
    bool forgotten_ = false;
    bool isChosen_ = false;    ///< the event, by the author
    bool fadeFolded_ = false;  ///< the author does not want the window now
    uint64_t unseenActor_ = 0; ///< whom no effect can change, and the author knows it
};

} // namespace ambrel
