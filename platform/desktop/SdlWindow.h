#pragma once

#include "platform/desktop/SdlDesktop.h"

#include <optional>
#include <utility>

namespace ambrel::platform {

class SdlWindow : public Window {
public:
    SdlWindow(SdlDesktop& desktop, const WindowOptions& options);
    ~SdlWindow() override;

    uint32_t Id() const override { return SDL_GetWindowID(window_); }
    Area ClientArea() const override;
    Area OuterArea() const override;
    Area Framed() const override { return ToLogicalArea(framed_); }
    bool IsWindowPositionKnown() const override;
    void MoveTo(Point position) override;
    void SetSize(Size size) override;
    void SetMinimumSize(Size size) override;
    void Show() override;
    void Hide() override;
    void BringWindowToFront() override;
    void Minimise() override { SDL_MinimizeWindow(window_); }
    bool IsMinimised() const override { return SDL_GetWindowFlags(window_) & SDL_WINDOW_MINIMIZED; }
    void Maximise(bool maximised) override;
    bool IsMaximised() const override { return state_.maximised; }
    void SetTitle(const std::string& title) override;
    void SetIcon(const Frame& picture) override;
    void SetWindowFrameVisible(bool framed) override;
    void SetTopmost(bool topmost) override;
    void EnterFullScreen(Size size) override;
    void LeaveFullScreen() override;
    bool IsFullScreen() const override { return state_.fullScreen; }
    void SetPointerPosition(Point position) override;
    void SetTextInputArea(const Area& area) override;
    void Invalidate(const Area& area) override {
        damage_ = damage_.United(area);
        shownSize_ = {};
    }
    bool ShowFrameArea(const Frame& frame, const Area& source, Point target) override;
    Size SizeInRealPixels() const override;
    Size MonitorResolution() const override;
    bool ShowFullResolutionPicture(const Frame& whole) override;
    bool WaitsForMonitorRefresh() const override { return paced_ && quickFrames_ < MostQuickFrames; }

    /// Converts SDL's window units into logical pixels and clamps them to the window.
    Point ToLogical(int x, int y) const;
    Area FetchInvalidArea() { return std::exchange(damage_, {}); }
    /// Shows the stored picture again.
    void ShowStoredPicture();
    /// Requests a Paint event for the whole window, because the graphics driver has lost the picture.
    void RedrawLostPicture();
    /// Reads state and position of the window again, because the window manager may have changed them.
    /// Returns true if the state has changed.
    bool UpdateFromDesktop();
    /// Must be called when a monitor has changed. Desktops then only move windows that are not in full
    /// screen, so this function moves the place to which a full-screen window will return.
    void AdaptFullScreenToMonitor();

private:
    /// Returns position and size in SDL's window units.
    Area AreaInWindowUnits() const;
    bool IsHidden() const { return SDL_GetWindowFlags(window_) & SDL_WINDOW_HIDDEN; }
    Area ToLogicalArea(const Area& units) const;
    StateOnDesktop ReadWindowState() const;
    void SetFullScreen(bool fullScreen);
    /// Makes the window as large as its monitor. Only needed if there is no window manager.
    void CoverWholeMonitor();
    void StoreNormalWindowArea();
    /// Waits briefly until the window manager has moved the window. Returns true if the window is then at
    /// `place`.
    bool WaitForWindowPosition(const Area& place) const;
    /// Returns the area that the picture covers if the window has the size `whole`.
    SDL_FRect PictureArea(Size whole) const;
    SDL_FRect ToWindowArea(const Area& area) const;
    /// Returns the area in which the stored picture is shown, in a window of the size `output`.
    SDL_FRect AreaOfShownPicture(Size output) const;
    /// Returns a rectangle in `part` that contains all pixels of the frame that differ from the stored
    /// picture. `shift` is the position of the frame in the picture.
    Area ChangedPart(const Frame& frame, Point shift, const Area& part) const;
    /// Shows only the part of the picture that has changed. Returns false if the whole picture must be shown.
    bool ShowChangedPart(const Area& part);
    /// Draws a picture that is enlarged by a whole factor. `size` is the size of the picture before it is
    /// enlarged.
    void DrawPictureLargerThanWindow(SDL_Texture* picture, Size size, const SDL_FRect& area);
    void CountQuickFrames();
    bool MakeTexture(Size size);
    void DestroyTextures();
    /// Returns the stored picture or a reduced copy. The copy is halved as often as possible, but is not
    /// smaller than the area. Sets `size` to the size of the result.
    SDL_Texture* HalvedPictureFor(const SDL_FRect& area, Size& size);
    /// Shows a part of a frame. `size` is the size of the whole picture.
    bool ShowFrame(const Frame& frame, const Area& source, Point target, Size size);
    void WaitForWindowState(bool StateOnDesktop::*state, bool wanted, const Area& before);

    SdlDesktop& desktop_;
    SDL_Window* window_ = nullptr;
    /// Some graphics drivers claim to wait for the monitor, but do not. A driver is recognised as one of them
    /// if this number of frames in a row was finished too early. A smaller number proves nothing, because
    /// drivers can collect a few frames without waiting.
    static constexpr int MostQuickFrames = 6;

    SDL_Renderer* renderer_ = nullptr;
    SDL_Texture* texture_ = nullptr;
    std::vector<SDL_Texture*> halves_; ///< reduced copies of texture_, each half the size of the previous
    Size textureSize_;
    Size textureClient_; ///< size of the client area when the texture was created
    /// Size of the window in real pixels when the whole picture was last shown. Empty if the next frame must
    /// be shown as a whole, even if it has not changed.
    Size shownSize_;
    std::optional<Size> picture_; ///< size of a full-screen picture that is scaled to fit
    Area damage_;
    Area textArea_;
    std::vector<uint32_t> converted_;
    /// Position and size of the window, in SDL's window units, when it was last neither maximised nor in full
    /// screen.
    Area framed_;
    /// Earlier value of framed_. It is restored if the window has only changed its size because it was
    /// maximised or went into full screen.
    Area settled_;
    Area covered_; ///< position and size of the window in full screen; stored when it leaves full screen
    Uint64 framedAt_ = 0;
    StateOnDesktop state_;
    /// True if the window is in full screen without a window manager. This program then keeps the window as
    /// large as the monitor.
    bool coversByHand_ = false;
    bool inMemory_ = false; ///< pictures are shown through memory shared with the display server
    bool paced_ = false;
    int quickFrames_ = 0;
    Uint64 lastFrame_ = 0;
};

} // namespace ambrel::platform
