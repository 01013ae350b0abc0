#include "players/common/PlayerApp.h"

#include "engine/actors/Placeholder.h"
#include "engine/actors/SoundChannels.h"
#include "engine/display/Bitmap.h"
#include "engine/gui/base/Depths.h"
#include "engine/gui/base/TagList.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/base/WindowPlace.h"
#include "engine/gui/base/input/KeyFocus.h"
#include "engine/gui/base/input/Pointers.h"
#include "engine/gui/base/screen/DisplayDevices.h"
#include "engine/gui/base/screen/Screen.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/gui/controls/requesters/LoadProgress.h"
#include "engine/gui/controls/requesters/Notifications.h"
#include "engine/hardware/InspectHardware.h"
#include "engine/host/files/FileTypes.h"
#include "engine/host/files/Files.h"
#include "engine/host/files/VeltroFile.h"
#include "engine/host/log/CallTrace.h"
#include "engine/host/log/Log.h"
#include "engine/host/log/Notifier.h"
#include "engine/presentation/ScreenOptions.h"
#include "engine/presentation/playing/PlayHooks.h"
#include "engine/presentation/playing/PlaySession.h"
#include "platform/files/Paths.h"

#include <utility>

namespace ambrel {

namespace {

/// Returns the file name as a title for the window. The extensions of presentations and programs are removed.
/// Other names stay complete, e.g. "Version 1.5".
WString TitleWithoutExtension(const WString& file) {
    const bool hasExtension = IsPresentationExtension(file) || file.HasExtension("exe");
    return hasExtension ? TitleOfFile(file) : GetPathFileName(file);
}

} // namespace

PlayerApp::~PlayerApp() {
    presentation_.reset(); // Delete the presentation before the view, because the view contains its objects.
}

bool PlayerApp::CreateProgramControls() {
    CreateView();
    if (profile_.writesHardwareReport) {
        SetHardwareLogFile(u"c:\\hardware.log");
        InspectHardware(false);
    }
    if (guiSettings.attended && !OpenSoundDevice()) LogPrintfLn("DirectSound failed to initialise");
    return Begin();
}

void PlayerApp::CreateView() {
    Screen& screen = *vscreen.GetScreen();
    screen.Window()->SetTitle("loading...");
    view_ = NewObject<ViewObject>(&screen, {tag::X(0), tag::Y(0), tag::Width(screen.GetWidth()),
                                            tag::Height(screen.GetHeight()), tag::Z(depth::Scene),
                                            tag::TakesKeys(true)});
    view_->CenterView();
    view_->AddMessHandler(PlayMessageHook);
    screen.SetFlags(FLAG_TAKESKEYS);
    screen.AddMessHandler(ScreenHook, this);
    screen.AddMessHandler(PlayMessageHook);
    AddKeyHandler(&screen);
    keyboard_ = NewObject<OnScreenKBObject>(&screen);
}

// --- Loading a presentation ---

WString PlayerApp::FindDiscPresentation() {
    for (const char* name : {"data\\menu.vzn", "data\\menu.vzp"}) {
        const WString file = WString(platform::ProgramFolder()) + name;
        if (FileExists(file)) return file;
    }
    return {};
}

std::unique_ptr<Vision> PlayerApp::Load(const WString& name, WString& reason) {
    const CallTrace trace("PlayerApp::Load()");
    auto presentation = std::make_unique<Vision>();
    try {
        const WaitCursorGuard wait;
        LogPrintfLn("Loading %s, current dir is %s", PathForDisplay(name), PathForDisplay(CurrentFolder()));
        presentation->Load(name);
        return presentation;
    } catch (const veltroCancelException&) {
        reason.Clear();
    } catch (const veltroFileException& error) {
        LogPrintfLn("failed to load %s - %hs", PathForDisplay(name), error.what());
        reason = error.what();
    }
    ambrel::ShowLoadProgress(0, 0);
    return nullptr;
}

bool PlayerApp::LoadFile(const WString& name) {
    WString reason;
    presentation_ = Load(name, reason);
    if (!presentation_) {
        ShowLoadFailure(name, reason);
        return false;
    }
    title_ = name == FindDiscPresentation() ? presentation_->files.title : TitleWithoutExtension(name);
    return true;
}

void PlayerApp::ShowLoadFailure(const WString& name, const WString& reason) {
    Notifier::Current().Tell("I/O Error", WString("Can't load specified presentation.\n\"") +
                                              PathForDisplay(name, 40) + "\"\n" + reason);
}

void PlayerApp::OnPropertiesRead(Vision& presentation) {
    vscreen.canvasWidth = presentation.properties.canvasWidth;
    vscreen.canvasHeight = presentation.properties.canvasHeight;
    stage_ = {vscreen.canvasWidth, vscreen.canvasHeight};
    ApplyScreenOptions(presentation.properties, {stage_.width, stage_.height + WindowPlace::roomBelow});
    // Set the size of the screen now. Otherwise, messages that appear while the scenes are loaded would not
    // be centred.
    if (vscreen.IsScreenMode(ScreenMode::Windowed)) ResizeScreenToWindow();
}

bool PlayerApp::AsksPassword(PasswordMode mode) const {
    return mode == PasswordMode::ToPlay || (mode == PasswordMode::ToEdit && profile_.asksPublishPassword);
}

void PlayerApp::OnPasswordRefused(Vision& presentation) {
    presentation.Reset();
    playRequested_ = false;
    // The program may be running without a user. Report the failure by the exit code, because nobody sees a
    // message.
    if (!guiSettings.attended) exitCode_ = 1;
    Quit();
}

// --- Work in each pass of the main loop ---

bool PlayerApp::DoPendingWork() {
    DeleteQueuedObjects();
    if (CloseRequested) return false;
    if (IsOutermostLoopPass()) DoNotifications();
    if (std::exchange(screenChanged_, false)) {
        const bool fullScreen = vscreen.IsScreenMode(ScreenMode::Windowed);
        if (fullScreen) StoreWindowedPictureSize();
        WindowPlace::SaveFullScreenMode(fullScreen);
        SetFullScreen(fullScreen);
    }
    RunDeferredCalls();
    ServeRequests();
    return true;
}

void PlayerApp::ServeRequests() {
    if (!playRequested_ || !IsOutermostLoopPass()) return;
    playRequested_ = false;
    vscreen.GetScreen()->Window()->SetTitle(title_.ToUtf8());
    PlayPresentation(*presentation_);
    Quit();
}

void PlayerApp::Quit() {
    CloseRequested = true;
}

void PlayerApp::PlayPresentation(Vision& presentation) {
    const PresentationProperties& properties = presentation.properties;
    // Use the whole window, because it may be larger than the canvas.
    if (vscreen.IsScreenMode(ScreenMode::Windowed)) ResizeScreenToWindow();
    presentation.Play({.escapeStops = !properties.ignoreEscapeKey,
                       .cursorKeysNavigate = !properties.ignoreCursorKeys,
                       .spaceBarPauses = !properties.ignoreSpaceBar});
}

// --- Size of the screen and position of the picture ---

void PlayerApp::ResizeScreenToWindow() {
    Screen& screen = *vscreen.GetScreen();
    const platform::Area client = screen.Window()->ClientArea();
    screen.Resize({0, 0, double(client.width), double(client.height)});
}

void PlayerApp::StoreWindowedPictureSize() {
    const platform::Area window = vscreen.GetScreen()->Window()->Framed();
    stage_ = {window.width, window.height - WindowPlace::roomBelow};
}

void PlayerApp::AdaptToMonitor() {
    const platform::Size size = FullScreenSize();
    vscreen.GetScreen()->Resize({0, 0, double(size.width), double(size.height)});
}

/// Adapts the display to the canvas size of the presentation: scales the canvas to the window, or changes the
/// size of the picture that is scaled to the full screen. Called when a presentation starts, and when it
/// continues after playing another one.
void PlayerApp::ShowCentredCanvas() {
    if (vscreen.IsScreenMode(ScreenMode::Windowed))
        ResizeView();
    else
        AdaptToMonitor();
}

void PlayerApp::ResizeView() {
    const Screen& screen = *vscreen.GetScreen();
    view_->Resize({COORD_UNSET, COORD_UNSET, screen.GetWidth(), screen.GetHeight() - WindowPlace::roomBelow});
    view_->ShowUnzoomedCanvas(CanvasSize::ScaleToDisplaySize);
}

platform::Size PlayerApp::FullScreenSize() const {
    return presentation_ ? FullScreenSizeFor({vscreen.canvasWidth, vscreen.canvasHeight}) : stage_;
}

void PlayerApp::SetFullScreen(bool fullScreen) {
    const CallTrace trace("PlayerApp::SetFullScreen()", this);
    const Screen& screen = *vscreen.GetScreen();
    DisplaySettings settings = screen.Settings();
    if (PlaySession* session = PlaySession::Current()) session->presentation.LastScenePicture().reset();
    settings.mode = fullScreen ? ScreenMode::Custom : ScreenMode::Windowed;
    const platform::Size size =
        fullScreen ? FullScreenSize() : platform::Size{stage_.width, stage_.height + WindowPlace::roomBelow};
    settings.modeWidth = settings.screenWidth = size.width;
    settings.modeHeight = settings.screenHeight = size.height;
    vscreen.ChangeScreen(0, settings);
}

void PlayerApp::ScreenHook(GObject*, GObject* sender, int message, MessParam p1, MessParam, void* user) {
    PlayerApp& app = *static_cast<PlayerApp*>(user);
    if (message == MSG_SCREENCHANGE && p1 != 0) {
        app.screenChanged_ = true;
    } else if (message == MSG_SCREENCHANGE) {
        app.AdaptToMonitor();
    } else if (message == MSG_RESIZE && sender && sender->GetType() == ObjectType::Screen && app.view_) {
        if (vscreen.IsScreenMode(ScreenMode::Windowed)) app.StoreWindowedPictureSize();
        app.ScreenResized();
        if (app.keyboard_) app.keyboard_->MoveToCanvasBottom();
    }
}

} // namespace ambrel
