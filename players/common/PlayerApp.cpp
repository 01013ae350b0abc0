#include "players/common/PlayerApp.h"

#include "engine/commands/run/CommandEffects.h"
#include "engine/display/Bitmap.h"
#include "engine/gui/base/KeyFocus.h"
#include "engine/gui/base/Pointers.h"
#include "engine/gui/base/Preferences.h"
#include "engine/gui/base/Screen.h"
#include "engine/gui/base/StyleTable.h"
#include "engine/gui/base/TagList.h"
#include "engine/gui/base/Timers.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/base/VirtualScreen.h"
#include "engine/host/CallTrace.h"
#include "engine/host/CriticalError.h"
#include "engine/host/Files.h"
#include "engine/host/Log.h"
#include "engine/host/StartOptions.h"
#include "engine/host/VeltroFile.h"
#include "engine/presentation/PlayHooks.h"
#include "engine/presentation/PlaySession.h"
#include "platform/Desktop.h"

namespace ambrel {

namespace {

constexpr int TicksPerSecond = 60;

void TellUser(platform::Question::Kind kind, const char* title, const WString& text) {
    platform::Desktop::Current().GetDialogs().Tell(kind, title, text.ToUtf8());
}

} // namespace

PlayerApp::PlayerApp(const HostProfile& profile) : profile_(profile) {
    SetHostProfile(profile);
    InstallCommands();
    SetClientHandler(this);
    PlaybackHost::Install(this);
}

PlayerApp::~PlayerApp() {
    presentation_.Reset();
    view_.reset();
    DeleteAllQueuedObjects();
    vscreen.CloseAll();
    VeltroTimer::StopGlobalTimer();
    DeleteTempFiles();
    PlaybackHost::Install(nullptr);
    SetClientHandler(nullptr);
}

int PlayerApp::Run(int count, char** arguments) {
    InstallCriticalErrorHandler();
    TracingEnabled = true;
    if (!Start(count, arguments)) return 1;
    ResetTimerTicks();
    VeltroGUI::SetCursor(1);
    while (ProgramRunning) MainLoopPass();
    return 0;
}

bool PlayerApp::Start(int count, char** arguments) {
    const CallTrace trace("PlayerApp::Start()", this);
    ProcessCommandLine(count, arguments);
    if (Options().showVersion) {
        TellUser(platform::Question::Kind::Note, "Ambrel", profile_.versionText);
        return false;
    }
    SetLogFile(profile_.logFile);
    Preferences().SetDefaults();
    vscreen.Initialise();
    VeltroTimer::StartGlobalTimer(TicksPerSecond);
    return OpenDisplay() && LoadPresentation();
}

bool PlayerApp::OpenDisplay() {
    DrawWhenInactive = true;
    if (!VeltroGUI::InitDisplay()) return false;
    RunStyleScripts();
    SetDefaultGUI();

    Screen& screen = *vscreen.GetScreen();
    screen.Window()->SetTitle("loading...");
    view_ = NewObject<ViewObject>(&screen, {tag::X(0), tag::Y(0), tag::Width(screen.GetWidth()),
                                            tag::Height(screen.GetHeight()), tag::Z(10), tag::TakesKeys(true)});
    view_->CenterView();
    view_->AddMessHandler(PlayMessageHook);
    screen.SetFlags(FLAG_TAKESKEYS);
    screen.AddMessHandler(ScreenHook, this);
    screen.AddMessHandler(PlayMessageHook);
    AddKeyHandler(&screen);
    return true;
}

bool PlayerApp::LoadFile(const WString& name) {
    try {
        const WaitCursorGuard wait;
        LogPrintfLn("Loading %s, current dir is %s", name, CurrentFolder());
        presentation_.Load(name);
    } catch (const veltroFileException& error) {
        LogPrintfLn("failed to load %s - %hs", name, error.what());
        TellUser(platform::Question::Kind::Error, "I/O Error",
                 WString("Can't load specified presentation.\n\"") + name.AbbreviatePath(40) + "\"\n" + error.what());
        return false;
    }
    title_ = GetPathFileName(name);
    title_.RemoveExtension();
    playRequested_ = true;
    return true;
}

bool PlayerApp::ClientPass() {
    ++depth_;
    DeleteQueuedObjects();
    --depth_;
    if (CloseRequested) {
        if (PlaySession* session = PlaySession::Current()) session->state.events |= play::Stop;
        ProgramRunning = false;
        return false;
    }
    if (screenChanged_) ChangeScreen();
    if (playRequested_) {
        playRequested_ = false;
        PlayPresentation();
    }
    if (!screenChanged_) RunDeferredCalls();
    return true;
}

void PlayerApp::PlayPresentation() {
    const PresentationProperties& properties = presentation_.properties;
    Screen& screen = *vscreen.GetScreen();
    screen.Resize({0, 0, double(properties.canvasWidth), double(properties.canvasHeight)});
    view_->Resize({COORD_UNSET, COORD_UNSET, screen.GetWidth(), screen.GetHeight()});
    view_->CenterView();
    if (!properties.hidePlayWindowFrame) screen.Window()->SetTitle(title_.ToUtf8());
    keys.escapeStops = !properties.ignoreEscapeKey;
    keys.cursorKeysNavigate = !properties.ignoreCursorKeys;
    keys.spaceBarPauses = !properties.ignoreSpaceBar;
    presentation_.Play();
    keys = {};
    CloseRequested = true;
}

void PlayerApp::ChangeScreen() {
    screenChanged_ = false;
    Screen& screen = *vscreen.GetScreen();
    DisplaySettings settings = screen.Settings();
    const bool windowed = screen.Mode() == ScreenMode::Windowed;
    settings.mode = windowed ? ScreenMode::Custom : ScreenMode::Windowed;
    settings.screenWidth = presentation_.properties.canvasWidth;
    settings.screenHeight = presentation_.properties.canvasHeight;
    vscreen.ChangeScreen(0, settings);
}

void PlayerApp::ScreenHook(GObject*, GObject* sender, int message, MessParam p1, MessParam, void* user) {
    PlayerApp& app = *static_cast<PlayerApp*>(user);
    if (message == MSG_SCREENCHANGE && p1 != 0) {
        app.presentation_.LastScenePicture().reset();
        app.screenChanged_ = true;
    } else if (message == MSG_RESIZE && sender && sender->GetType() == ObjectType::Screen && app.view_) {
        app.view_->Resize({COORD_UNSET, COORD_UNSET, sender->GetWidth(), sender->GetHeight()});
        app.view_->CenterView();
    }
}

} // namespace ambrel
