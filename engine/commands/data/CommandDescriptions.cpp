#include "engine/commands/data/CommandDescriptions.h"

#include "engine/commands/data/Command.h"
#include "engine/display/text/TextMarkup.h"
#include "engine/host/Geometry.h"
#include "engine/host/files/Files.h"

namespace ambrel {

namespace {

using enum CommandField;

constexpr const char* CursorNameTable[] = {"Hidden",
                                           "Normal",
                                           "Sleep",
                                           "Text",
                                           "ResizeV",
                                           "ResizeH",
                                           "ResizeD1",
                                           "ResizeD2",
                                           "Resize All",
                                           "Circle",
                                           "ColourPicker",
                                           "Magnifier",
                                           "Rotate Bottom/Right",
                                           "Rotate Bottom/Left",
                                           "Rotate Top/Left",
                                           "Rotate Top/Right",
                                           "Rotate 3D",
                                           "Rotate X",
                                           "Rotate Y",
                                           "Rotate Z",
                                           "Hand 1",
                                           "Hand 2",
                                           "Hand 3",
                                           "Hand 4",
                                           "Hand 5",
                                           "Sleep2",
                                           "Precision",
                                           "Unavailable",
                                           "Pen"};

constexpr const char* ExecuteActionTable[] = {"edit", "explore", "open", "print", "properties"};

WString Quoted(const WString& text) {
    return u"\"" + text + u"\"";
}
WString Yellow(const WString& text) {
    return u"|Cffff00 " + text + u"|Cffffff";
}
WString OrUnknown(const WString& text) {
    return text.IsEmpty() ? WString(u"???") : text;
}
/// Returns a name for a description. Characters that would count as formatting codes are escaped.
WString Name(const Command& command, CommandField field) {
    return PlainTextToMarkup(command.Text(field));
}
WString File(const Command& command, CommandField field, int length) {
    const WString name = command.Text(field).AbbreviatePath(length);
    // A file path with a drive, e.g. "c:", is shown with backslashes, others with slashes.
    WString drive;
    return PlainTextToMarkup(name.GetDrive(drive) ? name : WithSlashes(name));
}
WString Target(const Command& command) {
    return OrUnknown(Name(command, VariableName));
}
WString Source(const Command& command) {
    return Name(command, SourceVariable);
}

WString DataFile(const Command& command) {
    return command.Text(FileName).IsEmpty() ? WString(u"(None)") : File(command, FileName, 26);
}

// Returns the word for this amount: `one` or `more`.
const char* Plural(double amount, const char* one, const char* more) {
    return amount < 1 || NearlyEqual(amount, 1) ? one : more;
}

WString SoundText(const Command& command, const char* what) {
    return WString(what) + OrUnknown(File(command, FileName, 30)) + u" (" + WString(command.Real(Volume)) +
           u") ";
}

} // namespace

std::span<const char* const> CursorNames() {
    return CursorNameTable;
}
std::span<const char* const> ExecuteActions() {
    return ExecuteActionTable;
}

bool HasSourceVariable(const Command& command) {
    return !Source(command).IsEmpty() && Source(command) != u"(From TextBox)";
}

namespace describe {

WString Plain(const Command& command) {
    return command.Kind().wording;
}
WString DescribeWithActorName(const Command& command) {
    return Name(command, ActorName) + command.Kind().wording;
}
WString DescribeWithSceneName(const Command& command) {
    return WString(command.Kind().wording) + u" |Cffaaff" + OrUnknown(Name(command, SceneName));
}

WString Wait(const Command& command) {
    const double amount = command.Real(Amount);
    const WString variable = Name(command, VariableName);
    const char* unit =
        command.Flag(InFrames) ? Plural(amount, " Frame", " Frames") : Plural(amount, " Second", " Seconds");
    if (!variable.IsEmpty() && !command.Flag(InFrames)) unit = " Seconds";
    return Name(command, ActorName) + u".Wait " + (variable.IsEmpty() ? WString(amount) : Quoted(variable)) +
           unit;
}

WString Effect(const Command& command) {
    if (!command.Flag(Configured)) return Name(command, ActorName) + u"|Caa0000???";
    const WString& caption = command.Text(Caption);
    return Name(command, ActorName) + (caption.IsEmpty() ? WString(u"|Caa0000????") : caption);
}

WString ChangeText(const Command& command) {
    const WString variable = Name(command, VariableName);
    return Name(command, ActorName) + u".ChangeText " +
           (variable.IsEmpty() ? Quoted(command.Text(NewText)) : u"|C00FF00" + variable + u"|CFFFFFF");
}

WString ChangeImage(const Command& command) {
    return Name(command, ActorName) + u".ChangeImage " + Quoted(u" " + File(command, ImageFile, 26));
}

WString EditText(const Command& command) {
    WString text = Name(command, ActorName) + u".EditText";
    if (command.Flag(MultiLine)) text += u",ml";
    if (command.Flag(Numeric)) text += u",num";
    if (const auto most = static_cast<uint32_t>(command.Number(MaxChars)))
        text += u",max(" + WString(static_cast<int64_t>(most)) + u")";
    const int64_t alignment = command.Number(Alignment);
    text += alignment == 0 ? u",l," : alignment == 1 ? u",r," : u",c,";
    const WString variable = Name(command, VariableName);
    return text + (variable.IsEmpty() ? WString(u"(no variable)") : variable);
}

WString ChangePath(const Command& command) {
    WString text = Name(command, ActorName) + command.Kind().wording;
    text += command.Flag(Relative) ? u"Relative " : u"Absolute ";
    for (const CommandField axis : {XVariable, YVariable, ZVariable}) {
        const WString variable = Name(command, axis);
        text += variable.IsEmpty() ? WString(u"Unchanged") : variable;
        if (axis != ZVariable) text += u',';
    }
    return text;
}

WString Set(const Command& command) {
    const WString head = u"Set" + Yellow(Target(command)) + u" to";
    return HasSourceVariable(command)
               ? head + u" variable " + u"|Cffff00" + Quoted(Source(command)) + u"|Cffffff"
               : head + Yellow(Name(command, ValueText));
}

WString Add(const Command& command) {
    const WString tail = u"|Cffffff to" + Yellow(Target(command));
    return HasSourceVariable(command) ? u"ADD variable |Cffff00 |Cffff00 " + Quoted(Source(command)) + tail
                                      : u"ADD |Cffff00" + Name(command, ValueText) + tail;
}

WString Subtract(const Command& command) {
    const WString tail = u"|Cffffff from" + Yellow(Target(command));
    return HasSourceVariable(command) ? u"SUBTRACT variable |Cffff00 " + Quoted(Source(command)) + tail
                                      : u"SUBTRACT |Cffff00" + Name(command, ValueText) + tail;
}

WString Scale(const Command& command) {
    const WString head = WString(command.Kind().wording) + u" |Cffff00";
    return HasSourceVariable(command)
               ? head + u" " + Quoted(Target(command)) + u"|Cffffff by variable" + Yellow(Source(command))
               : head + Target(command) + u"|Cffffff by" + Yellow(Name(command, ValueText));
}

WString Save(const Command& command) {
    return HasSourceVariable(command)
               ? u"SAVE variable |Cffff00 " + Quoted(Target(command)) + u"|Cffffff to variable " +
                     Yellow(Source(command))
               : u"SAVE variable |Cffff00" + Target(command) + u"|Cffffff to" + Yellow(DataFile(command));
}

WString Load(const Command& command) {
    return HasSourceVariable(command)
               ? u"LOAD variable |Cffff00 " + Quoted(Target(command)) + u"|Cffffff from" +
                     Yellow(Source(command))
               : u"LOAD variable |Cffff00" + Target(command) + u"|Cffffff from" + Yellow(DataFile(command));
}

WString PlaySound(const Command& command) {
    return SoundText(command, "Play Sound ") + (command.Flag(Loop) ? u"Loop" : u"");
}
WString StopSound(const Command& command) {
    return SoundText(command, "Stop Sound ");
}
WString SoundVolume(const Command& command) {
    return u"Set Sound Volume to " + WString(command.Real(Volume));
}

WString Execute(const Command& command) {
    const auto action = static_cast<size_t>(command.Number(Action));
    const int64_t window = command.Number(WindowMode);
    return WString(action < ExecuteActions().size() ? ExecuteActions()[action] : "???") + u" " +
           File(command, Path, 30) + u" " + File(command, Parameters, 30) +
           (window == 1   ? u", Min"
            : window == 3 ? u", Max"
                          : u"");
}

WString PrintScreen(const Command& command) {
    return command.Flag(ShowDialog) ? u"PrintScreen with Dialog" : u"PrintScreen without Dialog";
}

WString RunScript(const Command& command) {
    return u"RunScript  " + Quoted(Name(command, ScriptName));
}

WString ChangeMouse(const Command& command) {
    const auto cursor = static_cast<size_t>(command.Number(Cursor));
    return u"ChangeMouse  " + Quoted(cursor < CursorNames().size() ? CursorNames()[cursor] : "???");
}

WString PlayPresentation(const Command& command) {
    const WString variable = Name(command, FileVariable);
    return u"Play Pres " +
           (variable.IsEmpty() ? File(command, FileName, 26) : u" from variable " + Quoted(variable));
}

WString Trigger(const Command& command) {
    return u"Fire Trigger " + WString(static_cast<int32_t>(command.Number(TriggerNumber)));
}

} // namespace describe

} // namespace ambrel
