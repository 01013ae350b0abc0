#pragma once

#include "platform/SdlDesktop.h"

#include <optional>
#include <utility>

namespace ambrel::platform {

class SdlWindow : public Window {
public:
    SdlWindow(SdlDesktop& desktop, const WindowOptions& options);
    ~SdlWindow() override;

    uint32_t Id() const override { return SDL_GetWindowID(window_); }
    Area Client() const override;
    Area Outer() const override;
    Area Framed() const override { return Logical(framed_); }
    bool IsPlaceKnown() const override;
    void MoveTo(Point position) override;
    void SetSize(Size size) override;
    void SetMinimumSize(Size size) override;
    void Show() override;
    void Hide() override;
    void Raise() override;
    void Minimise() override { SDL_MinimizeWindow(window_); }
    bool IsMinimised() const override { return SDL_GetWindowFlags(window_) & SDL_WINDOW_MINIMIZED; }
    void Maximise(bool maximised) override;
    bool IsMaximised() const override { return state_.maximised; }
    void SetTitle(const std::string& title) override;
    void SetIcon(const Frame& picture) override;
    void SetFramed(bool framed) override;
    void SetTopmost(bool topmost) override;
    void EnterFullScreen(Size size) override;
    void LeaveFullScreen() override;
    bool IsFullScreen() const override { return state_.fullScreen; }
    void CapturePointer(bool captured) override;
    void PlacePointer(Point position) override;
    void SetTextArea(const Area& area) override;
    void Invalidate(const Area& area) override { damage_ = damage_.United(area); }
    bool Present(const Frame& frame, const Area& source, Point target) override;
    Size FineSize() const override;
    bool PresentFine(const Frame& whole) override;
    bool IsPacedByDisplay() const override { return paced_ && quickFrames_ < MostQuickFrames; }

    /// From SDL's window units to logical pixels, cut to the window.
    Point ToLogical(int x, int y) const;
    Area TakeDamage() { return std::exchange(damage_, {}); }
    /// Shows the picture that the window has kept.
    void ShowPicture();
    /// The graphics driver has forgotten the picture.
    void LosePicture();
    /// The desktop may have sized, moved, maximised or covered the window. True when it has another state
    /// now.
    bool FollowDesktop();
    /// Without a window manager, nobody else fits a full screen to its monitor.
    void FollowMonitors();

private:
    /// In window units, whatever it shows.
    Area Place() const;
    bool IsHidden() const { return SDL_GetWindowFlags(window_) & SDL_WINDOW_HIDDEN; }
    Area Logical(const Area& units) const;
    StateOnDesktop AskForState() const;
    void SetFullScreen(bool fullScreen);
    void FollowPlace();
    /// Gives the desktop a moment to put it there.
    bool StandsSoonAt(const Area& place) const;
    /// Where the picture lies in the window, in units of `whole`.
    SDL_FRect PictureArea(Size whole) const;
    SDL_FRect OnWindow(const Area& area) const;
    /// Where the picture that was kept lies now.
    SDL_FRect ShownArea(Size output) const;
    /// Shows no more than has changed; false where everything has to be shown.
    bool ShowPart(const Area& part);
    void WatchPace();
    bool MakeTexture(Size size);
    void ForgetTextures();
    /// The kept picture, halved as often as it still covers the area; `size` becomes its own.
    SDL_Texture* HalvedFor(const SDL_FRect& area, Size& size);
    /// Shows a part of a picture that has `size` as a whole.
    bool ShowFrame(const Frame& frame, const Area& source, Point target, Size size);
    void AwaitState(bool StateOnDesktop::*state, bool wanted, const Area& before);

    SdlDesktop& desktop_;
    SDL_Window* window_ = nullptr;
    /// Some drivers promise to wait for the display and do not. So many frames in a row that came too soon
    /// give them away; the first few only fill the driver's queue.
    static constexpr int MostQuickFrames = 6;

    SDL_Renderer* renderer_ = nullptr;
    SDL_Texture* texture_ = nullptr;
    std::vector<SDL_Texture*> halves_; ///< of the texture, each made from the one before
    Size textureSize_;
    Size textureClient_;          ///< the size of the client area that it was made for
    Size shownSize_;              ///< in real pixels
    std::optional<Size> picture_; ///< that is shown as large as it fits; otherwise it follows the window
    Area damage_;
    Area textArea_;
    std::vector<uint32_t> converted_;
    Area framed_;  ///< in window units
    Area settled_; ///< the same, before its latest changes
    Area covered_; ///< by a full screen that was left, until the desktop has sized the window
    Uint64 framedAt_ = 0;
    StateOnDesktop state_;
    bool coversByHand_ = false; ///< a monitor, as there is no window manager
    bool inMemory_ = false;     ///< that the display server shares; it keeps what was shown
    bool paced_ = false;
    int quickFrames_ = 0;
    Uint64 lastFrame_ = 0;
};

} // namespace ambrel::platform
