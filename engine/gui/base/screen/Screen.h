#pragma once

#include "engine/display/PixelFormat.h"
#include "engine/gui/base/GObject.h"
#include "engine/gui/base/screen/DisplaySettings.h"
#include "platform/Clock.h"
#include "platform/desktop/Window.h"

#include <memory>
#include <optional>
#include <vector>

namespace ambrel {

class Bitmap;
class ScreenEffect;

/// Receives the finished frames of the canvas while a movie is recorded.
class FrameRecorder {
public:
    virtual ~FrameRecorder() = default;
    /// Adds a frame to the movie. Only the area in the bitmap's clip rectangle is recorded. Returns false if
    /// the frame could not be written; recording then ends.
    virtual bool AddFrame(Bitmap& frame) = 0;
    /// Returns an object that is visible on the screen, but not recorded in the movie. Returns null if there
    /// is none.
    virtual GObject* ProgressBar() { return nullptr; }
};

/// The root of the tree of all objects, and the window that displays them. Objects are drawn into the
/// screen's bitmap. When a frame is complete, this bitmap is copied to the window.
class Screen : public GObject {
public:
    static constexpr int LeastWidth = 150, LeastHeight = 60;

    Screen();
    ~Screen() override;

    bool Open(const DisplaySettings& settings);
    void Close();
    /// Opens the display again with new settings. All objects continue to exist.
    bool Change(const DisplaySettings& settings);

    const DisplaySettings& Settings() const { return settings_; }
    ScreenMode Mode() const { return settings_.mode; }
    bool CoversMonitor() const { return Mode() == ScreenMode::Custom || Mode() == ScreenMode::Desktop; }
    platform::Window* Window() const { return window_; }
    /// Prevents saving the current position of the window in the settings. Must be called after the program
    /// has moved the window itself, because the user has not chosen this position. If the user moves the
    /// window later, the new position is saved.
    void DoNotSaveWindowPosition();
    bool IsWindowPositionUnsaved() const;
    /// True if the window is minimised, so drawing is unnecessary.
    bool IsMinimised() const { return window_ && window_->IsMinimised(); }
    /// Sets a window of another program, into which the screen is drawn. Must be called before Open() with
    /// ScreenMode::Surfaced.
    void SetWindow(platform::Window* window) { window_ = window; }
    void SetForeignWindowRectangle(const Rect& rectangle) { targetRectangle_ = rectangle; }

    bool RestoreSurfaces() override;
    void Draw() override;
    void Resize(const Rect& placement) override;

    /// If the monitor has a higher resolution than the screen's bitmap, displays the picture of this object
    /// in full resolution. Objects in front of it are scaled.
    void ShowInFullResolution(GObject* object) { fine_ = object; }

    /// True if the screen does not have to be drawn, because nothing has changed since the last frame.
    bool IsFrameUnchanged() const;
    /// Draws and displays only this area, and does so immediately. Must only be called if
    /// IsFrameUnchanged() was true before the contents of the area changed. Otherwise, other changes would
    /// not be displayed.
    void DrawArea(const Rect& area);

    /// Displays the finished frame in the window.
    void ShowFrame();
    /// Displays an area of the screen's bitmap in the window.
    bool CopyToWindow(const Rect& area);
    /// Returns the time at which the last frame was displayed.
    platform::Clock::Duration LastFrameTime() const { return lastShown_; }
    bool WaitsForMonitorRefresh() const { return window_ && window_->WaitsForMonitorRefresh(); }

    void SetBackgroundColour(const Colour& colour);
    const Colour& GetBackgroundColour() const;
    void ClearToBackground();

    /// Sets the effect that draws the background of the canvas. The caller keeps ownership.
    void SetBackgroundEffect(ScreenEffect* effect);
    ScreenEffect* GetBackgroundEffect() const { return effect_; }

private:
    bool SetupDisplay();
    bool OpenWindow();
    bool CreateMainWindow();
    void ReduceResolutionToFit(platform::Size monitor);
    bool CreateBackground();
    Rect ScreenBitmapArea() const;
    void DrawCanvasSurroundings(Bitmap& bitmap);
    Bitmap* CreateFullResolutionFrame(Bitmap& bitmap);
    void DrawObjects();
    void DrawDebugText(Bitmap& bitmap);
    void Record(Bitmap& bitmap);
    bool IsPreviewFrameDue();

    DisplaySettings settings_;
    Rect targetRectangle_;
    /// True if the window must be maximised as soon as it is visible.
    bool opensMaximised_ = false;
    std::optional<platform::Point> aside_;
    std::unique_ptr<platform::Window> ownWindow_;
    platform::Window* window_ = nullptr;
    std::unique_ptr<GObject> background_;
    ScreenEffect* effect_ = nullptr;
    GuiRef<> fine_;
    std::unique_ptr<Bitmap> fineFrame_;
    WString shownDebugText_[2];
    platform::Clock::Duration lastShown_{};
    std::chrono::steady_clock::time_point watched_{};
};

/// Receives the frames of the movie that is being recorded. Null if no movie is being recorded.
extern FrameRecorder*& frameRecorder;
/// Texts for debugging, shown in front of everything. Usually empty.
extern WString (&DebugText)[2];
/// `ShowBackdrop` is true while the editor shows a textured background around the scene. It is false while
/// the editor plays or prints. `PreferBackdrop` is the user's preference.
extern bool &ShowBackdrop, &PreferBackdrop;
/// Background colour of new screens.
extern Colour& ScreenBackground;
/// True while Screen::Resize() is running.
extern bool& ScreenResizing;

/// Returns size, format and memory address of a locked bitmap, as the platform code needs them.
platform::Frame ToPlatformFrame(const Bitmap& bitmap);

} // namespace ambrel
