#include "players/common/ProgramApp.h"

#include "engine/actors/SoundChannels.h"
#include "engine/commands/data/DelayedWrites.h"
#include "engine/commands/run/CommandEffects.h"
#include "engine/gui/base/FileRequester.h"
#include "engine/gui/base/Timers.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/base/WindowPlace.h"
#include "engine/gui/base/input/PointerNumbers.h"
#include "engine/gui/base/input/Pointers.h"
#include "engine/gui/base/looks/Preferences.h"
#include "engine/gui/base/screen/Screen.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/gui/graphic/MediaPictures.h"
#include "engine/host/ScopedValue.h"
#include "engine/host/files/FileSearch.h"
#include "engine/host/files/Files.h"
#include "engine/host/files/Folders.h"
#include "engine/host/files/VeltroFile.h"
#include "engine/host/log/CallTrace.h"
#include "engine/host/log/CriticalError.h"
#include "engine/host/log/Log.h"
#include "engine/host/log/Notifier.h"
#include "engine/host/log/RunReport.h"
#include "engine/host/settings/Registry.h"
#include "engine/host/settings/StartOptions.h"
#include "engine/presentation/EditorPrefs.h"
#include "engine/presentation/ScreenOptions.h"
#include "platform/FontFaces.h"
#include "platform/Processes.h"
#include "platform/desktop/Desktop.h"
#include "platform/desktop/MissingDisplay.h"
#include "platform/files/NewFile.h"
#include "platform/files/Paths.h"
#include "players/common/FileBox.h"
#include "players/common/ResolutionChoice.h"
#include "players/common/UnsavedVariables.h"

#include <filesystem>
#include <iostream>
#include <malloc.h>

namespace ambrel {

namespace {

ProgramApp* running = nullptr;

/// Makes the font that is built into the player available, because the computer may have no suitable font.
void UseCarriedFont() {
    constexpr char Font[] = "::RESOURCE:300";
    static std::vector<uint8_t> bytes;
    if (const auto file = OpenFileByName(Font, VeltroFile::Reading)) bytes = file->ReadBlock(file->GetSize());
    platform::SetBuiltInFont(bytes);
}

/// Returns the system's error message if no settings can be written into the folder. Otherwise, returns an
/// empty text.
std::string ReasonForMissingSettings(const std::string& folder) {
    std::error_code error;
    std::filesystem::create_directories(folder, error);
    if (error) return platform::ErrorText(error.value());
    // Without a call of Commit(), the old settings stay unchanged.
    platform::NewFile trial(folder + "settings");
    trial.Write("x", 1);
    return trial.Error() != 0 ? trial.FailureReason() : std::string();
}

} // namespace

ProgramApp::ProgramApp(const HostProfile& profile) : profile_(profile) {
    running = this;
    SetHostProfile(profile);
    RegisterCommandHandlers();
    RegisterMediaPictureLoader();
    UseCarriedFont();
    SetClientHandler(this);
    PlaybackHost::Install(this);
}

ProgramApp::~ProgramApp() {
    CloseSoundDevice();
    ShutDownControls();
    DeleteAllQueuedObjects();
    StoreSettings();
    vscreen.CloseAll();
    if (!SessionEnds && platform::IsUserPresent())
        DelayedWrites::Get().FlushDelayedWrites(
            [unsaved = UnsavedVariables()](const WString& file, const std::string& reason) mutable {
                return unsaved.ChooseFile(file, reason);
            });
    VeltroTimer::StopGlobalTimer();
    DeleteTempFiles();
    if (hasSettings_ && Options().logHeaders) WriteConclusionBlock();
    Preferences().RemoveSettings();
    running = nullptr;
    platform::SetProblemHandler(nullptr);
    platform::SetSuddenEndHandler(nullptr);
    PlaybackHost::Install(nullptr);
    SetClientHandler(nullptr);
}

int ProgramApp::Run(int count, char** arguments) {
    if (const std::optional<int> code = RunAsFileDialog(count, arguments)) return *code;
    ProcessCommandLine(count, arguments);
    if (!Options().answer.IsEmpty()) {
        std::cout << Options().answer.ToUtf8() << std::flush;
        return 0;
    }
    // Return memory blocks of 1 MB or more to the system as soon as they are freed. Otherwise, the C library
    // would keep some of them.
    mallopt(M_MMAP_THRESHOLD, 1 << 20);
    InstallCriticalErrorHandler();
    Notifier::UseDesktopMessageBoxes();
    platform::SetSuddenEndHandler(HandleSuddenEnd);
    platform::SetProblemHandler([](const std::string& text) { LogPrintfLn("%hs", text); });
    TracingEnabled = true;
    const CallTrace trace("ProgramApp::Run()", this);
    if (Options().showVersion) {
        Notifier::Current().Tell("Version Info", profile_.versionText);
        return 0;
    }
    if (!HasWork()) return 0;
    if (!Start()) return 1;
    // The program was told to end while it was starting. Since then, no pictures were loaded, so its windows
    // cannot be shown.
    if (platform::IsEndRequested()) return exitCode_;
    ResetTimerTicks();
    VeltroGUI::SetCursor(pointer::Arrow);
    while (ProgramRunning) MainLoopPass();
    return exitCode_;
}

bool ProgramApp::Start() {
    const CallTrace trace("ProgramApp::Start()", this);
    KeepPreviousLog(profile_.logFile);
    SetLogFile(profile_.logFile);
    if (const std::string reason = platform::ReasonForMissingDisplay(); !reason.empty()) {
        Notifier::Current().Tell("No Display", "There is no desktop to show anything on: " + WString(reason));
        return false;
    }
    if (profile_.keepsStatus && !OpenSettings()) {
        const WString folder = platform::ConfigFolder();
        Notifier::Current().Tell("Settings", "The settings cannot be written into this folder:\n" +
                                                 PathForDisplay(folder) + "\n" +
                                                 ReasonForMissingSettings(NativePath(folder)));
        return false;
    }
    DeleteAbandonedTempFolders(GetTempFolder());
    DeleteAbandonedTempFolders(platform::LargeTemporaryFolder());
    DeleteAbandonedTempFiles();
    InitDefaultSearchFolders();
    if (!plugIns_.LoadRequiredPlugIns(profile_)) return false;
    vscreen.Initialise();
    constexpr int TicksPerSecond = 60;
    VeltroTimer::StartGlobalTimer(TicksPerSecond);
    try {
        if (!VeltroGUI::InitDisplay(InitialWindowSize())) return false;
    } catch (const platform::UnsupportedColourDepth& error) {
        LogPrintfLn("%hs", error.what());
        Notifier::Current().Tell("Color Depth Error",
                                 "The desktop must have a color depth of 16, 24 or 32 bits.\nPlease change "
                                 "this setting, and start the program again.");
        return false;
    }
    InitialiseControls();
    askForFile = ShowOwnFileDialog;
    // The controls of the program do not exist yet, so RunMainLoopPass() must not be called while the user
    // chooses a resolution.
    SetClientHandler(nullptr);
    AskForResolution();
    SetClientHandler(this);
    if (!CreateProgramControls()) return false;
    isRunning_ = true;
    if (profile_.keepsStatus) SetRegistryValue("Status", "Running");
    return true;
}

bool ProgramApp::OpenSettings() {
    Folders& folders = ProgramFolders();
    if (!Options().runPath.IsEmpty()) {
        folders.runPath = Options().runPath;
        folders.runPath.AddBackslash();
    }
    if (!OpenRegistryRoot(0, MakerKey) && !FixRegistrySettings(folders.runPath) && profile_.IsEditor())
        return false;
    if (!DirExists(folders.pluginFolder) && GetRegistryValue("PluginPath", folders.pluginFolder))
        folders.pluginFolder.AddBackslash();
    folders.preferenceFile = Options().preferenceFile.IsEmpty() ? "c:\\ambrel.prf" : Options().preferenceFile;
    LoadPreferences(Preferences(), folders.preferenceFile);
    hasSettings_ = true;
    ReadDebugSettings(Preferences());
    EditorPrefs prefs;
    prefs.Read();
    pointerSettings = PointerSettingsOf(prefs);
    if (Options().logHeaders) LogSystemHeaders();
    firstStart_ = !MayHaveRegistryValue("Status");
    return true;
}

void ProgramApp::StoreSettings() {
    if (const Screen* screen = vscreen.GetScreen()) WindowPlace::Remember(*screen);
    if (!hasSettings_) return;
    Preferences().WriteSettings(ProgramFolders().preferenceFile);
    // Only save this value if the program has really started. Otherwise, the next start would not count as
    // the first one.
    if (isRunning_) SetRegistryValue("Status", "Finished");
}

void ProgramApp::HandleSuddenEnd() {
    LogPrintfLn("the program ends at once");
    SaveOpenWork();
    if (running) running->StoreSettings();
}

bool ProgramApp::RunMainLoopPass() {
    const ScopedValue deeper(depth_, depth_ + 1);
    return DoPendingWork();
}

} // namespace ambrel
