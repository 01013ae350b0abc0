#include "engine/commands/data/CommandKinds.h"

#include "engine/commands/data/CommandDescriptions.h"

#include <algorithm>

namespace ambrel {

namespace {

using enum CommandField;
using Field = CommandFieldInfo;

constexpr Field Text(CommandField field, Names names = Names::Nothing, float since = 0,
                     const char16_t* text = u"") {
    return {field, StoredAs::Text, names, since, 0, text};
}
constexpr Field Variable(CommandField field, float since = 0, const char16_t* text = u"") {
    return Text(field, Names::Variable, since, text);
}
constexpr Field Number(CommandField field, StoredAs type, double number = 0, float since = 0) {
    return {field, type, Names::Nothing, since, number};
}
constexpr Field Flag(CommandField field, bool set = false, float since = 0) {
    return Number(field, StoredAs::Byte, set, since);
}

constexpr Field Actor = Text(ActorName, Names::Actor);

// The fields of each kind of command, in the order in which they are stored.
constexpr Field ActorFields[] = {Actor};
constexpr Field WaitFields[] = {Actor, Flag(InFrames), Number(Amount, StoredAs::Double, 1),
                                Variable(VariableName, 2.0f)};
constexpr Field EffectFields[] = {Actor,
                                  Number(EffectKind, StoredAs::Unsigned, 1),
                                  Flag(Configured),
                                  Text(Caption),
                                  Text(AlphaMapFile, Names::File),
                                  Number(FadeFlags, StoredAs::Unsigned),
                                  Number(Loops, StoredAs::Signed),
                                  Number(Time, StoredAs::Double),
                                  Number(Operation, StoredAs::Signed)};
constexpr Field ChangeTextFields[] = {Actor, Text(NewText), Variable(VariableName)};
constexpr Field ChangeImageFields[] = {Actor, Text(ImageFile, Names::File)};
constexpr Field EditTextFields[] = {Actor,
                                    Flag(MultiLine),
                                    Flag(Numeric),
                                    Number(MaxChars, StoredAs::Unsigned),
                                    Number(Alignment, StoredAs::Unsigned),
                                    Variable(VariableName)};
constexpr Field MoveFields[] = {Actor, Variable(XVariable), Variable(YVariable), Variable(ZVariable),
                                Flag(Relative, true, 1.96f)};
constexpr Field ResizeFields[] = {Actor, Variable(XVariable), Variable(YVariable), Variable(ZVariable),
                                  Flag(Relative, true)};
constexpr Field SceneFields[] = {Text(SceneName, Names::Scene), Number(SceneIndex, StoredAs::Signed)};
constexpr Field VariableFields[] = {Variable(VariableName, 0, u"???"),
                                    Flag(OldFlag),
                                    Number(OldValueA, StoredAs::Unsigned, 1),
                                    Number(OldValueB, StoredAs::Unsigned),
                                    Text(ValueText, Names::Document, 0, u"0"),
                                    Variable(SourceVariable, 1.96f, u"(From TextBox)"),
                                    Number(Delimiter, StoredAs::Word, 0xFFFF, 2.03f),
                                    Flag(Overwrite, false, 2.03f),
                                    Text(FileName, Names::Document, 2.03f, u"(No File)")};
constexpr Field SoundFields[] = {Text(FileName, Names::File), Flag(Loop), Number(Volume, StoredAs::Double, 1),
                                 Text(ExtraText, Names::Nothing, 1.096f)};
constexpr Field ExecuteFields[] = {
    Text(Path, Names::Document, 0, u"C:\\"), Text(Parameters, Names::Document),
    Number(WindowMode, StoredAs::Unsigned),  Number(Action, StoredAs::Unsigned),
    Variable(PathVariable, 2.02f),           Text(SpareText, Names::Nothing, 2.02f)};
constexpr Field PrintScreenFields[] = {Flag(ShowDialog, true)};
constexpr Field RunScriptFields[] = {Text(ScriptName, Names::Script), Variable(ScriptVariable, 2.02f),
                                     Variable(ArgumentVariable, 2.02f), Variable(ResultVariable, 2.02f)};
constexpr Field ChangeMouseFields[] = {Number(Cursor, StoredAs::Unsigned)};
constexpr Field PlayPresentationFields[] = {Text(FileName, Names::Presentation), Variable(FileVariable),
                                            Flag(ShowProgressBar), Flag(EndThisPresentation)};
constexpr Field TriggerFields[] = {Number(TriggerNumber, StoredAs::Unsigned, 1)};
constexpr std::span<const Field> NoFields;

constexpr uint32_t ImageActors = 1 << 0, TextActors = 1 << 1, ModelActors = 1 << 4, ButtonActors = 1 << 5;

// All kinds of commands. They must be sorted by code.
constexpr CommandKind Kinds[] = {
    {command::Wait, "Wait", 1, WaitFields, describe::Wait},
    {command::Hide, "Hide", 9, ActorFields, describe::DescribeWithActorName, ".Hide"},
    {command::Show, "Show", 9, ActorFields, describe::DescribeWithActorName, ".Show"},
    {command::RestartPath,
     {"Restart Path", "Restart"},
     9,
     ActorFields,
     describe::DescribeWithActorName,
     ".Restart"},
    {command::MediaPlay, "Media/Play", 9, ActorFields, describe::DescribeWithActorName, ".Media Play"},
    {command::MediaStop, "Media/Stop", 9, ActorFields, describe::DescribeWithActorName, ".Media Stop"},
    {command::Effect, "Effect", 2, EffectFields, describe::Effect, "", "Effects"},
    {command::ChangeText, "Change Text", 4, ChangeTextFields, describe::ChangeText, "", "",
     TextActors | ButtonActors},
    {command::ChangeImage, "Change Image", 3, ChangeImageFields, describe::ChangeImage, "", "Images",
     ImageActors},
    {command::EditText,
     {"Edit Text", ":Edit Text"},
     5,
     EditTextFields,
     describe::EditText,
     "",
     "",
     TextActors},
    {command::Move, {"Move", ":Move"}, 6, MoveFields, describe::ChangePath, ".Move "},
    {command::Resize, {"Resize", ":Resize"}, 7, ResizeFields, describe::ChangePath, ".Resize "},
    {command::Rotate,
     {"Rotate", ":Rotate"},
     8,
     ResizeFields,
     describe::ChangePath,
     ".Rotate ",
     "",
     ModelActors},
    {command::MediaPause, "Media/Pause", 9, ActorFields, describe::DescribeWithActorName, ".Media Pause"},
    {command::PathPlay, "Path/Play", 9, ActorFields, describe::DescribeWithActorName, ".Play"},
    {command::PathPause, "Path/Pause", 9, ActorFields, describe::DescribeWithActorName, ".Pause"},
    // This command only exists in old files. The author cannot choose it.
    {command::Time, "", 9, ActorFields, describe::DescribeWithActorName, ".Time"},

    {command::NextScene, "Next", 11, SceneFields, describe::Plain, "Next scene"},
    {command::PreviousScene, {"Previous", "Prev"}, 11, SceneFields, describe::Plain, "Previous scene"},
    {command::JumpToScene,
     {"Jump To", "Jump"},
     11,
     SceneFields,
     describe::DescribeWithSceneName,
     "Jump to scene"},
    {command::RestartScene, "Restart", 11, SceneFields, describe::Plain, "Restart scene"},
    {command::DivertToScene,
     {"Divert To", "Divert"},
     11,
     SceneFields,
     describe::DescribeWithSceneName,
     "Divert to scene"},
    {command::ReturnFromScene, "Return", 11, SceneFields, describe::Plain, "Return from scene"},

    {command::EndPresentation, "End", 10, NoFields, describe::Plain, "End Presentation"},
    {command::RestartPresentation, "Restart", 10, NoFields, describe::Plain, "Restart Presentation"},

    {command::Set, "Set", 21, VariableFields, describe::Set},
    {command::Add, "Add", 21, VariableFields, describe::Add},
    {command::Subtract, "Subtract", 21, VariableFields, describe::Subtract},
    {command::Multiply, "Multiply", 21, VariableFields, describe::Scale, "MULTIPLY"},
    {command::Divide, "Divide", 21, VariableFields, describe::Scale, "DIVIDE"},
    {command::Save, "Save", 21, VariableFields, describe::Save},
    {command::Load, "Load", 21, VariableFields, describe::Load},

    {command::PlaySound, "Play", 22, SoundFields, describe::PlaySound, "", "Sfx"},
    {command::StopSound, "Stop", 22, SoundFields, describe::StopSound, "", "Sfx"},
    {command::SoundVolume, "Volume", 22, SoundFields, describe::SoundVolume, "", "Sfx"},

    {command::DoNothing, {"Do Nothing", "Nothing"}, 13, NoFields, describe::Plain, "Do Nothing"},
    {command::Execute, "Execute", 14, ExecuteFields, describe::Execute},
    {command::PrintScreen, "PrintScreen", 15, PrintScreenFields, describe::PrintScreen},
    {command::RunScript, "Run Script", 16, RunScriptFields, describe::RunScript},
    {command::ChangeMouse, "Change Mouse", 17, ChangeMouseFields, describe::ChangeMouse},
    {command::ShowKeyboard, "Show Keyboard", 18, NoFields, describe::Plain, "Show OnScreen Keyboard"},
    {command::HideKeyboard, "Hide Keyboard", 19, NoFields, describe::Plain, "Hide OnScreen Keyboard"},
    {command::PlayPresentation,
     {"Play Presentation", "Play Pres."},
     20,
     PlayPresentationFields,
     describe::PlayPresentation},

    {command::Trigger, "Fire ", 23, TriggerFields, describe::Trigger},
};
static_assert(std::ranges::is_sorted(Kinds, {}, &CommandKind::code));

constexpr bool HasPlaceForFiles(const CommandKind& kind) {
    const bool namesFile = std::ranges::find(kind.fields, Names::File, &Field::names) != kind.fields.end();
    return namesFile == (*kind.publishFolder != 0);
}
static_assert(std::ranges::all_of(Kinds, HasPlaceForFiles),
              "A kind that names a file has a publishFolder: Sfx for sounds, Media for films, any other for "
              "pictures. No other kind has one.");

static_assert(std::size(Kinds) == 44, "Older programs cannot skip a kind that they do not know. "
                                      "Raise CurrentFileVersion with each new one, and then this number.");

} // namespace

CommandValue CommandFieldInfo::Default() const {
    switch (type) {
    case StoredAs::Text: return WString(text);
    case StoredAs::Double: return number;
    default: return static_cast<int64_t>(number);
    }
}

std::span<const CommandKind> CommandKinds() {
    return Kinds;
}

const CommandKind* FindCommandKind(CommandCode code) {
    if (code.commandClass == command::TriggerClass) code.subKind = 0;
    const auto kind = std::ranges::lower_bound(Kinds, code, {}, &CommandKind::code);
    return kind != std::end(Kinds) && kind->code == code ? kind : nullptr;
}

} // namespace ambrel
