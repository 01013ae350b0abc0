#include "editor/shell/EditorApp.h"

#include "editor/menus/FileCommands.h"
#include "editor/scene/Storyboard.h"
#include "editor/scene/UndoHistory.h"
#include "editor/shell/DebugOverlay.h"
#include "editor/shell/EditorModule.h"
#include "editor/shell/Playing.h"
#include "editor/windows/WelcomeWindow.h"
#include "editor/windows/Windows.h"
#include "engine/actors/SoundChannels.h"
#include "engine/gui/base/DisplayDevices.h"
#include "engine/gui/base/Pointers.h"
#include "engine/gui/base/Preferences.h"
#include "engine/gui/base/Screen.h"
#include "engine/gui/base/Timers.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/base/VirtualScreen.h"
#include "engine/gui/base/WindowPlace.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/gui/controls/ViewObject.h"
#include "engine/host/CriticalError.h"
#include "engine/host/Files.h"
#include "engine/host/Log.h"
#include "engine/host/Registry.h"
#include "engine/host/StartOptions.h"
#include "engine/presentation/Vision.h"
#include "platform/Desktop.h"

#include <algorithm>
#include <new>

namespace ambrel {

namespace {

/// Whose history makes room when memory runs out.
UndoHistory* spareMemory = nullptr;

void GiveUpHistory() {
    spareMemory->SetLowMemory();
    if (spareMemory->CalculateUndoMemoryUsage() == 0) throw std::bad_alloc();
    spareMemory->FreeUndoList();
}

/// Until the author has chosen a place for the window, it has room for a scene with the bars around it. The
/// full screen begins with the monitor's own size.
void FitDisplayToMonitor() {
    if (!vscreen.IsScreenMode(ScreenMode::Windowed) || WindowPlace::Remembered()) return;
    const std::vector<platform::Monitor> monitors = platform::Desktop::Current().Monitors();
    if (monitors.empty()) return;
    const platform::Area& monitor = monitors.front().area;
    Preferences().SetItemString("System", "Resolution", DisplayModeText({monitor.width, monitor.height, 32}));
    const int width = std::clamp(monitor.width * 9 / 10, 800, 1280);
    const int height = std::clamp(monitor.height * 9 / 10, 600, 900);
    Screen& screen = *vscreen.GetScreen();
    screen.Window()->SetSize({width, height});
    screen.Window()->MoveTo(
        {monitor.x + (monitor.width - width) / 2, monitor.y + (monitor.height - height) / 2});
    screen.Resize({COORD_UNSET, COORD_UNSET, double(width), double(height)});
}

} // namespace

EditorApp::EditorApp() : ProgramApp(EditorProfile) {}

EditorApp::~EditorApp() {
    SetSaveWorkHook(nullptr);
    std::set_new_handler(nullptr);
    VeltroGUI::SetActivateCallBack(nullptr);
    RemoveDebugOverlay();
    editor_.Finit();
}

bool EditorApp::DisplayOpened() {
    const CallTrace trace("EditorApp::DisplayOpened()", this);
    const WaitCursorGuard wait;
    FitDisplayToMonitor();
    if ((IsFirstStart() || Options().hardwareWizard) && !WelcomeWindow().Run(IsFirstStart())) return false;
    AddEditorModule();
    DeleteAbandonedTempFolders();
    editor_.prefs.Read();
    editor_.properties.ReadDefaults();
    if (WString level; GetRegistryValue("ToolTipLevel", level)) guiSettings.toolTipLevel = level.ToInt();
    if (!editor_.Init()) {
        LogPrintfLn("Failed to initialize Editor");
        return false;
    }
    if (guiSettings.attended && !editor_.prefs.disableSound && !OpenSoundDevice())
        LogPrintfLn("Can't open DirectSound, sounds will be disabled.");
    AddDebugOverlay();
    // Nobody wants the time in the background made up.
    VeltroGUI::SetActivateCallBack([](bool) { ResetTimerTicks(); });
    crashFileFound_ = editor_.crashFile->Find();
    if (!crashFileFound_) ChooseFirstFile();

    SetSaveWorkHook([this] { editor_.crashFile->Save(); });
    spareMemory = editor_.undo.get();
    std::set_new_handler(GiveUpHistory);
    ready_ = true;
    return true;
}

void EditorApp::ChooseFirstFile() {
    WString file = Options().fileToOpen;
    if (file.IsEmpty() && editor_.prefs.loadLastFile) GetRegistryValue("LastFile", file);
    if (file.IsEmpty() || file == "Untitled")
        QueueDeferredCall([this] { CreatePresWindow(editor_); });
    else // the recent files outlive the folder in which the program was started
        editor_.requests.load = IsAbsolutePath(file) ? file : CurrentFolder() + "\\" + file;
}

// --- Loading and playing ---

void EditorApp::SceneRead(VisionChapter& scene) {
    if (!editor_.playing->IsPlaying()) editor_.storyboard->MakeSmallChapterViewsFor(scene, true);
}

GObject* EditorApp::View() {
    return editor_.view.get();
}

void EditorApp::CentreView() {
    editor_.view->CenterView();
}

PlayMode EditorApp::Mode() const {
    return editor_.playing->mode;
}

} // namespace ambrel
