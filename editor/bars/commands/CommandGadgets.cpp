#include "editor/bars/commands/CommandGadgets.h"

#include "assets/Pictures.h"
#include "editor/Editor.h"
#include "editor/bars/BarGadgets.h"
#include "editor/bars/CommandsBar.h"
#include "editor/bars/commands/CommandMenus.h"
#include "editor/scene/undo/RecordsUndoItem.h"
#include "editor/shell/FeatureFlags.h"
#include "editor/windows/CrossFadeWindow.h"
#include "editor/windows/ScriptEvents.h"
#include "engine/display/text/TextMarkup.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/gui/base/MessageQueue.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/gui/controls/requesters/Notifications.h"
#include "engine/host/UniqueName.h"
#include "engine/host/files/Files.h"
#include "engine/presentation/Vision.h"

#include <algorithm>

namespace ambrel {

namespace {

constexpr double ColumnWidth = 150;
constexpr double UpperLine = 20;
constexpr double LowerLine = 56;
constexpr const char* OpenEditor = "Open Editor...";

bool IsList(GadgetRow::Kind kind) {
    switch (kind) {
    case GadgetRow::Choices:
    case GadgetRow::Variables:
    case GadgetRow::Actors:
    case GadgetRow::Scenes:
    case GadgetRow::Scripts: return true;
    default: return false;
    }
}
bool IsButton(GadgetRow::Kind kind) {
    switch (kind) {
    case GadgetRow::SoundFile:
    case GadgetRow::Browse:
    case GadgetRow::ChooseVariable:
    case GadgetRow::EditVariables:
    case GadgetRow::FadeSettings: return true;
    default: return false;
    }
}

bool NamesFile(CommandField field) {
    return field == CommandField::FileName || field == CommandField::ImageFile;
}

WString CommandLineOf(const Command& command) {
    const WString file = FileNameForDisplay(command.Text(CommandField::Path));
    const WString& parameters = command.Text(CommandField::Parameters);
    const WString shown = file.Find(u' ') == WString::npos ? file : u"\"" + file + u"\"";
    return parameters.IsEmpty() ? shown : shown + u" " + parameters;
}

void Clear(std::span<const CommandField> fields, Command& command) {
    for (const CommandField field : fields) command.Set(field, u"");
}

} // namespace

void SplitCommandLine(const WString& line, WString& file, WString& parameters) {
    file.Clear();
    bool quoted = false;
    size_t at = 0;
    for (; at < line.Length() && (quoted || line[at] != u' '); ++at) {
        if (line[at] == u'"')
            quoted = !quoted;
        else
            file += line[at];
    }
    parameters = at < line.Length() ? line.Substring(at + 1) : WString();
}

WString InitialVariableValue(const Command* command) {
    const bool counts = command && (command->Is(command::Add) || command->Is(command::Subtract));
    return counts ? u"0" : u"";
}

void FillVariableList(ComboObject& list, const Variables& variables, const WString& firstEntry,
                      bool withBuiltIns) {
    list.DeleteAllRows();
    if (!firstEntry.IsEmpty()) list.AddItem(firstEntry);
    const int first = firstEntry.IsEmpty() ? 0 : 1;
    for (int i = 0; i < variables.Count(); ++i) {
        const Variable& variable = variables[i];
        if (variable.IsNumber()) continue;
        if (!variable.IsBuiltIn())
            list.AddItem(u"|CFFFF00" + variable.Name(), first);
        else if (withBuiltIns)
            list.AddItem(u"|Cd0d0ff" + variable.Name());
    }
}

// --- Creating the controls for a command ---

void CommandGadgets::Show(const Command* command) {
    const MessageBlock block;
    const std::optional<CommandCode> code = command ? std::optional(command->Code()) : std::nullopt;
    if (code != shown_) {
        gadgets_.clear();
        if (code) Make(GadgetsOf(*code));
        shown_ = code;
    }
    for (const Gadget& gadget : gadgets_) ShowCommandInGadget(gadget, *command);
}

void CommandGadgets::Make(const std::vector<const GadgetRow*>& rows) {
    constexpr double gap = 4;
    double x = left_, y = UpperLine;
    for (const GadgetRow* row : rows) {
        if (row->place != GadgetRow::Beside) {
            x = left_ + row->column * ColumnWidth;
            y = row->place == GadgetRow::Upper ? UpperLine : LowerLine;
        }
        Gadget gadget{row, MakeCommandGadget(*row, x, y), nullptr};
        if (!gadget.object) continue;
        const bool captioned = row->kind != GadgetRow::Check && *row->caption;
        if (captioned) gadget.caption = MakeCaption(&bar_, x, y, row->caption, gadget.object.get());
        x += gadget.object->GetWidth() + gap;
        controls_.On(gadget.object, ActionsOf(*row));
        gadgets_.push_back(std::move(gadget));
    }
}

GuiPtr<> CommandGadgets::MakeCommandGadget(const GadgetRow& row, double x, double y) {
    namespace icons = picture::ToolbarIconsBank;
    const TagList place{tag::X(x),
                        tag::Y(y),
                        tag::Width(row.width),
                        tag::Height(GadgetHeight),
                        tag::ToolTip(row.toolTip),
                        tag::Font(guiSettings.fontName, guiSettings.smallFontSize)};
    switch (row.kind) {
    case GadgetRow::Text:
    case GadgetRow::CommandLine: {
        auto field = MakeTextField(&bar_, 0, x, y, row.width);
        if (field) {
            field->SetToolTip(row.toolTip);
            field->SetNumeric(row.isNumber);
        }
        return field;
    }
    case GadgetRow::Number:
        return MakeSpin(&bar_, {.x = x,
                                .y = y,
                                .width = 80,
                                .minimum = row.minimum,
                                .maximum = row.maximum,
                                .step = row.step,
                                .decimals = row.decimals,
                                .toolTip = row.toolTip,
                                .hasMenu = row.hasMenu});
    case GadgetRow::Check:
        return MakeCheckBox(&bar_, {.x = x, .y = y, .text = row.caption, .toolTip = row.toolTip});
    case GadgetRow::SoundFile: return NewObject<ButtonObject>(&bar_, place);
    case GadgetRow::Browse:
        return MakePictureButton(&bar_, {.x = x, .y = y, .picture = icons::Browse, .toolTip = row.toolTip});
    case GadgetRow::ChooseVariable:
    case GadgetRow::EditVariables:
        return MakePictureButton(&bar_,
                                 {.x = x, .y = y, .picture = icons::Variables, .toolTip = row.toolTip});
    case GadgetRow::FadeSettings:
        return NewObject<ButtonObject>(
            &bar_,
            TagList{tag::X(x), tag::Y(y + 2), tag::Width(23), tag::Height(15), tag::ToolTip(row.toolTip),
                    tag::SourceKey(TransparentControlColour), tag::UseSourceKey(true)}
                .Add(tag::PictureOptionsForStates(guiSettings.controlBank, picture::ControlBank::ArrowUp)));
    default: return MakeList(row, place);
    }
}

GuiPtr<> CommandGadgets::MakeList(const GadgetRow& row, const TagList& place) {
    TagList tags = place;
    tags.Add({ComboObject::MaxDropHeight(400), ComboObject::DropWidth(150),
              ComboObject::Editable(row.kind != GadgetRow::Choices),
              ComboObject::FreeText(row.kind == GadgetRow::Scripts),
              ComboObject::AddsTyped(row.kind == GadgetRow::Variables)});
    auto list = NewObject<ComboObject>(&bar_, tags);
    // Fill the list when it opens, because scenes, scripts and variables may have changed.
    if (list) list->SetListOpenListener(&bar_);
    return list;
}

// --- Showing a command in its controls ---

void CommandGadgets::ShowCommandInGadget(const Gadget& gadget, const Command& command) {
    const GadgetRow& row = *gadget.row;
    switch (row.kind) {
    case GadgetRow::Text: {
        const WString& stored = command.Text(row.field);
        const WString text = NamesFile(row.field) ? FileNameForDisplay(stored) : stored;
        static_cast<TextObject&>(*gadget.object)
            .SetText(PlainTextToMarkup(text.IsEmpty() ? WString(row.emptyText) : text));
        break;
    }
    case GadgetRow::CommandLine:
        static_cast<TextObject&>(*gadget.object).SetText(PlainTextToMarkup(CommandLineOf(command)));
        break;
    case GadgetRow::Number: {
        const bool whole = row.decimals == 0;
        static_cast<SpinObject&>(*gadget.object)
            .ShowUnlimitedValue(whole ? static_cast<double>(command.Number(row.field))
                                      : command.Real(row.field));
        break;
    }
    case GadgetRow::Check:
        static_cast<CheckBoxObject&>(*gadget.object).SetCheckState(command.Flag(row.field));
        break;
    case GadgetRow::SoundFile: {
        const WString& file = command.Text(row.field);
        SetButtonName(static_cast<ButtonObject&>(*gadget.object),
                      file.IsEmpty() ? WString("???") : FileNameForDisplay(file.AbbreviatePath(20)));
        break;
    }
    case GadgetRow::FadeSettings:
    case GadgetRow::Browse:
    case GadgetRow::ChooseVariable:
    case GadgetRow::EditVariables: break;
    default: {
        auto& list = static_cast<ComboObject&>(*gadget.object);
        FillList(row, list);
        SelectInList(row, list, command);
        break;
    }
    }
}

void CommandGadgets::FillList(const GadgetRow& row, ComboObject& list) {
    const Vision& presentation = *editor_.presentation;
    if (row.kind == GadgetRow::Variables)
        return FillVariableList(list, presentation.variables, row.none ? row.none : "", row.withBuiltIns);
    list.DeleteAllRows();
    switch (row.kind) {
    case GadgetRow::Choices:
        for (const auto& [text, value] : row.choices) list.AddItem(text, value, -1);
        break;
    case GadgetRow::Actors:
        for (const Actor* actor : editor_.currentChapter->Actors())
            list.AddItem(PlainTextToMarkup(actor->Name()), PointerToMessageParam(actor), -1);
        break;
    case GadgetRow::Scenes:
        for (const auto& scene : presentation.Scenes()) list.AddItem(PlainTextToMarkup(scene->GetName()));
        break;
    case GadgetRow::Scripts:
        if (IsFeatureEnabled(Feature::ScriptWindow)) list.AddItem(OpenEditor, ComboObject::ActionId, -1);
        for (const auto& [name, text] : presentation.scripts) list.AddItem(PlainTextToMarkup(name));
        break;
    default: break;
    }
}

/// Shows the command's value in a list. If no row of the list contains it, e.g. because a scene was deleted,
/// the value is shown without selecting a row.
void CommandGadgets::SelectInList(const GadgetRow& row, ComboObject& list, const Command& command) {
    if (row.kind == GadgetRow::Choices) {
        if (!list.SelectItemId(command.Number(row.field))) list.SetEditText({});
        return;
    }
    const WString& name = command.Text(row.field);
    if (row.kind == GadgetRow::Actors) {
        const Actor* actor = editor_.currentChapter->FindActorByName(name);
        if (actor && list.SelectItemId(PointerToMessageParam(actor))) return;
    } else if (name.IsEmpty() ? row.none && list.SelectIndex(0) : list.SelectText(name)) {
        return;
    }
    list.SetEditText(PlainTextToMarkup(name));
}

// --- Changing a command with its controls ---

ControlActions CommandGadgets::ActionsOf(const GadgetRow& row) {
    const auto take = [this, &row] { Take(row, false); };
    if (row.kind == GadgetRow::Check) return {.released = take};
    if (IsButton(row.kind))
        return {.released = [this, &row] {
            if (ShownCommand()) Press(row);
        }};
    if (!IsList(row.kind)) return {.changed = take};
    ControlActions actions{.opening = [this, &row] { UpdateGadget(row); },
                           .chosen = [this, &row] { Take(row, true); }};
    // Also react to typed text, because the author may type the name of a script that is not in the list.
    if (row.kind == GadgetRow::Scripts) actions.changed = take;
    return actions;
}

Command* CommandGadgets::ShownCommand() const {
    Command* command = bar_.SelectedCommand();
    return command && command->Code() == shown_ ? command : nullptr;
}

void CommandGadgets::UpdateGadget(const GadgetRow& row) {
    const Command* command = ShownCommand();
    const auto gadget = std::ranges::find(gadgets_, &row, &Gadget::row);
    if (!command || gadget == gadgets_.end()) return;
    const MessageBlock block;
    ShowCommandInGadget(*gadget, *command);
}

void CommandGadgets::Take(const GadgetRow& row, bool picked) {
    Command* command = ShownCommand();
    const auto gadget = std::ranges::find(gadgets_, &row, &Gadget::row);
    if (!command || gadget == gadgets_.end()) return;
    // Combine all changes into one undo step. If the author has typed an unknown name, a new variable is
    // created in addition to the change of the command.
    const UndoHistory::OneStep whole(*editor_.undo);
    if (Read(*gadget, *command) || (picked && ClearScriptIfReselected(*gadget, *command)))
        bar_.RecordCommandChange();
    else
        // The new value is not valid or the same as before, so show the command's value again.
        Show(command);
}

/// If the author chooses the displayed script in the list again, the command must always run this script. So
/// this function clears the variable from which the command took the name of the script. Returns true if the
/// command has changed.
bool CommandGadgets::ClearScriptIfReselected(const Gadget& gadget, Command& command) const {
    const GadgetRow& row = *gadget.row;
    if (row.kind != GadgetRow::Scripts ||
        static_cast<const ComboObject&>(*gadget.object).GetEditText() != command.Text(row.field))
        return false;
    const Command before = command;
    Clear(row.clears, command);
    return !(command == before);
}

bool CommandGadgets::Read(const Gadget& gadget, Command& command) const {
    const GadgetRow& row = *gadget.row;
    const Command before = command;
    switch (row.kind) {
    case GadgetRow::Text: {
        WString text = static_cast<const TextObject&>(*gadget.object).GetText();
        if (NamesFile(row.field)) {
            const WString& stored = command.Text(row.field);
            // True if the command saves or loads a data file. The name of such a file stays exactly as the
            // author has typed it, because scripts use the same name.
            const bool isData = command.Is(command::Save) || command.Is(command::Load);
            if (text == FileNameForDisplay(stored))
                text = stored;
            else if (!isData)
                text = WithBackslashes(text);
        }
        return StoreTextInCommand(row, text, command);
    }
    case GadgetRow::CommandLine: {
        WString file, parameters;
        const WString line = gadget.object->GetText();
        SplitCommandLine(line, file, parameters);
        // The author may have typed a file name that contains spaces, without quotes around it. So check
        // whether the whole line is the name of a file.
        if (!parameters.IsEmpty() && FileExists(editor_.presentation->files.Find(line))) {
            file = line;
            parameters.Clear();
        }
        if (const WString& stored = command.Text(CommandField::Path); file == FileNameForDisplay(stored))
            file = stored;
        command.Set(CommandField::Path, file);
        command.Set(CommandField::Parameters, parameters);
        if (!(command == before)) Clear(row.clears, command);
        break;
    }
    case GadgetRow::Number: {
        const double value = static_cast<const SpinObject&>(*gadget.object).GetValue();
        if (row.decimals == 0)
            command.Set(row.field, static_cast<int64_t>(value + Tolerance));
        else
            command.Set(row.field, value);
        if (!(command == before)) Clear(row.clears, command);
        break;
    }
    case GadgetRow::Check:
        command.Set(row.field, static_cast<const CheckBoxObject&>(*gadget.object).GetCheckState());
        break;
    default: return StoreChoiceInCommand(row, static_cast<const ComboObject&>(*gadget.object), command);
    }
    return !(command == before);
}

bool CommandGadgets::StoreTextInCommand(const GadgetRow& row, WString text, Command& command) const {
    if (text == row.emptyText) text.Clear();
    // Return if the command needs a text but the field is empty, or if the text has not changed. If the field
    // has a file dialog (`row.ask`), continue even with the same text, because the fields in `row.clears`
    // must become empty.
    if ((text.IsEmpty() && row.keepsLast) || (text == command.Text(row.field) && !row.ask)) return false;
    const Command before = command;
    command.Set(row.field, text);
    Clear(row.clears, command);
    return !(command == before);
}

bool CommandGadgets::StoreChoiceInCommand(const GadgetRow& row, const ComboObject& list,
                                          Command& command) const {
    const int index = list.GetSelectedIndex();
    switch (row.kind) {
    case GadgetRow::Choices:
        if (index < 0) return false;
        command.Set(row.field, row.choices[static_cast<size_t>(index)].value);
        return true;
    case GadgetRow::Actors: {
        const std::vector<Actor*>& actors = editor_.currentChapter->Actors();
        if (index < 0 || index >= static_cast<int>(actors.size())) return false;
        const Actor* actor = actors[static_cast<size_t>(index)];
        const bool fadedIn = UsuallyFadesIn(editor_.currentChapter->FindActorByName(command.Text(row.field)));
        const bool fadesIn = UsuallyFadesIn(actor);
        if (command.Is(command::Effect) && fadesIn != fadedIn)
            CrossFadeWindow::SetDirection(command, fadesIn);
        return StoreTextInCommand(row, actor->Name(), command);
    }
    case GadgetRow::Scenes:
        if (index < 0) return false;
        command.Set(CommandField::SceneIndex, index);
        return StoreTextInCommand(row, editor_.presentation->Scenes()[static_cast<size_t>(index)]->GetName(),
                                  command);
    case GadgetRow::Scripts:
        if (list.GetEditText() == OpenEditor) {
            WString name = command.Text(row.field);
            if (!editor_.presentation->scripts.Find(name)) name = AddCommandScript(editor_);
            QueueDeferredCall([&editor = editor_, name] { OpenScriptEditor(editor, EventOfScript(name)); });
            return StoreTextInCommand(row, name, command);
        }
        return StoreTextInCommand(row, list.GetEditText(), command);
    default: {
        // The first row, e.g. "(No Variable)", means that the command uses no variable, so empty the field.
        // Do nothing if the field contains the text of this row, as in new commands.
        if (row.none && index == 0)
            return command.Text(row.field) != WString(row.none) && StoreTextInCommand(row, {}, command);
        const WString name = FindOrAddVariable(list.GetEditText(), row, command);
        return !name.IsEmpty() && StoreTextInCommand(row, name, command);
    }
    }
}

/// Returns the variable for a text that the author has typed, and creates it if necessary. Returns an empty
/// name if the text is not valid.
WString CommandGadgets::FindOrAddVariable(const WString& typed, const GadgetRow& row,
                                          const Command& usedBy) const {
    const Variables& variables = editor_.presentation->variables;
    WString name = typed;
    if (typed.IsEmpty() || typed == usedBy.Text(row.field)) return {}; // the author has changed nothing
    const auto refuse = [&typed] {
        PostNotification({.message = u"\"" + PlainTextToMarkup(typed) +
                                     u"\" cannot be the name of a variable.\n\nNames begin with a letter and "
                                     u"contain\nonly letters, digits and _.",
                          .title = "Variable"});
        return WString();
    };
    if (variables::IsVariableNumber(typed.StartsWith(u"+") ? typed.Substring(1) : typed)) {
        if (row.isTarget) return refuse();
        name = variables::WithoutTrailingZeros(WString(typed.ToDouble()));
        if (!variables.FindVariableByName(name)) ChangeVariable(editor_, {}, name, name);
        return name;
    }
    // A command cannot store its result in a built-in variable.
    const bool withBuiltIns = !row.isTarget;
    if (const Variable* found = variables.FindTypedVariable(name, withBuiltIns)) return found->Name();
    if (!IsValidVariableName(name.Substring(0, 1))) return refuse();
    name = MakeValidVariableName(name);
    if (const Variable* found = variables.FindTypedVariable(name, withBuiltIns)) return found->Name();
    while (variables.FindVariableByName(name)) MakeUniqueName(name);
    ChangeVariable(editor_, {}, name, InitialVariableValue(&usedBy));
    return name;
}

// --- Buttons ---

void CommandGadgets::UpdateEffectWindowArrow(bool open) {
    namespace bank = picture::ControlBank;
    for (const Gadget& gadget : gadgets_) {
        if (gadget.row->kind != GadgetRow::FadeSettings) continue;
        for (const int state : {STATE_NORMAL, STATE_HIGHLIGHTED, STATE_SELECTED}) {
            const PictureCell cell = (open ? bank::ArrowUp : bank::ArrowDown).State(state);
            static_cast<ButtonObject&>(*gadget.object)
                .AddStateImage(state, guiSettings.controlBank, cell.row, cell.column);
        }
        gadget.object->Invalidate();
    }
}

void CommandGadgets::Press(const GadgetRow& row) {
    switch (row.kind) {
    case GadgetRow::ChooseVariable:
        bar_.ChooseVariable(
            [this, &row](const WString& name) {
                Command* command = bar_.SelectedCommand();
                if (command && StoreTextInCommand(row, name, *command)) bar_.RecordCommandChange();
            },
            row.withBuiltIns);
        break;
    case GadgetRow::EditVariables: bar_.ChooseVariable({}); break;
    case GadgetRow::FadeSettings: bar_.ToggleFadeWindow(); break;
    default: AskForFile(row); break;
    }
}

void CommandGadgets::AskForFile(const GadgetRow& row) {
    QueueDeferredCall([this, &row] {
        // Choosing a script changes the command and also adds the script to the presentation. Both changes
        // are one undo step.
        const UndoHistory::OneStep whole(*editor_.undo);
        WString name;
        if (!row.ask(editor_, name)) return;
        Command* command = bar_.SelectedCommand();
        if (command && command->Code() == shown_ && StoreTextInCommand(row, name, *command))
            bar_.RecordCommandChange();
    });
}

} // namespace ambrel
