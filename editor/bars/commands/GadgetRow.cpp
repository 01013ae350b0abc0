#include "editor/bars/commands/GadgetRow.h"

#include "editor/Editor.h"
#include "editor/scene/SceneActors.h"
#include "editor/scene/undo/UndoHistory.h"
#include "engine/commands/data/CommandDescriptions.h"
#include "engine/display/text/TextMarkup.h"
#include "engine/gui/base/FileRequester.h"
#include "engine/gui/controls/requesters/RequesterClass.h"
#include "engine/host/files/Files.h"
#include "engine/host/files/VeltroFile.h"
#include "engine/presentation/Vision.h"

#include <algorithm>

namespace ambrel {

namespace {

using enum GadgetRow::Kind;
using enum GadgetRow::Place;
using enum CommandField;

// --- Choosing files for commands ---

bool Ask(WString& name, const FileRequest& request) {
    name = FileRequester(request);
    return !name.IsEmpty();
}

bool AskImage(Editor& editor, WString& name) {
    return editor.actors->SelectImageFile(name);
}
bool AskSound(Editor& editor, WString& name) {
    return editor.actors->SelectSoundFile(name);
}
bool AskDocument(Editor&, WString& name) {
    return Ask(name, {.title = "Select Folder Or Document",
                      .filters = {{"All Files", "*.*"}},
                      .requester = "ExecuteCommandFile"});
}
bool AskPresentation(Editor&, WString& name) {
    return Ask(name, {.title = "Select Presentation File",
                      .filters = {{"Ambrel Media Files", "*.vzn;*.vzp"}},
                      .requester = "RunPresCommandFile"});
}
bool AskDataToRead(Editor&, WString& name) {
    return Ask(name, {.title = "Select Data File to Read from...",
                      .filters = {{"All Files", "*.*"}},
                      .requester = "LoadVarCommandFile"});
}
bool AskDataToWrite(Editor&, WString& name) {
    return Ask(name, {.title = "Select Data File to Save to...",
                      .kind = FileRequest::Save,
                      .filters = {{"All Files", "*.*"}},
                      .requester = "SaveVarCommandFile"});
}
/// Asks for a script file and copies it into the presentation. `name` receives the name of the script.
bool AskScript(Editor& editor, WString& name) {
    WString file;
    if (!Ask(file, {.title = "Select JavaScript File",
                    .filters = {{"JavaScript Files", "*.js"}},
                    .requester = "RunScriptCommandFile"}))
        return false;
    bool isRead = false, isTooLong = false;
    editor.undo->Change("Undo Add Script", [&] {
        ScriptCache& scripts = editor.presentation->scripts;
        isRead = scripts.LoadScriptFile(file, name);
        isTooLong = isRead && scripts.Find(name)->Length() > VeltroFile::LongestString;
        // Remove a script that is too long. Otherwise, the presentation could not be saved.
        if (isTooLong) scripts.Remove(name);
    });
    if (!isRead) name = "Not Found";
    if (isTooLong)
        DoRequester("File Error", "This script is longer than " + WString(VeltroFile::LongestString) +
                                      " characters. Divide it into several:\n" +
                                      PlainTextToMarkup(GetPathFileName(file)));
    return !isTooLong;
}

// --- Choices in the lists of commands ---

constexpr GadgetRow::Choice Effects[] = {{"CrossFade", 1}};
constexpr GadgetRow::Choice Alignments[] = {{"Left", 0}, {"Right", 1}, {"Center", 2}};
constexpr GadgetRow::Choice Delimiters[] = {
    {"(None)", 0},           {"(NewLine)", 0xFFFF}, {", (Comma)", ','},       {"(Space)", ' '},
    {". (Period)", '.'},     {": (Colon)", ':'},    {"; (Semicolon)", ';'},   {"- (Hyphen)", '-'},
    {"_ (Underscore)", '_'}, {"/ (Slash)", '/'},    {"\\ (Backslash)", '\\'}, {"|| (Vertical Bar)", '|'}};
constexpr GadgetRow::Choice DocumentActions[] = {
    {"Edit", 0}, {"Explore", 1}, {"Open", 2}, {"Print", 3}, {"Properties", 4}};
constexpr GadgetRow::Choice WindowModes[] = {
    {"Default", 0}, {"Minimized", 1}, {"Normal", 2}, {"Maximized", 3}};

std::span<const GadgetRow::Choice> Pointers() {
    static const std::vector<GadgetRow::Choice> pointers = [] {
        std::vector<GadgetRow::Choice> all;
        for (const char* name : CursorNames()) all.push_back({name, static_cast<int64_t>(all.size())});
        return all;
    }();
    return pointers;
}

// --- Controls for the values of each kind of command ---

// Fields that name the variable from which a command takes its value. They are emptied when the author enters
// a fixed value. Otherwise, the command would ignore the fixed value.
constexpr CommandField TextVariable[] = {VariableName}, ValueVariable[] = {SourceVariable},
                       PresentationVariable[] = {FileVariable}, ScriptNameVariable[] = {ScriptVariable},
                       DocumentVariable[] = {PathVariable},
                       DocumentWithParameters[] = {Parameters, PathVariable};

constexpr const char* OpenVariables = "Open the Variable Window";
constexpr const char* FromText = "(From TextBox)";

constexpr GadgetRow PickInto(CommandField field, bool withBuiltIns = false) {
    return {.kind = ChooseVariable,
            .place = Beside,
            .field = field,
            .toolTip = OpenVariables,
            .withBuiltIns = withBuiltIns};
}

const GadgetRow ActorRows[] = {{.kind = Actors, .caption = "Actor", .field = ActorName}};

const GadgetRow WaitRows[] = {{.kind = Number,
                               .place = Lower,
                               .caption = "Seconds",
                               .field = Amount,
                               .maximum = 1000,
                               .step = 0.1,
                               .decimals = 2,
                               .hasMenu = false,
                               .clears = TextVariable},
                              {.kind = Variables,
                               .place = Lower,
                               .column = 1,
                               .caption = "From Variable",
                               .field = VariableName,
                               .none = "(From SpinBox)",
                               .withBuiltIns = true},
                              PickInto(VariableName, true)};

const GadgetRow EffectRows[] = {
    {.kind = Choices, .place = Lower, .caption = "Effect", .field = EffectKind, .choices = Effects},
    {.kind = FadeSettings, .place = Beside, .toolTip = "Show or hide the settings of the effect"}};

const GadgetRow ChangeTextRows[] = {{.kind = Text,
                                     .place = Lower,
                                     .caption = "New Text",
                                     .field = NewText,
                                     .emptyText = "(None)",
                                     .clears = TextVariable},
                                    {.kind = Variables,
                                     .place = Lower,
                                     .column = 1,
                                     .caption = "From Variable",
                                     .field = VariableName,
                                     .none = FromText,
                                     .withBuiltIns = true},
                                    PickInto(VariableName, true)};

const GadgetRow ChangeImageRows[] = {
    {.kind = Text, .place = Lower, .caption = "Image Name", .field = ImageFile},
    {.kind = Browse,
     .place = Beside,
     .field = ImageFile,
     .toolTip = "Select an Image File from the File Dialog",
     .ask = AskImage}};

const GadgetRow EditTextRows[] = {
    {.kind = Choices, .column = 1, .caption = "Alignment", .field = Alignment, .choices = Alignments},
    {.kind = Check, .place = Beside, .caption = "MultiLine", .field = MultiLine},
    {.kind = Variables,
     .place = Lower,
     .caption = "Target Variable",
     .field = VariableName,
     .none = "(No Variable)",
     .isTarget = true},
    PickInto(VariableName),
    {.kind = Number, .place = Lower, .column = 1, .caption = "Max Chars", .field = MaxChars, .maximum = 1024},
    {.kind = Check, .place = Beside, .caption = "Numeric", .field = Numeric}};

constexpr GadgetRow Axis(GadgetRow::Place place, const char* caption, CommandField field) {
    return {.kind = Variables,
            .place = place,
            .caption = caption,
            .field = field,
            .toolTip = "Choose a variable, or type a number",
            .width = 112,
            .none = "(UnChanged)",
            .withBuiltIns = true};
}
const GadgetRow PlaceRows[] = {Axis(Lower, "X Variable", XVariable), Axis(Beside, "Y Variable", YVariable),
                               Axis(Beside, "Z Variable", ZVariable)};
const GadgetRow SizeRows[] = {Axis(Lower, "W Variable", XVariable), Axis(Beside, "H Variable", YVariable),
                              Axis(Beside, "D Variable", ZVariable)};
/// Controls for commands with three variables.
const GadgetRow RelativeRows[] = {{.kind = EditVariables, .place = Beside, .toolTip = OpenVariables},
                                  {.kind = Check, .column = 1, .caption = "Relative", .field = Relative}};

const GadgetRow SceneRows[] = {{.kind = Scenes, .caption = "Scene", .field = SceneName}};

const GadgetRow VariableRows[] = {
    {.kind = Variables, .caption = "Variable", .field = VariableName, .isTarget = true},
    PickInto(VariableName)};
const GadgetRow SavedVariableRows[] = {
    {.kind = Variables, .caption = "Variable", .field = VariableName, .withBuiltIns = true},
    PickInto(VariableName, true)};
constexpr GadgetRow Value(bool isNumber) {
    return {.kind = Text,
            .place = Lower,
            .caption = "Value",
            .field = ValueText,
            .isNumber = isNumber,
            .keepsLast = true,
            .clears = ValueVariable};
}
const GadgetRow ValueRows[] = {Value(false)};
/// Control for the value of a calculation, e.g. a multiplication. It accepts only numbers.
const GadgetRow NumberRows[] = {Value(true)};
const GadgetRow SourceRows[] = {{.kind = Variables,
                                 .place = Lower,
                                 .column = 1,
                                 .caption = "From Variable",
                                 .field = SourceVariable,
                                 .none = FromText,
                                 .withBuiltIns = true}};

constexpr GadgetRow BrowseData(bool (*ask)(Editor&, WString&)) {
    return {.kind = Browse,
            .place = Beside,
            .field = FileName,
            .toolTip = "Select a file for Variable Saving/Loading",
            .clears = ValueVariable,
            .ask = ask};
}
const GadgetRow DelimiterRows[] = {
    {.kind = Choices, .column = 1, .caption = "Delimiter", .field = Delimiter, .choices = Delimiters}};
const GadgetRow OverwriteRows[] = {
    {.kind = Check,
     .place = Beside,
     .caption = "OverWrite",
     .field = Overwrite,
     .toolTip = "Replaces the contents of the file, e.g. for a high score.\nOtherwise, the value is added at "
                "the end of the file."}};
const GadgetRow DataFileRows[] = {
    {.kind = Text, .place = Lower, .caption = "FileName", .field = FileName, .clears = ValueVariable}};
const GadgetRow ReadDataRows[] = {BrowseData(AskDataToRead)};
const GadgetRow WriteDataRows[] = {BrowseData(AskDataToWrite)};
const GadgetRow DataVariableRows[] = {{.kind = Variables,
                                       .place = Lower,
                                       .column = 1,
                                       .caption = "FileName from Var",
                                       .field = SourceVariable,
                                       .none = FromText,
                                       .withBuiltIns = true}};

/// Controls for all commands for sounds. They refer to the sound by its file.
const GadgetRow SoundRows[] = {{.kind = SoundFile,
                                .caption = "File",
                                .field = FileName,
                                .toolTip = "Choose the sound file",
                                .ask = AskSound},
                               {.kind = Text,
                                .place = Lower,
                                .caption = "Sound",
                                .field = ExtraText,
                                .toolTip = "A note of your own about the sound"}};
const GadgetRow LoopRows[] = {{.kind = Check, .column = 1, .caption = "Loop", .field = Loop}};
const GadgetRow VolumeRows[] = {{.kind = Number,
                                 .place = Lower,
                                 .column = 1,
                                 .caption = "Volume",
                                 .field = Volume,
                                 .step = 0.1,
                                 .decimals = 2,
                                 .hasMenu = false}};

const GadgetRow ExecuteRows[] = {
    {.kind = CommandLine,
     .caption = "Execute",
     .field = Path,
     .toolTip = "Type in a document or folder name, then select an action to perform.\n"
                "To explore the folder \"/home/anna\", type \"/home/anna\" here and select \"Explore\".\n"
                "To edit the document \"/home/anna/holiday.txt\", type its name here and select \"Edit\".",
     .clears = DocumentVariable},
    {.kind = Browse,
     .place = Beside,
     .field = Path,
     .toolTip = "Browse for Document or Folder",
     .clears = DocumentWithParameters,
     .ask = AskDocument},
    {.kind = Choices,
     .column = 1,
     .caption = "Action",
     .field = Action,
     .toolTip = " Execute Action:\n"
                "     Edit:              Edit the Document\n"
                "     Explore:         Explore the Folder\n"
                "     Open:            Open the Document or Folder \n"
                "     Print:             Print the Document\n"
                "     Properties:     Document properties",
     .choices = DocumentActions},
    {.kind = Variables,
     .place = Lower,
     .caption = "From Variable",
     .field = PathVariable,
     .toolTip = "Select a Variable which contains a string to execute",
     .none = FromText},
    {.kind = Choices,
     .place = Lower,
     .column = 1,
     .caption = "Window",
     .field = WindowMode,
     .toolTip =
         "Stored in the file, but has no effect: the desktop\ndecides how the windows of other programs open",
     .choices = WindowModes}};

const GadgetRow PrintScreenRows[] = {{.kind = Check, .caption = "Show Print Dialog", .field = ShowDialog}};

const GadgetRow RunScriptRows[] = {
    {.kind = Scripts,
     .caption = "Script",
     .field = ScriptName,
     .keepsLast = true,
     .clears = ScriptNameVariable},
    {.kind = Browse,
     .place = Beside,
     .field = ScriptName,
     .toolTip = "Import a Java Script and select it to run",
     .clears = ScriptNameVariable,
     .ask = AskScript},
    {.kind = Variables,
     .column = 1,
     .caption = "From Variable",
     .field = ScriptVariable,
     .toolTip = "Select a Variable representing the\nScript Name from the Variable List",
     .none = "(From List)"},
    {.kind = Variables,
     .place = Lower,
     .caption = "Argument Variable",
     .field = ArgumentVariable,
     .toolTip = "Select a Variable to pass to the script",
     .none = "(No Variable)"},
    PickInto(ArgumentVariable),
    {.kind = Variables,
     .place = Lower,
     .column = 1,
     .caption = "Result Variable",
     .field = ResultVariable,
     .toolTip = "Select a Variable to accept the Result of the script",
     .none = "(No Variable)",
     .isTarget = true}};

const GadgetRow ChangeMouseRows[] = {
    {.kind = Choices, .caption = "Mouse Cursor", .field = Cursor, .choices = Pointers()}};

const GadgetRow PlayPresentationRows[] = {
    {.kind = Text, .caption = "Presentation", .field = FileName, .clears = PresentationVariable},
    {.kind = Browse,
     .place = Beside,
     .field = FileName,
     .toolTip = "Select a Presentation File from the File Dialog",
     .clears = PresentationVariable,
     .ask = AskPresentation},
    {.kind = Variables,
     .column = 1,
     .caption = "From Variable",
     .field = FileVariable,
     .none = "(From File)"},
    PickInto(FileVariable),
    {.kind = Check, .place = Lower, .caption = "End This Pres.", .field = EndThisPresentation},
    {.kind = Check, .place = Lower, .column = 1, .caption = "Show Progress Bar", .field = ShowProgressBar}};

const GadgetRow TriggerRows[] = {{.kind = Number,
                                  .caption = "Trigger",
                                  .field = TriggerNumber,
                                  .minimum = 1,
                                  .maximum = 1000,
                                  .hasMenu = false}};

struct GadgetSet {
    std::vector<CommandCode> codes;
    std::span<const GadgetRow> rows;
};

std::vector<CommandCode> AllOfClass(uint32_t commandClass) {
    std::vector<CommandCode> codes;
    for (const CommandKind& kind : CommandKinds())
        if (kind.code.commandClass == commandClass) codes.push_back(kind.code);
    return codes;
}

/// Returns all sets of controls. A command has the controls of all sets that contain its code.
const std::vector<GadgetSet>& GadgetSets() {
    using namespace command;
    static const std::vector<GadgetSet> sets = {
        {AllOfClass(ActorClass), ActorRows},
        {{Move, Resize, Rotate}, RelativeRows},
        {{command::Wait}, WaitRows},
        {{Effect}, EffectRows},
        {{ChangeText}, ChangeTextRows},
        {{ChangeImage}, ChangeImageRows},
        {{EditText}, EditTextRows},
        {{Move, Rotate}, PlaceRows},
        {{Resize}, SizeRows},
        {{JumpToScene, DivertToScene}, SceneRows},
        {{Set, Add, Subtract, Multiply, Divide, Load}, VariableRows},
        {{Save}, SavedVariableRows},
        {{Set, Add}, ValueRows},
        {{Subtract, Multiply, Divide}, NumberRows},
        {{Set, Add, Subtract, Multiply, Divide}, SourceRows},
        {{Save, Load}, DelimiterRows},
        {{Save}, OverwriteRows},
        {{Save, Load}, DataFileRows},
        {{Load}, ReadDataRows},
        {{Save}, WriteDataRows},
        {{Save, Load}, DataVariableRows},
        {AllOfClass(SoundClass), SoundRows},
        {{PlaySound}, LoopRows},
        {{PlaySound, SoundVolume}, VolumeRows},
        {{Execute}, ExecuteRows},
        {{PrintScreen}, PrintScreenRows},
        {{RunScript}, RunScriptRows},
        {{ChangeMouse}, ChangeMouseRows},
        {{PlayPresentation}, PlayPresentationRows},
        {{command::Trigger}, TriggerRows},
    };
    return sets;
}

} // namespace

std::vector<const GadgetRow*> GadgetsOf(CommandCode code) {
    std::vector<const GadgetRow*> gadgets;
    for (const GadgetSet& set : GadgetSets()) {
        if (std::ranges::find(set.codes, code) == set.codes.end()) continue;
        for (const GadgetRow& row : set.rows) gadgets.push_back(&row);
    }
    return gadgets;
}

} // namespace ambrel
