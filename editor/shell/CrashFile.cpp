#include "editor/shell/CrashFile.h"

#include "editor/Editor.h"
#include "editor/menus/FileCommands.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/gui/base/Pointers.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/controls/Notifications.h"
#include "engine/host/Files.h"
#include "engine/host/Log.h"
#include "engine/host/VeltroFile.h"
#include "engine/presentation/Vision.h"

namespace ambrel {

namespace {

WString RescueName() {
    return MakeFreeNumberedName("c:\\Rescued.vzn");
}

} // namespace

WString CrashFile() {
    return "c:\\TempABFile.vzn";
}

bool SaveForCrash(const Editor& editor) {
    const CallTrace trace("SaveForCrash()");
    if (!editor.IsModified() || editor.presentationLocked) return false;
    try {
        editor.presentation->Save(editor.files->ownsCrashFile ? CrashFile() : RescueName());
        return true;
    } catch (const veltroFileException& error) {
        LogPrintfLn("the work could not be saved for a crash - %hs", error.what());
        return false;
    }
}

bool IsCrashFile(const WString& name) {
    return NativePath(name) == NativePath(CrashFile());
}

void DeleteCrashFile(const Editor& editor) {
    if (editor.files->ownsCrashFile) DeleteFileForced(CrashFile());
}

void SetCrashFileAside() {
    const WString name = RescueName();
    if (!RenameFile(CrashFile(), name)) return;
    LogPrintfLn("the work of the last run is kept as %s", name);
    PostNotification({.message = "The work of the last run was not opened.\nIt is kept as " + name,
                      .buttons = "Ok",
                      .title = "Ambrel Media Temp File"});
}

void AutoSave::Serve() {
    const bool working = AppActive && BusyCount() == 0 && playback.playing == 0;
    if (!editor_.prefs.autoSave || !editor_.files->ownsCrashFile || !working) return;
    if (lastTime_ == 0) lastTime_ = FrameStartTime;
    constexpr int64_t Minute = 60000;
    const bool due = FrameStartTime - lastTime_ >= editor_.prefs.autoSaveTime * Minute;
    if (!due || mouse.buttons[0] || mouse.buttons[1]) return;
    lastTime_ = FrameStartTime;
    SaveForCrash(editor_);
}

} // namespace ambrel
