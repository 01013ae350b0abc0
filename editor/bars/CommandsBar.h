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

/// Edits lists of commands, called programs. The current actor, the scene and the presentation have a program
/// for each event, e.g. for a mouse click. The author selects an event. Its commands are listed below the
/// bar, and the bar shows the values of the selected command.
///
/// This class stores no pointers to programs, because they may become invalid. It finds a program by its
/// event, and a command by its row in the list.
class CommandsBar : public PropertyBar {
public:
    explicit CommandsBar(Editor& editor);
    ~CommandsBar() override;
    bool Init() override;
    void ShowValues() override;
    void Show() override;
    void Hide() override;
    void Disable() override;
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;

    using enum EditedEvent;
    /// Selects the first event of this kind that has commands.
    void SetEvent(EditedEvent event);
    /// If the current actor is a button and an event of the scene or the presentation is displayed, displays
    /// the mouse click of the button instead. Must be called when the author has clicked the button again.
    void ShowClickOfButton();
    void FillCommandList();
    /// Displays the changed list of commands after an undo.
    void ShowChangedCommands(const ProgramPlace& place, int row);
    void SetEditCommand(int row);
    /// Makes the bar choose an event for the next actor that it shows, even if the displayed event has
    /// commands. Must be called after the presentation was closed, and before a new actor is selected.
    void ForgetEvent();
    /// Deletes the selected command if the author's last click was on this page. Returns false if it was in
    /// the scene. The Delete key then deletes the selected actors.
    bool HandleDeleteKey();

    // --- Functions for controls and windows that belong to this bar ---

    Editor& TheEditor() { return editor_; }
    /// Returns the selected command, or null if no command is selected.
    Command* SelectedCommand();
    /// Must be called after changing a value of the selected command. Creates an undo step.
    void RecordCommandChange();
    /// Opens the variable window. `use` is called with the variable that the author chooses.
    void ChooseVariable(std::function<void(const WString&)> use, bool withBuiltIns = true);
    void ToggleFadeWindow();

private:
    bool CanEditValues() const override { return ready_ && HasActor(); }
    bool MakeButtons();
    bool MakeCommandMenus();
    Program* CommandsOfSelectedEvent() { return events_.FindProgram(false); }
    void ShowCommandsOfEvent();
    bool HasActor() const;
    /// Hides all controls except the choice of the event, because no actor is selected.
    void HideCommandControls();
    /// Creates an undo step. Must be called before changing the list of commands.
    void StoreCommandsForUndo(const char* description);
    void EnableTextMouseEvents();

    void AddCommand(int row, const char* undo);
    void DeleteCommand();
    void MoveCommand(int step, const char* undo);
    void ChangeCommandKind(CommandCode code);
    void ChangeConditionKind(CommandCode code);
    void SetDefaultActor(Command& command);
    /// Sets default values, such as the actor that the command affects. Must only be called for new commands,
    /// or after the kind of a command was changed. In other commands, it would replace the names of actors
    /// and scenes that do not exist.
    void SetCommandDefaults(Command& command);
    void ChooseEvent(const EventChooser::Choice& choice);
    void HandleCommandListKey(int message, int key, bool isRepeat);
    /// True if this bar, its list of commands or its window for cross-fade settings is the active panel.
    bool IsActive() const;
    /// Updates `wasClickedLast_` after a click anywhere in the editor.
    void NoteClick();
    struct CommandSelection {
        std::optional<ProgramPlace> place;
        int row = -1;
        std::optional<CommandCode> code;
        bool operator==(const CommandSelection&) const = default;
    };
    CommandSelection CurrentCommandSelection();

    void ShowFirstEvent();
    void ShowCommandIfChanged();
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
    /// Captions, lines and other controls that are only visible if a command is selected.
    std::vector<GuiPtr<>> commandParts_;
    GuiPtr<VariableWindow> variableWindow_;
    /// The command for which the variable window was opened.
    CommandSelection pickedFor_;
    GuiPtr<CrossFadeWindow> fadeWindow_;

    std::optional<ProgramPlace> shownPlace_;
    /// Copy of the selected command with the values that the bar displays.
    std::optional<Command> shownCommand_;
    /// Serial number of the actor that was selected when the controls were last updated.
    uint64_t filledFor_ = 0;
    /// Row of the selected command in the list.
    int row_ = -1;
    /// Value of FrameStartTime when the author last changed a value of the command.
    std::optional<int64_t> lastChange_;
    bool ready_ = false;
    /// True if the author has clicked on this page since the last click in the scene. Clicks on other bars do
    /// not count. Becomes false when another actor is selected.
    bool wasClickedLast_ = false;
    /// True if the author has closed the window for cross-fade settings.
    bool fadeFolded_ = false;
    /// Serial number of the last sound for which the author was told that effects do not apply to sounds. He
    /// is told again only for another sound.
    uint64_t unseenActor_ = 0;
};

} // namespace ambrel
