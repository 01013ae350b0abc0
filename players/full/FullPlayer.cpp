#include "players/full/FullPlayer.h"

#include "engine/gui/base/MainLoop.h"
#include "engine/gui/base/Screen.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/base/VirtualScreen.h"
#include "engine/gui/base/WindowPlace.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/gui/controls/RequesterClass.h"
#include "engine/host/Files.h"
#include "engine/host/Log.h"
#include "engine/host/Notifier.h"
#include "engine/host/Registry.h"
#include "engine/host/StartOptions.h"
#include "engine/presentation/PlaySession.h"
#include "engine/presentation/ScreenOptions.h"
#include "platform/Desktop.h"
#include "players/full/PlayFiles.h"

#include <algorithm>
#include <utility>

namespace ambrel {

namespace {

constexpr char WindowTitle[] = "Ambrel Player 2.65";
constexpr char Untitled[] = "Untitled";
constexpr platform::Size IdleSize{800, 600};
const Colour IdleGround(21, 31, 51);

platform::Area MonitorOfWindow() {
    const std::vector<platform::Monitor> monitors = platform::Desktop::Current().Monitors();
    const platform::Area place = vscreen.GetScreen()->Window()->Client();
    const platform::Point centre{place.x + place.width / 2, place.y + place.height / 2};
    const auto found =
        std::ranges::find_if(monitors, [&](const auto& one) { return one.area.Contains(centre); });
    return found == monitors.end() ? monitors.front().area : found->area;
}

/// The playing scene stands still while the user chooses.
class SceneAtRest {
public:
    SceneAtRest() : session_(PlaySession::Current()) {
        if (session_) session_->Suspend();
    }
    ~SceneAtRest() {
        if (session_) session_->Resume();
    }
    SceneAtRest(const SceneAtRest&) = delete;
    SceneAtRest& operator=(const SceneAtRest&) = delete;

private:
    PlaySession* session_;
};

} // namespace

// --- Start and end ---

FullPlayer::~FullPlayer() {
    if (menu_) options_.Write();
}

platform::Size FullPlayer::PlanWindow() {
    options_.Read();
    if (WString hidden; GetRegistryValue("HidePlayControl", hidden)) barForbidden_ = hidden.ToBool();
    barWanted_ = !barForbidden_;
    WindowPlace::roomBelow = barWanted_ ? PlayControl::SizeOf(options_.detailed).height : 0;
    return IdleSize;
}

bool FullPlayer::Begin() {
    // Until something is open, a window has the size that it had the last time.
    DisplaySettings window{.screenWidth = IdleSize.width, .screenHeight = IdleSize.height};
    WindowPlace::Remembered().GiveSize(window);
    stage_ = {window.screenWidth, window.screenHeight - WindowPlace::roomBelow};
    WindowPlace::roomBelow = RoomForBar();
    title_ = Untitled;
    menu_ = std::make_unique<PlayMenu>(*this);
    SetRepeat(options_.repeat);
    SetRandom(options_.random);

    Screen& screen = *vscreen.GetScreen();
    screen.Window()->SetTitle(WindowTitle);
    screen.SetBackgroundColour(IdleGround);
    screen.AddMessHandler(InputHook, static_cast<FullPlayer*>(this));
    View()->AddMessHandler(InputHook, static_cast<FullPlayer*>(this));
    if (!Options().fileToOpen.IsEmpty()) {
        Open(Options().fileToOpen);
        playRequested_ = true;
    }
    return true;
}

// --- A pass ---

void FullPlayer::ServeRequests() {
    // A requester has the user's attention, and the outer pass waits for it.
    if (RequesterClass::OpenCount() > 0) return;
    OfferMenu();
    LoadPending();
    StartPlaying();
    ChangeTrack();
    StopPlaying();
    AskForFile();
    AskForFolder();
    UpdateBar();
    QuitWhenAlone();
}

/// A right click that the presentation did not use.
void FullPlayer::OfferMenu() {
    PlaySession* session = PlaySession::Current();
    if (!session) return;
    uint32_t& events = session->state.events;
    if (events & play::RightUpUnused) menu_->Show();
    events &= ~(play::RightDownUnused | play::RightUpUnused);
}

void FullPlayer::LoadPending() {
    if (pending_.IsEmpty()) return;
    if (PlaySession::Current()) {
        requests_.stop = true;
    } else if (IsOutermostPass()) {
        const WString file = std::exchange(pending_, {});
        if (LoadItem(file))
            unplayable_.clear();
        else
            PassOver(file);
    }
}

/// What was loaded before stays. A list has nobody beside it and goes on by itself, unless nothing in it can
/// be played.
void FullPlayer::PassOver(const WString& file) {
    if (!guiSettings.attended) exitCode_ = 1;
    const bool plays = std::exchange(playRequested_, false);
    if (!playlistMode_) return;
    LogPrintfLn("%s cannot be played and is passed over", file);
    unplayable_.insert(file);
    if (!playlists_.HasOtherThan(unplayable_)) return;
    PlayEntry(playlists_.Next());
    playRequested_ = plays;
}

void FullPlayer::StartPlaying() {
    if (!playRequested_ || !IsOutermostPass() || !pending_.IsEmpty()) return;
    playRequested_ = false;
    if (item_ == Item::Media) {
        media_.Play();
    } else if (item_ == Item::Presentation) {
        cutShort_ = false;
        PlayPresentation();
        presentationTime_ = 0;
        if (requests_.stop) return;
        if (playlistMode_)
            requests_.advance = true;
        else if (options_.repeat && !cutShort_)
            playRequested_ = true;
    }
}

void FullPlayer::ChangeTrack() {
    if (std::exchange(requests_.next, false)) requests_.stop = requests_.advance = true;
    if (!std::exchange(requests_.previous, false)) return;
    if (playlistMode_)
        PlayEntry(playlists_.Previous());
    else
        media_.SeekPercent(0);
}

void FullPlayer::StopPlaying() {
    if (requests_.stop) {
        if (PlaySession* session = PlaySession::Current()) {
            session->state.events |= play::Stop;
            return;
        }
        requests_.stop = false;
        media_.Stop();
        media_.SeekPercent(0);
    }
    if (std::exchange(requests_.advance, false) && playlistMode_) PlayEntry(playlists_.Next());
}

void FullPlayer::AskForFile() {
    if (!std::exchange(requests_.openFile, false)) return;
    const SceneAtRest rest;
    const WString file = FileRequester(
        {.title = "Select Media file", .filters = PlayFileFilters(), .requester = "Player FileName"});
    if (!file.IsEmpty()) Open(file);
}

void FullPlayer::AskForFolder() {
    if (!std::exchange(requests_.openFolder, false)) return;
    const SceneAtRest rest;
    const WString folder =
        FileRequester({.title = "Select Folder", .kind = FileRequest::Folder, .requester = "Player Folder"});
    if (folder.IsEmpty()) return;
    if (std::ranges::any_of(FolderScan(folder + "*.*"), &FolderEntry::isFolder))
        options_.recurseFolders =
            Notifier::Current().Ask("Select Folder", "Play the files of sub-folders too?", {"&Yes", "&No"}) ==
            0;
    playlists_.OpenFolder(folder, options_.recurseFolders);
    playlists_.SetRandom(options_.random);
    playlists_.SetRepeat(options_.repeat);
    playlistMode_ = true;
    pending_ = playlists_.Next().value_or(WString());
}

bool FullPlayer::IsBarSeen() const {
    return barWanted_ && !(barForbidden_ && (PlaySession::Current() || playRequested_));
}

int FullPlayer::RoomForBar() const {
    const bool framed = vscreen.IsScreenMode(ScreenMode::Windowed);
    return framed && IsBarSeen() ? PlayControl::SizeOf(options_.detailed).height : 0;
}

/// The window grows and shrinks with the bar; what it shows keeps its size.
void FullPlayer::MakeRoomForBar() {
    if (RoomForBar() == WindowPlace::roomBelow) return;
    WindowPlace::roomBelow = RoomForBar();
    FitWindowToStage(false);
}

void FullPlayer::UpdateBar() {
    MakeRoomForBar();
    const bool docked = WindowPlace::roomBelow > 0;
    if (bar_ && (!IsBarSeen() || bar_->IsDetailed() != options_.detailed || bar_->IsDocked() != docked))
        bar_.reset();
    if (!IsBarSeen()) return;
    if (!bar_) {
        bar_.reset(new PlayControl(*this, options_.detailed, docked));
        if (!bar_->Create(vscreen.GetScreen())) {
            LogPrintfLn("unable to create ControlBank");
            bar_.reset();
            barWanted_ = false;
            return;
        }
    }
    using enum PlayControl::Light;
    const bool presenting = PlaySession::Current() != nullptr;
    bar_->SetLight(!IsPlaying() ? Idle : playback.paused ? Paused : Playing);
    bar_->SetTitle(title_);
    bar_->SetTime(presenting ? presentationTime_ : media_.GetTime());
    bar_->SetPercent(presenting ? 0 : media_.GetPercent());
}

/// Without a user, a player that has nothing left to do would stay for ever.
void FullPlayer::QuitWhenAlone() {
    if (!guiSettings.attended && !IsPlaying() && !playRequested_ && pending_.IsEmpty()) Quit();
}

// --- Items ---

void FullPlayer::Open(const WString& file) {
    const CallTrace trace("FullPlayer::Open()", this);
    playlistMode_ = GetPlayFileKind(file) == PlayFileKind::Playlist;
    if (!playlistMode_)
        pending_ = file;
    else if (playlists_.OpenFile(file))
        pending_ = playlists_.Next().value_or(WString());
}

void FullPlayer::PlayEntry(const std::optional<WString>& entry) {
    if (!entry) return;
    pending_ = *entry;
    playRequested_ = true;
}

bool FullPlayer::LoadItem(const WString& file) {
    const PlayFileKind kind = GetPlayFileKind(file);
    if (kind == PlayFileKind::Media) return LoadMedia(file);
    if (kind == PlayFileKind::Presentation) {
        if (!LoadFile(file)) return false;
        media_.Close();
        item_ = Item::Presentation;
        vscreen.GetScreen()->SetBackgroundColour(IdleGround);
        return true;
    }
    if (!playlistMode_)
        Notifier::Current().Tell("File Error",
                                 "This file type is not compatible with the\nAmbrel Player.  Please select a "
                                 "media file or\nAmbrel Media File");
    return false;
}

void FullPlayer::TellLoadFailure(const WString& name, const WString& reason) {
    if (!playlistMode_) PlayerApp::TellLoadFailure(name, reason);
}

bool FullPlayer::LoadMedia(const WString& file) {
    if (!media_.Load(file)) {
        if (!playlistMode_)
            Notifier::Current().Tell("Load Error", "Invalid Media Type\n\"" + ShownPath(file, 40) + "\"");
        return false;
    }
    presentation_.Reset();
    barForbidden_ = false;
    WindowPlace::roomBelow = RoomForBar();
    media_.SetLoop(options_.repeat && !playlistMode_);
    item_ = Item::Media;
    title_ = GetPathFileName(file);
    title_.RemoveExtension();
    vscreen.GetScreen()->SetBackgroundColour(Colour()); // around a film it is dark
    MakeStageForPicture();
    return true;
}

void FullPlayer::PropertiesRead(Vision& presentation) {
    barForbidden_ = presentation.properties.hidePlayControl;
    WindowPlace::roomBelow = RoomForBar(); // the window gets its new size at once
    PlayerApp::PropertiesRead(presentation);
}

void FullPlayer::PasswordRefused(Vision& presentation) {
    presentation.Reset();
    item_ = Item::None;
    playRequested_ = false;
}

void FullPlayer::PlayEnded(Vision& presentation) {
    if (&presentation != &presentation_) return;
    cutShort_ = presentation.State().events & play::Stop;
    stage_ = {presentation.properties.canvasWidth, presentation.properties.canvasHeight};
    FitWindowToStage(presentation.properties.centrePlayWindow);
}

// --- The display ---

platform::Size FullPlayer::FullScreenSize() const {
    if (item_ == Item::Presentation) return PlayerApp::FullScreenSize();
    const platform::Area monitor = MonitorOfWindow();
    return {monitor.width, monitor.height};
}

platform::Size FullPlayer::StageForPicture() const {
    const platform::Size picture = media_.PictureSize();
    const platform::Area monitor = MonitorOfWindow();
    const int room = WindowPlace::roomBelow;
    constexpr double Share = 0.9; // the rest is for the window's frame and the desktop's bars
    const double scale = std::min(
        {1.0, monitor.width * Share / picture.width, (monitor.height * Share - room) / picture.height});
    const int least = IsBarSeen() ? PlayControl::SizeOf(options_.detailed).width : 0;
    return {std::max(static_cast<int>(picture.width * scale), least),
            static_cast<int>(picture.height * scale)};
}

void FullPlayer::MakeStageForPicture() {
    const bool hasPicture = media_.PictureSize().width > 0;
    if (hasPicture) stage_ = StageForPicture();
    if (!vscreen.IsScreenMode(ScreenMode::Windowed)) {
        const platform::Size whole = FullScreenSize();
        vscreen.GetScreen()->Resize({0, 0, double(whole.width), double(whole.height)});
        return;
    }
    if (hasPicture) vscreen.GetScreen()->Window()->SetFramed(true);
    FitWindowToStage(false);
}

void FullPlayer::ScreenResized() {
    PlayerApp::ScreenResized();
    media_.FitInto({vscreen.GetScreenWidth(), vscreen.GetScreenHeight() - WindowPlace::roomBelow});
    if (bar_) bar_->ScreenResized();
}

} // namespace ambrel
