#include "editor/shell/EditorApp.h"

#include "engine/actors/SoundChannels.h"
#include "engine/commands/run/CommandEffects.h"
#include "engine/gui/base/Pointers.h"
#include "engine/gui/base/Screen.h"
#include "engine/gui/base/Timers.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/base/VirtualScreen.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/gui/controls/Notifications.h"
#include "engine/gui/controls/ViewObject.h"
#include "engine/gui/graphic/MediaPictures.h"
#include "engine/host/CallTrace.h"
#include "engine/host/CriticalError.h"
#include "engine/host/Log.h"
#include "engine/host/Notifier.h"
#include "engine/host/StartOptions.h"
#include "engine/presentation/Vision.h"

namespace ambrel {

EditorApp::EditorApp() {
    SetHostProfile(EditorProfile);
    InstallCommands();
    InstallMediaPictures();
    SetClientHandler(this);
    PlaybackHost::Install(this);
}

EditorApp::~EditorApp() {
    editor_.Finit();
    CloseSoundDevice();
    StopControls();
    DeleteAllQueuedObjects();
    vscreen.CloseAll();
    VeltroTimer::StopGlobalTimer();
    PlaybackHost::Install(nullptr);
    SetClientHandler(nullptr);
}

int EditorApp::Run(int count, char** arguments) {
    InstallCriticalErrorHandler();
    TracingEnabled = true;
    const CallTrace trace("EditorApp::Run()", this);
    ProcessCommandLine(count, arguments);
    if (Options().showVersion) {
        Notifier::Current().Tell("Version Info", EditorProfile.versionText);
        return 0;
    }
    if (!Start()) return 1;
    ResetTimerTicks();
    VeltroGUI::SetCursor(1);
    while (ProgramRunning) MainLoopPass();
    return 0;
}

bool EditorApp::Start() {
    SetLogFile(EditorProfile.logFile);
    if (!plugIns_.Bind(EditorProfile)) return false;
    vscreen.Initialise();
    VeltroTimer::StartGlobalTimer(60);
    if (!VeltroGUI::InitDisplay()) return false;
    StartControls();
    return editor_.Init();
}

bool EditorApp::ClientPass() {
    DeleteQueuedObjects();
    if (CloseRequested) return false;
    DoNotifications();
    RunDeferredCalls();
    return true;
}

GObject* EditorApp::View() {
    return editor_.view.get();
}

void EditorApp::CentreView() {
    editor_.view->CenterView();
}

} // namespace ambrel
