#include "engine/gui/base/MainLoop.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/base/WindowPlace.h"
#include "engine/gui/base/input/MouseTracking.h"
#include "engine/gui/base/input/PointerNumbers.h"
#include "engine/gui/base/input/Pointers.h"
#include "engine/gui/base/screen/Screen.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/gui/controls/ToolTips.h"
#include "engine/presentation/ScreenOptions.h"
#include "engine/presentation/playing/PlaySession.h"
#include "platform/desktop/Desktop.h"
#include "players/full/FullPlayer.h"

#include <algorithm>
#include <utility>

namespace ambrel {

namespace {

bool IsFullScreen() {
    return !vscreen.IsScreenMode(ScreenMode::Windowed);
}

platform::Window& MainWindow() {
    return *vscreen.GetScreen()->Window();
}

platform::Area Monitor() {
    return platform::Desktop::Current().MonitorOf(MainWindow().OuterArea()).area;
}

} // namespace

/// Changes the window as the new presentation or film requires. If the user has resized the window himself,
/// it keeps its size.
void FullPlayer::AdaptWindowToItem() {
    const Stage stage = item_->GetStage();
    barForbidden_ = stage.hidesBar;
    const bool users = usersFullScreen_.value_or(IsFullScreen());
    const bool isTooLarge =
        !stage.isMedia && !FitsOnMonitor({stage.size.width, stage.size.height + HeightForBar(false)});
    const bool fullScreen = isTooLarge || stage.fullScreen.value_or(users);
    usersFullScreen_ = isTooLarge || stage.fullScreen ? std::optional(users) : std::nullopt;

    DetectUserWindowChange();
    // True if the presentation is larger than the window, and would be shown at a reduced size. The window
    // must then become larger, even if the user has moved it.
    const bool isCutOff =
        !stage.isMedia && (stage.size.width > stage_.width || stage.size.height > stage_.height);
    const bool fits = stage.size.width > 0 && !isSized_ && (!isMoved_ || isCutOff);
    if (fits) stage_ = WindowSizeFor(stage);
    if (fullScreen != IsFullScreen()) SetFullScreen(fullScreen);
    if (fullScreen) {
        WindowPlace::roomBelow = HeightForBar(true);
        AdaptToMonitor();
        return;
    }
    MainWindow().SetWindowFrameVisible(stage.framed);
    if (fits) {
        WindowPlace::roomBelow = HeightForBar(false);
        const platform::Area before = MainWindow().Framed();
        ResizeWindowWithinMonitor(MainWindow(), {stage_.width, stage_.height + WindowPlace::roomBelow},
                                  stage.centred && !isMoved_);
        const platform::Area now = MainWindow().Framed();
        if (now.x != before.x || now.y != before.y) vscreen.GetScreen()->DoNotSaveWindowPosition();
    }
    ResizeScreenToWindow();
    RememberWindowPlacement();
}

/// Returns the size that the window must have for a presentation or film. Films that are larger than the
/// monitor are shown smaller.
platform::Size FullPlayer::WindowSizeFor(const Stage& stage) const {
    if (!stage.isMedia) return stage.size;
    const platform::Area monitor = Monitor();
    // Leave some room for the frame of the window and the panels of the desktop.
    constexpr double Share = 0.9;
    const double scale = std::min({1.0, monitor.width * Share / stage.size.width,
                                   (monitor.height * Share - HeightForBar(false)) / stage.size.height});
    const int least = IsBarVisible() ? PlayControl::PlayBarSize(options_.detailed).width : 0;
    return {std::max(static_cast<int>(stage.size.width * scale), least),
            static_cast<int>(stage.size.height * scale)};
}

void FullPlayer::DetectUserWindowChange() {
    if (IsFullScreen()) return;
    const platform::Area now = MainWindow().Framed();
    // Time in milliseconds after the player has changed the window. During this time, a new position does not
    // count as chosen by the user, because some desktops move the window with a delay. The old size does not
    // count either, because some desktops still report it.
    constexpr int64_t Settling = 500;
    const platform::Size size{now.width, now.height};
    if (FrameStartTime - placedAt_ < Settling) {
        ownPlace_.x = now.x, ownPlace_.y = now.y;
        if (size == sizeBefore_) return;
    }
    isSized_ = isSized_ || size != platform::Size{ownPlace_.width, ownPlace_.height};
    isMoved_ = isMoved_ || now.x != ownPlace_.x || now.y != ownPlace_.y;
}

void FullPlayer::RememberWindowPlacement() {
    sizeBefore_ = {ownPlace_.width, ownPlace_.height};
    ownPlace_ = MainWindow().Framed();
    placedAt_ = FrameStartTime;
}

bool FullPlayer::IsBarVisible() const {
    return barWanted_ && !(barForbidden_ && (PlaySession::Current() || playRequested_));
}

/// Returns the height in pixels that the control bar needs below the picture. Returns 0 if the bar is hidden,
/// or if it is in front of the picture.
int FullPlayer::HeightForBar(bool fullScreen) const {
    return IsBarVisible() && !(fullScreen && IsFilm()) ? PlayControl::PlayBarSize(options_.detailed).height
                                                       : 0;
}

bool FullPlayer::IsFilm() const {
    const Stage stage = item_ ? item_->GetStage() : Stage{};
    return stage.isMedia && stage.size.width > 0;
}

/// Called in each pass of the main loop. If the control bar was shown or hidden, changes the height of the
/// window, so that the picture keeps its size. If the user has resized the window himself, the size of the
/// picture changes instead.
void FullPlayer::ResizeWindowForBar() {
    DetectUserWindowChange();
    const int change = HeightForBar(IsFullScreen()) - WindowPlace::roomBelow;
    if (change == 0) return;
    WindowPlace::roomBelow += change;
    if (IsFullScreen()) {
        AdaptToMonitor();
        return;
    }
    const platform::Area client = MainWindow().ClientArea();
    if (!isSized_) ResizeWindowWithinMonitor(MainWindow(), {client.width, client.height + change});
    ResizeScreenToWindow();
    RememberWindowPlacement();
}

// --- Full screen ---

/// If a film plays on the full screen and the mouse has not moved for three seconds, hides the control bar
/// and the mouse pointer.
void FullPlayer::WatchMouse() {
    constexpr int64_t Rest = 3000;
    const platform::Point place{RoundCoordinate(mouse.x), RoundCoordinate(mouse.y)};
    const bool isWatched = IsFullScreen() && IsFilm() && IsPlaying() && !item_->IsPaused();
    const bool isUsed = MenuObject::OpenMenu() || std::ranges::count(mouse.buttons, true) > 0;
    if (!isWatched || isUsed || std::exchange(mousePlace_, place) != place) mouseMovedAt_ = FrameStartTime;
    const bool hides = FrameStartTime - mouseMovedAt_ > Rest;
    if (bar_ && bar_->IsVisible() == hides) hides ? bar_->Hide() : bar_->Show();
    if (hides) VeltroGUI::HideToolTip();
    if (std::exchange(isPointerHidden_, hides) != hides)
        VeltroGUI::SetCursor(hides ? pointer::None : pointer::Arrow);
}

platform::Size FullPlayer::FullScreenSize() const {
    if (item_ && !item_->GetStage().isMedia) {
        const int barWidth =
            WindowPlace::roomBelow > 0 ? PlayControl::PlayBarSize(options_.detailed).width : 0;
        const platform::Size size = FullScreenSizeFor({vscreen.canvasWidth, vscreen.canvasHeight});
        return {std::max(size.width, barWidth), size.height};
    }
    const platform::Area monitor = Monitor();
    return {monitor.width, monitor.height};
}

void FullPlayer::SetFullScreen(bool fullScreen) {
    DetectUserWindowChange();
    WindowPlace::Remember(*vscreen.GetScreen());
    const int room = HeightForBar(fullScreen);
    if (fullScreen)
        roomInWindow_ = WindowPlace::roomBelow;
    else if (isSized_)
        stage_.height += roomInWindow_ - room;
    WindowPlace::roomBelow = room;
    PlayerApp::SetFullScreen(fullScreen);
    RememberWindowPlacement();
}

void FullPlayer::ScreenResized() {
    PlayerApp::ScreenResized();
    if (item_)
        item_->FitIntoScreenArea(
            {vscreen.GetScreenWidth(), vscreen.GetScreenHeight() - WindowPlace::roomBelow});
    if (bar_) bar_->ScreenResized();
}

} // namespace ambrel
