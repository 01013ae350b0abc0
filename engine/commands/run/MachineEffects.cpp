#include "engine/commands/data/CommandDescriptions.h"
#include "engine/commands/data/PlayState.h"
#include "engine/commands/run/CommandEffects.h"
#include "engine/commands/run/EffectRows.h"
#include "engine/gui/base/input/Pointers.h"
#include "engine/gui/base/screen/Screen.h"
#include "engine/gui/base/screen/ScreenPrinting.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/gui/controls/OnScreenKBObject.h"
#include "engine/host/files/Files.h"
#include "engine/host/log/Log.h"
#include "engine/host/settings/Permission.h"
#include "engine/presentation/playing/PlaySession.h"
#include "platform/desktop/DocumentActions.h"

namespace ambrel {

namespace {

using enum CommandField;

void ReportError(const WString& text) {
    PlayState::Current().ReportError(text);
    LogPrintfLn("ScriptError: %s", text);
}

bool Nothing(const Command&) {
    return false;
}

NamedSounds* Sounds() {
    PlaySession* session = PlaySession::Current();
    return session && !IsSoundDisabled() ? &session->sounds : nullptr;
}

bool PlaySound(const Command& command) {
    const WString file = FileNameOfCommand(command);
    NamedSounds* sounds = Sounds();
    if (sounds && !sounds->Play(file, command.Flag(Loop), command.Real(Volume)))
        ReportError(u"Can not open the sound file\n'" + file.AbbreviatePath(40) + u"'");
    return false;
}

bool StopSound(const Command& command) {
    if (NamedSounds* sounds = Sounds()) sounds->Stop(FileNameOfCommand(command));
    return false;
}

bool SoundVolume(const Command& command) {
    if (NamedSounds* sounds = Sounds()) sounds->SetVolume(FileNameOfCommand(command), command.Real(Volume));
    return false;
}

bool Execute(const Command& command) {
    const WString name = FileNameOfCommand(command, Path, PathVariable);
    const auto action = static_cast<size_t>(command.Number(Action));
    if (!name.IsEmpty() && action < ExecuteActions().size()) {
        const PlaySession* session = PlaySession::Current();
        const WString file = session ? session->presentation.files.Find(name) : name;
        const bool isHere = FileExists(file) || DirExists(file);
        const std::string address = isHere ? "" : platform::ToUrl(name.ToUtf8());
        const std::string target = address.empty() ? NativePath(file) : address;
        const std::string parameters = command.Text(Parameters).ToUtf8();
        if (platform::WouldRunProgram(ExecuteActions()[action], target) &&
            !MayStartProgram(WString::FromUtf8(target + ' ' + parameters)))
            return false;
        if (!platform::RunDocumentAction(ExecuteActions()[action], target, parameters)) {
            LogPrintfLn("No program could open %hs", target);
            return false;
        }
    }
    const Screen* screen = vscreen.GetScreen();
    if (screen && screen->Window()) screen->Window()->Minimise();
    return false;
}

bool PrintScreen(const Command& command) {
    const std::string printer = ChoosePrinter(FindPrinters(), command.Flag(ShowDialog));
    PlaySession* session = PlaySession::Current();
    if (!printer.empty()) PrintMainScreen(printer, session ? session->presentation.files.title : WString());
    if (session) session->IgnoreClicksUntilNow();
    return false;
}

bool ChangeMouse(const Command& command) {
    const auto cursor = static_cast<int>(command.Number(Cursor));
    if (VeltroGUI::SetCursor(cursor)) PresentationPointer = cursor;
    return false;
}

bool ShowKeyboard(const Command&) {
    OnScreenKBObject* keyboard = OnScreenKBObject::Find();
    if (!keyboard) return false;
    keyboard->MoveToCanvasBottom();
    keyboard->Show();
    return false;
}

bool HideKeyboard(const Command&) {
    if (GObject* keyboard = OnScreenKBObject::Find()) keyboard->Hide();
    return false;
}

constexpr EffectRow Rows[] = {
    MakeOutsideEffectRow(command::PlaySound, PlaySound),
    {command::StopSound, StopSound},
    {command::SoundVolume, SoundVolume},
    {command::DoNothing, Nothing},
    MakeOutsideEffectRow(command::Execute, Execute),
    MakeOutsideEffectRow(command::PrintScreen, PrintScreen),
    MakeOutsideEffectRow(command::ChangeMouse, ChangeMouse),
    MakeOutsideEffectRow(command::ShowKeyboard, ShowKeyboard),
    {command::HideKeyboard, HideKeyboard},
};

} // namespace

const std::span<const EffectRow> MachineEffects = Rows;

} // namespace ambrel
