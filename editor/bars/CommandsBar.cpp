#include "editor/bars/CommandsBar.h"

#include "assets/Pictures.h"
#include "editor/Editor.h"
#include "editor/bars/commands/ActionQuestions.h"
#include "editor/bars/commands/CommandMenus.h"
#include "editor/scene/Selection.h"
#include "editor/shell/Desk.h"
#include "editor/windows/CrossFadeWindow.h"
#include "editor/windows/VariableWindow.h"
#include "engine/display/text/TextMarkup.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/gui/base/MessageQueue.h"
#include "engine/gui/base/input/KeyFocus.h"
#include "engine/gui/base/input/LastInput.h"
#include "engine/gui/base/input/MouseTracking.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/gui/controls/requesters/Notifications.h"
#include "engine/gui/controls/view/ViewObject.h"
#include "engine/presentation/Vision.h"
#include "platform/desktop/Events.h"

#include <string_view>
#include <utility>

namespace ambrel {

namespace key = platform::key;

namespace {

// Vertical positions of the two rows of controls in the bar.
constexpr double UpperLine = 20;
constexpr double LowerLine = 56;
constexpr double BetweenGroups = 14;
constexpr double EventX = 78;
constexpr double ConditionX = EventX + EventChooser::Width + BetweenGroups;
constexpr double ConditionWidth = 92;
constexpr double CommandX = ConditionX + ConditionWidth + BetweenGroups;
constexpr double CommandWidth = 120;
constexpr double ValuesX = CommandX + CommandWidth + BetweenGroups;

} // namespace

CommandsBar::CommandsBar(Editor& editor)
    : PropertyBar(editor), events_(editor, controls_, [this](const auto& choice) { ChooseEvent(choice); }),
      gadgets_(editor, *this, controls_), conditionGadgets_(*this, controls_) {}

CommandsBar::~CommandsBar() {
    Uninitialise();
}

// --- Creating the controls ---

bool CommandsBar::Init() {
    const MessageBlock block;
    list_.reset(new CommandList);
    const auto describe = [this](const Command& command) {
        const std::optional<ProgramPlace> place = events_.SelectedProgramPlace();
        const bool isOfAll = !place || place->owner == ProgramPlace::Owner::Presentation;
        return editor_.presentation->Describe(command, isOfAll ? nullptr : editor_.currentChapter);
    };
    if (!MakeButtons() || !MakeCommandMenus() || !list_->Init(*this, describe)) return false;
    editor_.desk->barList.push_back(list_.get());
    gadgets_.SetLeftEdge(ValuesX);
    conditionGadgets_.SetGadgetPosition(ConditionX, LowerLine);
    AddMessageListener(this, MSG_MBUTTON1DOWN);
    events_.Choose({Point, {}});
    ShowCommand();
    ready_ = true;
    return true;
}

bool CommandsBar::MakeButtons() {
    namespace icons = picture::ToolbarIconsBank;
    AddCaption(4, UpperLine, "Action");
    struct ButtonRow {
        double x;
        PictureCell picture;
        const char* toolTip;
        std::function<void()> pressed;
    };
    const ButtonRow edits[] = {
        {4, icons::Add, "Add a new action to the current event",
         [this] { AddCommand(-1, "Undo Add Command"); }},
        {26, icons::Insert, "Insert a new action in the current event\nfrom the selected action",
         [this] { AddCommand(row_, "Undo Insert Command"); }},
        {48, icons::Remove, "Delete the currently selected action in the current event", [this] {
             if (!IsHastyPress()) DeleteCommand();
         }}};
    for (const ButtonRow& row : edits) {
        buttons_.push_back(MakePictureButton(
            this, {.x = row.x, .y = UpperLine, .picture = row.picture, .toolTip = row.toolTip}));
        controls_.On(buttons_.back(), {.pressed = row.pressed});
    }

    namespace arrows = picture::ControlBank;
    const ButtonRow moves[] = {
        {9, arrows::ArrowUp, "Move the current Action up by one in the current event list",
         [this] { MoveCommand(-1, "Undo Move Command Up"); }},
        {39, arrows::ArrowDown, "Move the current Action down by one in the current event list",
         [this] { MoveCommand(1, "Undo Move Command Down"); }}};
    for (const ButtonRow& row : moves) {
        buttons_.push_back(NewObject<ButtonObject>(
            this, TagList{tag::X(row.x), tag::Y(LowerLine + 2), tag::Width(23), tag::Height(15),
                          tag::ToolTip(row.toolTip), tag::SourceKey(TransparentControlColour),
                          tag::UseSourceKey(true)}
                      .Add(tag::PictureOptionsForStates(guiSettings.controlBank, row.picture))));
        controls_.On(buttons_.back(), {.pressed = row.pressed});
    }
    return std::ranges::all_of(buttons_, [](const auto& button) { return button != nullptr; });
}

bool CommandsBar::MakeCommandMenus() {
    const auto makeChooser = [this](double x, double width, void (CommandsBar::*choose)(CommandCode)) {
        auto made = NewObject<ChoiceButtonObject>(
            this, {tag::X(x), tag::Y(UpperLine), tag::Width(width), tag::Height(GadgetHeight),
                   tag::Font(guiSettings.fontName, guiSettings.smallFontSize)});
        controls_.On(made, {.menuUsed = [this, choose](int entry) {
                         if (entry > 0) (this->*choose)(CodeOfMenuId(entry));
                     }});
        return made;
    };
    const auto makeDivider = [this](double x, double height) {
        constexpr double toDivider = BetweenGroups / 2 + 1;
        return NewObject<FrameObject>(
            this, {tag::X(x - toDivider), tag::Y(4), tag::Width(2), tag::Height(height), tag::Dead(true)});
    };
    AddCaption(EventX, UpperLine, "Event");
    if (!events_.Init(*this, EventX, UpperLine)) return false;
    condition_ = makeChooser(ConditionX, ConditionWidth, &CommandsBar::ChangeConditionKind);
    command_ = makeChooser(CommandX, CommandWidth, &CommandsBar::ChangeCommandKind);
    if (!condition_ || !command_) return false;
    FillConditionMenu(*condition_);
    FillCommandMenu(*command_);

    const double height = GetHeight() - 8;
    // Height of the upper half in pixels. The lower half contains the controls of the condition.
    constexpr double upperHalf = 40;
    dividers_[0] = makeDivider(EventX, height);
    dividers_[1] = makeDivider(ConditionX, height);
    commandParts_.push_back(makeDivider(CommandX, upperHalf));
    commandParts_.push_back(makeDivider(ValuesX, height));
    commandParts_.push_back(MakeCaption(this, ConditionX, UpperLine, "Condition"));
    commandParts_.push_back(MakeCaption(this, CommandX, UpperLine, "Command"));
    return true;
}

// --- Showing the commands and their values ---

void CommandsBar::Show() {
    if (IsVisible()) return;
    PropertyBar::Show();
    if (!ready_) return;
    list_->Show();
    const std::optional<ProgramPlace> before = std::exchange(shownPlace_, {});
    const int row = row_;
    ShowValues();
    // Select the command again that was selected before the presentation was played.
    if (before && before == shownPlace_) SetEditCommand(row);
}

void CommandsBar::Hide() {
    PropertyBar::Hide();
    if (!ready_) return;
    // Give up the keyboard focus. While the presentation plays, all keys are meant for it.
    list_->SetKeyboardActive(false);
    list_->Hide();
    if (fadeWindow_) fadeWindow_->Hide();
    variableWindow_ = nullptr;
}

void CommandsBar::Disable() {
    PropertyBar::Disable();
    HideCommandControls();
}

bool CommandsBar::HasActor() const {
    return editor_.selection->CurrentActor() && editor_.currentChapter;
}

void CommandsBar::HideCommandControls() {
    if (!ready_) return;
    list_->SetTitle("No Actor");
    list_->ShowValues(nullptr);
    shownPlace_.reset();
    row_ = -1;
    ShowCommand();
}

void CommandsBar::ShowValues() {
    if (!ready_ || !IsVisible()) return;
    if (!HasActor()) return HideCommandControls();
    // If the bar shows the commands of a control point, switch to the control point that is selected now. The
    // author may have clicked on another one in the scene.
    if (events_.Event() == Point) events_.Choose({Point, {}});
    ShowFirstEvent();
    if (events_.SelectedProgramPlace() != shownPlace_) {
        ShowCommandsOfEvent();
        SetEditCommand(0);
        return;
    }
    ShowCommandIfChanged();
}

/// Chooses an event if another actor was selected. For a button, this is always a mouse click. For other
/// actors, the displayed event stays if it has commands. Otherwise, chooses an event for which the actor has
/// commands. If there is none, chooses the mouse click, or the control point if the actor cannot be clicked.
void CommandsBar::ShowFirstEvent() {
    const Actor* actor = editor_.selection->CurrentActor();
    if (std::exchange(filledFor_, actor->serial) == actor->serial) return;
    // Send key presses to the scene, so that they apply to the selected actor.
    if (IsActive()) SetActivePanel(editor_.view.get());
    wasClickedLast_ = false;
    if (actor->TypeCode() == ActorTypeCode::Button) return events_.ChooseClick();
    if (events_.SelectEventWithCommands() || !events_.IsEmpty()) return;
    const bool canBeClicked = IsVisibleOnCanvas(*actor) && !actor->noMessaging;
    events_.Choose({canBeClicked ? Mouse : Point, {}});
}

void CommandsBar::ShowClickOfButton() {
    const Actor* actor = editor_.selection->CurrentActor();
    const bool isEventOfActor = events_.Event() >= ActorBirth;
    if (!actor || actor->TypeCode() != ActorTypeCode::Button || isEventOfActor) return;
    events_.ChooseClick();
    ShowValues();
}

void CommandsBar::ForgetEvent() {
    events_.Choose({Point, {}});
    filledFor_ = 0;
}

/// Updates the bar if the selected command has changed. This function is called often, e.g. for each mouse
/// movement while the author drags an actor, so it does nothing if there is no change.
void CommandsBar::ShowCommandIfChanged() {
    const Command* command = SelectedCommand();
    if (command ? shownCommand_ != *command : shownCommand_.has_value()) SetEditCommand(row_);
}

void CommandsBar::SetEvent(EditedEvent event) {
    events_.Choose({event, {}});
    shownPlace_.reset();
    ShowValues();
}

void CommandsBar::ChooseEvent(const EventChooser::Choice& choice) {
    if (choice.event == Point && choice.parameter)
        editor_.selection->EditActorPathClicked(*choice.parameter, editor_.selection->currentIndex);
    else
        events_.Choose(choice);
    ShowValues();
}

void CommandsBar::ShowCommandsOfEvent() {
    shownPlace_ = events_.SelectedProgramPlace();
    events_.MarkEventsWithCommands();
    list_->SetTitle(events_.Title());
    list_->ShowValues(CommandsOfSelectedEvent());
}

void CommandsBar::FillCommandList() {
    if (variableWindow_) variableWindow_->UpdateVariableList();
    if (!ready_ || !IsVisible() || !HasActor()) return;
    ShowCommandsOfEvent();
    ShowCommandIfChanged();
}

void CommandsBar::ShowChangedCommands(const ProgramPlace& place, int row) {
    events_.SelectEventOf(place);
    FillCommandList();
    if (events_.SelectedProgramPlace() == place) SetEditCommand(row);
}

void CommandsBar::SetEditCommand(int row) {
    lastChange_.reset();
    const Program* program = CommandsOfSelectedEvent();
    row_ = std::min(row, program ? program->Count() - 1 : -1);
    if (!ready_ || !IsVisible()) return;
    list_->Select(row_);
    ShowCommand();
}

Command* CommandsBar::SelectedCommand() {
    Program* program = HasActor() ? CommandsOfSelectedEvent() : nullptr;
    return program ? program->GetCommandPtr(row_) : nullptr;
}

void CommandsBar::ShowCommand() {
    const MessageBlock block;
    const Command* command = SelectedCommand();
    // If another command is selected now, close the variable window, because it belongs to the command for
    // which it was opened.
    if (pickedFor_ != CurrentCommandSelection()) variableWindow_ = nullptr;
    shownCommand_ = command ? std::optional(*command) : std::nullopt;
    for (const GuiPtr<>& part : commandParts_) part->SetVisible(command);
    condition_->SetVisible(command);
    command_->SetVisible(command);
    gadgets_.Show(command);
    const bool compares = command && command->conditionMode != ConditionMode::None &&
                          command->conditionKind == ConditionKind::Expression;
    conditionGadgets_.Show(compares ? &command->expression : nullptr);
    ShowFadeWindow(command);
    gadgets_.UpdateEffectWindowArrow(fadeWindow_ && fadeWindow_->IsVisible());
    Invalidate();
    if (!command) return;

    // If the menu does not contain the command, show question marks. This happens with commands from older
    // presentations.
    if (!command_->SelectChoice(CommandMenuId(command->Code()))) command_->SetButtonText("???");
    if (!condition_->SelectChoice(CommandMenuId(static_cast<uint32_t>(command->conditionMode),
                                                static_cast<uint32_t>(command->conditionKind))))
        condition_->SetButtonText(StripFormatCodes(command->ConditionText()));
    const int actorMenu = SubmenuIdOfClass(command::ActorClass);
    events_.AllowsActorCommands() ? command_->EnableChoice(actorMenu) : command_->DisableChoice(actorMenu);
    EnableCommandsFor(editor_.currentChapter->FindActorByName(command->Text(CommandField::ActorName)),
                      *command_);
}

void CommandsBar::ShowFadeWindow(const Command* command) {
    if (!command || !command->Is(command::Effect)) {
        if (fadeWindow_) fadeWindow_->Hide();
        return;
    }
    const Actor* actor = editor_.currentChapter->FindActorByName(command->Text(CommandField::ActorName));
    if (actor && !IsVisibleOnCanvas(*actor)) {
        if (fadeWindow_) fadeWindow_->Hide();
        if (std::exchange(unseenActor_, actor->serial) != actor->serial)
            PostNotification({.message =
                                  "|S0101101010Sorry, this effect can only be applied\nto Actors with a "
                                  "visual component",
                              .buttons = "Ok",
                              .width = 350,
                              .height = 150});
        return;
    }
    if (fadeFolded_) return;
    if (!fadeWindow_ && !MakeFadeWindow()) return;
    fadeWindow_->ShowValues();
    if (!fadeWindow_->IsVisible()) fadeWindow_->Show();
}

bool CommandsBar::MakeFadeWindow() {
    const auto effect = [this]() -> Command* {
        Command* command = SelectedCommand();
        return command && command->Is(command::Effect) ? command : nullptr;
    };
    fadeWindow_.reset(new CrossFadeWindow(editor_, {.command = effect,
                                                    .changed = [this] { RecordCommandChange(); },
                                                    .closed = [this] { ToggleFadeWindow(); }}));
    const Rect& list = list_->GetPlacement();
    if (!fadeWindow_->Init(list.x + list.width + 8, list.y + 4)) fadeWindow_ = nullptr;
    return fadeWindow_ != nullptr;
}

void CommandsBar::ToggleFadeWindow() {
    fadeFolded_ = fadeWindow_ && fadeWindow_->IsVisible();
    if (fadeFolded_) fadeWindow_->Hide();
    ShowFadeWindow(SelectedCommand());
    gadgets_.UpdateEffectWindowArrow(fadeWindow_ && fadeWindow_->IsVisible());
}

CommandsBar::CommandSelection CommandsBar::CurrentCommandSelection() {
    const Command* command = SelectedCommand();
    return {events_.SelectedProgramPlace(), row_, command ? std::optional(command->Code()) : std::nullopt};
}

void CommandsBar::ChooseVariable(std::function<void(const WString&)> use, bool withBuiltIns) {
    if (!variableWindow_) {
        variableWindow_.reset(new VariableWindow(editor_));
        if (!variableWindow_->Init()) {
            variableWindow_ = nullptr;
            return;
        }
    }
    pickedFor_ = CurrentCommandSelection();
    variableWindow_->Choose(std::move(use), withBuiltIns, InitialVariableValue(SelectedCommand()));
}

// --- Changing the list of commands ---

void CommandsBar::StoreCommandsForUndo(const char* description) {
    if (const std::optional<ProgramPlace> place = events_.SelectedProgramPlace())
        editor_.undo->AddUndoItem(std::make_unique<CommandUndoItem>(editor_, *place, description, row_));
    editor_.SetSceneModified();
}

void CommandsBar::RecordCommandChange() {
    Command* command = SelectedCommand();
    if (!command) return;
    // Maximum time in milliseconds between two changes that count as one. While the author holds down the
    // arrow of a number field, the number changes repeatedly, but this is only one change.
    constexpr int64_t oneGesture = 500;
    const bool goesOn = lastChange_ && FrameStartTime - *lastChange_ <= oneGesture;
    if (shownCommand_ && shownCommand_ != *command && !goesOn) {
        const Command changed = std::exchange(*command, *shownCommand_);
        StoreCommandsForUndo("Undo Change Command");
        *command = changed;
    }
    lastChange_ = FrameStartTime;
    editor_.SetSceneModified();
    list_->ShowCommand(row_, *command);
    ShowCommand();
}

/// Lets the viewer click anywhere in the box of a text, not only on its letters. This option is only set when
/// the text gets its first mouse command. Afterwards, the author can switch it off again.
void CommandsBar::EnableTextMouseEvents() {
    const ProgramPlace place = *events_.SelectedProgramPlace();
    Actor* actor = editor_.selection->CurrentActor();
    if (place.owner != ProgramPlace::Owner::Actor || KindOf(place.event) != EventKind::Mouse ||
        actor->TypeCode() != ActorTypeCode::Text)
        return;
    for (const auto& [event, program] : actor->Programs())
        if (event != place.event && KindOf(event) == EventKind::Mouse && !program.IsEmpty()) return;
    editor_.undo->Change(
        "Undo Add Command", [actor] { actor->seeThroughMessaging = false; }, UndoHistory::Step::WithPrevious);
}

/// Inserts a command of the same kind as the selected one. If no command is selected, or if the current actor
/// cannot perform this kind, inserts "Wait" instead. For events of the presentation, this is "Next". If `row`
/// is negative, adds the command at the end of the list.
void CommandsBar::AddCommand(int row, const char* undo) {
    const Program* present = CommandsOfSelectedEvent();
    if (!present && (!HasActor() || events_.Event() == Point)) return;
    const Command* model = present ? present->GetCommandPtr(row_) : nullptr;
    const int64_t operation = model ? model->Number(CommandField::Operation) : 0;
    const bool isPossible = model && CanPerform(*editor_.selection->CurrentActor(), model->Kind());
    const CommandCode code = isPossible                      ? model->Code()
                             : events_.AllowsActorCommands() ? command::Wait
                                                             : command::NextScene;
    StoreCommandsForUndo(undo);
    Program* program = events_.FindProgram(true);
    const int added = program->InsertCommand(row < 0 ? program->Count() : row, code);
    if (added < 0) return;
    Command& command = *program->GetCommandPtr(added);
    if (command.Is(command::Effect)) command.Set(CommandField::Operation, operation);
    SetCommandDefaults(command);
    ShowCommandsOfEvent();
    SetEditCommand(added);
    if (program->Count() != 1) return;
    EnableTextMouseEvents();
    QueueDeferredCall([&editor = editor_, place = *events_.SelectedProgramPlace()] {
        CheckFirstAddedAction(editor, place);
    });
}

void CommandsBar::DeleteCommand() {
    Program* program = CommandsOfSelectedEvent();
    if (!SelectedCommand()) return;
    StoreCommandsForUndo("Undo Delete Command");
    program->RemoveCommand(row_);
    ShowCommandsOfEvent();
    SetEditCommand(row_);
}

void CommandsBar::MoveCommand(int step, const char* undo) {
    Program* program = CommandsOfSelectedEvent();
    const int to = row_ + step;
    if (!SelectedCommand() || !program->GetCommandPtr(to)) return;
    StoreCommandsForUndo(undo);
    program->MoveCommandUp(std::max(row_, to));
    ShowCommandsOfEvent();
    SetEditCommand(to);
}

void CommandsBar::ChangeCommandKind(CommandCode code) {
    Command* command = SelectedCommand();
    const CommandKind* kind = FindCommandKind(code);
    if (!command || !kind) return;
    // Show the window of the effect, even if the author has closed it.
    if (code == command::Effect) fadeFolded_ = false;
    if (command->Is(code)) return ShowCommand();
    const bool hadActor = command->Has(CommandField::ActorName);
    command->ChangeCommandKind(*kind);
    if (!hadActor) SetDefaultActor(*command);
    SetCommandDefaults(*command);
    RecordCommandChange();
}

void CommandsBar::ChangeConditionKind(CommandCode code) {
    Command* command = SelectedCommand();
    if (!command) return;
    command->conditionMode = static_cast<ConditionMode>(code.commandClass);
    command->conditionKind = static_cast<ConditionKind>(code.subKind);
    RecordCommandChange();
}

/// Sets the actor that the command affects: the current actor, or another one if the command does not apply
/// to the current actor.
void CommandsBar::SetDefaultActor(Command& command) {
    const auto fits = [&command](const Actor* actor) {
        return command.CanActOn(static_cast<int>(actor->TypeCode()));
    };
    const std::vector<Actor*>& actors = editor_.currentChapter->Actors();
    const auto found = std::ranges::find_if(actors, fits);
    const Actor* current = editor_.selection->CurrentActor();
    command.Set(CommandField::ActorName,
                fits(current) || found == actors.end() ? current->Name() : (*found)->Name());
}

void CommandsBar::SetCommandDefaults(Command& command) {
    if (command.Has(CommandField::ActorName) &&
        !editor_.currentChapter->FindActorByName(command.Text(CommandField::ActorName)))
        command.Set(CommandField::ActorName, editor_.selection->CurrentActor()->Name());
    const bool goesToScene = command.Is(command::JumpToScene) || command.Is(command::DivertToScene);
    const Vision& presentation = *editor_.presentation;
    if (goesToScene && presentation.GetChapterCount() &&
        presentation.FindChapterIndexByName(command.Text(CommandField::SceneName)) < 0) {
        command.Set(CommandField::SceneName, presentation.Scenes().front()->GetName());
        command.Set(CommandField::SceneIndex, 0);
    }
    if (command.Is(command::Effect) && !command.Flag(CommandField::Configured)) {
        CrossFadeWindow::SetDefaults(command);
        const Actor* actor = editor_.currentChapter->FindActorByName(command.Text(CommandField::ActorName));
        CrossFadeWindow::SetDirection(command, UsuallyFadesIn(actor));
    }
}

// --- Messages of the controls ---

void CommandsBar::OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) {
    PropertyBar::OnMess(sender, message, p1, p2, p3);
    if (!ready_) return;
    if (message == MSG_KEYDOWN || message == MSG_KEYUP || message == MSG_CHARKEYDOWN ||
        message == MSG_CHARKEYUP)
        return HandleCommandListKey(message, static_cast<int>(p1), p2 & KeyRepeats);
    if (message == MSG_MBUTTON1DOWN) NoteClick();
    if (message == MSG_PRESSED && HasActor() && list_->IsCommandList(sender))
        SetEditCommand(list_->SelectedRow());
}

bool CommandsBar::IsActive() const {
    const GObject* active = GetActivePanel();
    return active && (active == this || active == list_.get() || active == fadeWindow_.get());
}

void CommandsBar::NoteClick() {
    if (IsActive() || GetActivePanel() == editor_.view.get()) wasClickedLast_ = IsActive();
}

bool CommandsBar::HandleDeleteKey() {
    NoteClick();
    if (!IsVisible() || !wasClickedLast_) return false;
    DeleteCommand();
    return true;
}

/// Handles keys pressed in the list of commands.
void CommandsBar::HandleCommandListKey(int message, int number, bool isRepeat) {
    if (message == MSG_KEYDOWN) {
        if (number == key::Delete && !isRepeat) DeleteCommand();
        list_->SelectByKey(number);
    }
    // P and Space start playing, and the other characters select a point of the path. Do not leave all keys
    // to the editor. Otherwise, e.g. a digit would insert an actor.
    constexpr std::u16string_view forEditor = u"p <>.,";
    if (message == MSG_CHARKEYDOWN && forEditor.find(static_cast<char16_t>(number)) != forEditor.npos)
        list_->LeaveKeyToEditor();
}

} // namespace ambrel
