#include "players/full/FullPlayer.h"

#include "engine/gui/base/MainLoop.h"
#include "engine/gui/base/WindowPlace.h"
#include "engine/gui/base/screen/Screen.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/gui/controls/OnScreenKBObject.h"
#include "engine/gui/controls/requesters/RequesterClass.h"
#include "engine/host/files/Files.h"
#include "engine/host/log/Log.h"
#include "engine/host/settings/StartOptions.h"
#include "engine/presentation/playing/PlaySession.h"

#include <algorithm>
#include <iterator>
#include <utility>

namespace ambrel {

namespace {

constexpr char WindowTitle[] = "Ambrel Player 2.65";
constexpr char Untitled[] = "Untitled";
constexpr platform::Size IdleSize{800, 600};

} // namespace

// --- Start and end of the player ---

FullPlayer::~FullPlayer() {
    options_.volume = levels_.volume;
    if (menu_) options_.Write(readOptions_);
}

platform::Size FullPlayer::InitialWindowSize() {
    options_.Read();
    readOptions_ = options_;
    levels_.volume = options_.volume;
    WindowPlace::roomBelow = PlayControl::PlayBarSize(options_.detailed).height;
    return IdleSize;
}

bool FullPlayer::Begin() {
    // Until a file is opened, the window has the size that it had at the end of the last run.
    stage_ = WindowPlace::LoadSavedPlace().SavedWindowSizeOr(IdleSize);
    stage_.height -= WindowPlace::roomBelow;
    WindowPlace::roomBelow = HeightForBar(!vscreen.IsScreenMode(ScreenMode::Windowed));
    menu_ = std::make_unique<PlayMenu>(*this);
    UpdateMenuTicks();

    Screen& screen = *vscreen.GetScreen();
    screen.Window()->SetTitle(WindowTitle);
    screen.SetBackgroundColour(IdleGround);
    screen.AddMessHandler(InputHook, static_cast<FullPlayer*>(this));
    View()->AddMessHandler(InputHook, static_cast<FullPlayer*>(this));
    RememberWindowPlacement();
    if (!Options().fileToOpen.IsEmpty()) {
        // Make the file path absolute, because a presentation changes the current folder.
        requests_.files = {AbsolutePath(Options().fileToOpen)};
        std::ranges::transform(Options().moreFiles, std::back_inserter(requests_.files), AbsolutePath);
        OpenFiles();
    }
    return true;
}

// --- Work in each pass of the main loop ---

void FullPlayer::ServeRequests() {
    // Do nothing while a message box is open or the user must answer another question.
    if (RequesterClass::OpenMessageBoxCount() > 0 || resting_ > 0) return;
    ShowRequestedMenu();
    AskForFile();
    AskForFolder();
    OpenFiles();
    if (std::exchange(requests_.next, false)) ChangeTrack(true);
    if (std::exchange(requests_.previous, false)) ChangeTrack(false);
    StopPlaying();
    SwitchToOpenedItem();
    UpdateBackgroundColour();
    StartPlaying();
    UpdateControlBar();
    WatchMouse();
    QuitIfUnattended();
}

/// Opens the menu if the user has clicked with the right mouse button and the presentation has no action for
/// this.
void FullPlayer::ShowRequestedMenu() {
    PlaySession* session = PlaySession::Current();
    if (!session || !(session->state.events & play::RightUpUnused)) return;
    if (session->state.events & play::RightDownUnused) menu_->Show();
    session->state.events &= ~(play::RightDownUnused | play::RightUpUnused);
}

void FullPlayer::StopPlaying() {
    if (!requests_.stop) return;
    if (item_) item_->Stop();
    requests_.stop = IsPlaying();
}

void FullPlayer::SwitchToOpenedItem() {
    if (!opened_) return;
    if (item_) item_->Stop();
    if (IsPlaying() || !IsOutermostLoopPass()) return;
    item_ = std::move(opened_);
    item_->Enter();
    item_->SetSoundAndSpeed(levels_);
    AdaptWindowToItem();
}

/// Sets the background colour of the window. It is black around films and between two files of a playlist.
void FullPlayer::UpdateBackgroundColour() {
    if (PlaySession::Current()) return; // Scenes have their own background colour.
    const Colour ground =
        IsPlayingOrStarting() || (item_ && item_->GetStage().isMedia) ? Colour() : IdleGround;
    Screen& screen = *vscreen.GetScreen();
    if (screen.GetBackgroundColour() != ground) screen.SetBackgroundColour(ground);
}

void FullPlayer::StartPlaying() {
    if (!playRequested_ || !IsOutermostLoopPass() || opened_) return;
    playRequested_ = false;
    if (item_) item_->Play();
}

void FullPlayer::RequestNextOrRepeat() {
    // The user has stopped the file or opened another one. Therefore, neither repeat the present file nor
    // play the next one of the playlist.
    if (requests_.stop || opened_) return;
    item_->Stop();
    if (playlistMode_)
        requests_.next = true;
    else
        playRequested_ = options_.repeat && !cutShort_;
}

void FullPlayer::OnPlaybackEnd(Vision& presentation) {
    if (presentation.Session()->Depth() == 1) cutShort_ = presentation.State().events & play::Stop;
}

void FullPlayer::UpdateControlBar() {
    ResizeWindowForBar();
    const bool docked = WindowPlace::roomBelow > 0;
    if (bar_) bar_->StoreBarPosition();
    if (bar_ &&
        (!IsBarVisible() || bar_->IsBarDetailed() != options_.detailed || bar_->IsBarDocked() != docked))
        bar_.reset();
    if (!IsBarVisible()) return;
    if (!bar_) {
        bar_.reset(new PlayControl(*this, options_.detailed, docked));
        if (!bar_->Create(vscreen.GetScreen())) {
            LogPrintfLn("unable to create ControlBank");
            bar_.reset();
            barWanted_ = false;
            return;
        }
        if (OnScreenKBObject* keyboard = OnScreenKBObject::Find()) keyboard->MoveToCanvasBottom();
    }
    using enum PlayControl::Light;
    bar_->SetLitButton(!IsPlaying() ? Idle : item_->IsPaused() ? Paused : Playing);
    bar_->EnableButton(PlayCommand::Previous, CanChangeTrack(false));
    bar_->EnableButton(PlayCommand::Next, CanChangeTrack(true));
    bar_->SetTitle(item_ ? item_->Title() : Untitled);
    bar_->ShowPlayingTime(item_ ? static_cast<int64_t>(item_->Time() * 100) : 0, Get(PlayLevel::Position));
}

/// If the program runs without a user, ends it when everything was played. Otherwise, it would never end.
void FullPlayer::QuitIfUnattended() {
    if (!guiSettings.attended && !IsPlayingOrStarting()) Quit();
}

} // namespace ambrel
