#include "players/common/ProgramApp.h"

#include "engine/actors/SoundChannels.h"
#include "engine/commands/run/CommandEffects.h"
#include "engine/gui/base/Pointers.h"
#include "engine/gui/base/Preferences.h"
#include "engine/gui/base/Screen.h"
#include "engine/gui/base/Timers.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/base/VirtualScreen.h"
#include "engine/gui/base/WindowPlace.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/gui/graphic/MediaPictures.h"
#include "engine/host/CallTrace.h"
#include "engine/host/CriticalError.h"
#include "engine/host/Files.h"
#include "engine/host/Folders.h"
#include "engine/host/Log.h"
#include "engine/host/Notifier.h"
#include "engine/host/Registry.h"
#include "engine/host/RunReport.h"
#include "engine/host/StartOptions.h"
#include "players/common/ResolutionChoice.h"

namespace ambrel {

ProgramApp::ProgramApp(const HostProfile& profile) : profile_(profile) {
    SetHostProfile(profile);
    InstallCommands();
    InstallMediaPictures();
    SetClientHandler(this);
    PlaybackHost::Install(this);
}

ProgramApp::~ProgramApp() {
    CloseSoundDevice();
    StopControls();
    DeleteAllQueuedObjects();
    if (const Screen* screen = vscreen.GetScreen()) WindowPlace::Remember(*screen);
    vscreen.CloseAll();
    VeltroTimer::StopGlobalTimer();
    DeleteTempFiles();
    if (hasSettings_) CloseSettings();
    PlaybackHost::Install(nullptr);
    SetClientHandler(nullptr);
}

int ProgramApp::Run(int count, char** arguments) {
    InstallCriticalErrorHandler();
    TracingEnabled = true;
    const CallTrace trace("ProgramApp::Run()", this);
    ProcessCommandLine(count, arguments);
    if (Options().showVersion) {
        Notifier::Current().Tell("Version Info", profile_.versionText);
        return 0;
    }
    if (!HasWork()) return 0;
    if (!Start()) return 1;
    ResetTimerTicks();
    VeltroGUI::SetCursor(1);
    while (ProgramRunning) MainLoopPass();
    return exitCode_;
}

bool ProgramApp::Start() {
    const CallTrace trace("ProgramApp::Start()", this);
    if (profile_.keepsStatus)
        OpenSettings();
    else
        SetLogFile(profile_.logFile);
    if (!plugIns_.Bind(profile_)) return false;
    vscreen.Initialise();
    constexpr int TicksPerSecond = 60;
    VeltroTimer::StartGlobalTimer(TicksPerSecond);
    if (!VeltroGUI::InitDisplay()) return false;
    StartControls();
    // The program itself is not there yet.
    SetClientHandler(nullptr);
    AskForResolution();
    SetClientHandler(this);
    return DisplayOpened();
}

void ProgramApp::OpenSettings() {
    hasSettings_ = true;
    KeepPreviousLog(profile_.logFile);
    SetLogFile(profile_.logFile);
    Folders& folders = ProgramFolders();
    if (!Options().runPath.IsEmpty()) {
        folders.runPath = Options().runPath;
        folders.runPath.AddBackslash();
    }
    if (!OpenRegistryRoot(0, MakerKey)) FixRegistrySettings(folders.runPath);
    if (!GetRegistryValue("Search Path", folders.installFolder) || !DirExists(folders.installFolder))
        folders.installFolder = folders.runPath;
    folders.installFolder.AddBackslash();
    if (!DirExists(folders.pluginFolder) && GetRegistryValue("PluginPath", folders.pluginFolder))
        folders.pluginFolder.AddBackslash();
    folders.preferenceFile = Options().preferenceFile.IsEmpty() ? "c:\\ambrel.prf" : Options().preferenceFile;
    LoadPreferences(Preferences(), folders.preferenceFile);
    ReadDebugSettings(Preferences());
    if (Options().logHeaders) LogSystemHeaders();
    WString status;
    firstStart_ = !GetRegistryValue("Status", status);
    SetRegistryValue("Status", "Running");
}

void ProgramApp::CloseSettings() {
    Preferences().WriteSettings(ProgramFolders().preferenceFile);
    Preferences().RemoveSettings();
    if (Options().logHeaders) WriteConclusionBlock();
    SetRegistryValue("Status", "Finished");
}

bool ProgramApp::ClientPass() {
    struct Depth {
        explicit Depth(int& depth) : depth(depth) { ++depth; }
        ~Depth() { --depth; }
        int& depth;
    } const depth(depth_);
    return Serve();
}

} // namespace ambrel
