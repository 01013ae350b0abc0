#pragma once

#include "engine/display/PixelFormat.h"
#include "engine/gui/base/DisplaySettings.h"
#include "engine/gui/base/GObject.h"
#include "platform/Clock.h"
#include "platform/Window.h"

#include <memory>
#include <optional>

namespace ambrel {

class Bitmap;
class ScreenEffect;

/// Takes the finished frames of the canvas, for a movie.
class FrameRecorder {
public:
    virtual ~FrameRecorder() = default;
    /// The frame's clip is the canvas. False when the frame could not be written; recording then ends.
    virtual bool AddFrame(Bitmap& frame) = 0;
    /// Shown on the screen but kept out of the frames; may be null.
    virtual GObject* ProgressBar() { return nullptr; }
};

/// The root of everything that is drawn, and the window it is shown in. Everything below it draws into its
/// bitmap; the window gets finished frames.
class Screen : public GObject {
public:
    static constexpr int LeastWidth = 150, LeastHeight = 60;

    Screen();
    ~Screen() override;

    bool Open(const DisplaySettings& settings);
    void Close();
    /// Sets the display up anew. All objects stay.
    bool Change(const DisplaySettings& settings);

    const DisplaySettings& Settings() const { return settings_; }
    ScreenMode Mode() const { return settings_.mode; }
    bool CoversMonitor() const { return Mode() == ScreenMode::Custom || Mode() == ScreenMode::Desktop; }
    platform::Window* Window() const { return window_; }
    /// The program itself has moved its window, for want of room. That is no place to be remembered as long as
    /// its user leaves it there.
    void StandAside();
    bool StandsAside() const;
    /// Nobody sees what would be drawn.
    bool IsMinimised() const { return window_ && window_->IsMinimised(); }
    /// Draws into a window that somebody else owns; before Open, for the surfaced mode.
    void SetWindow(platform::Window* window) { window_ = window; }
    void SetTargetRectangle(const Rect& rectangle) { targetRectangle_ = rectangle; }

    bool RestoreSurfaces() override;
    void Draw() override;
    void Resize(const Rect& placement) override;

    /// On monitors with finer pixels than the screen's, this object's picture uses them. What lies in front
    /// of it keeps its size.
    void ShowFinely(GObject* object) { fine_ = object; }

    /// Makes the finished frame visible.
    void ShowFrame();
    /// Shows an area of the screen's picture as it is.
    bool CopyToWindow(const Rect& area);
    /// When the last frame was shown, and whether showing it waits for the monitor.
    platform::Clock::Duration LastShown() const { return lastShown_; }
    bool IsPacedByDisplay() const { return window_ && window_->IsPacedByDisplay(); }

    void SetBackgroundColour(const Colour& colour);
    const Colour& GetBackgroundColour() const;
    void ClearToBackground();

    /// Paints the ground of the canvas in the next frames; not owned.
    void SetEffect(ScreenEffect* effect) { effect_ = effect; }
    ScreenEffect* GetEffect() const { return effect_; }

private:
    bool SetupDisplay();
    bool OpenWindow();
    bool MakeWindow();
    void DropToWhatFits(platform::Size monitor);
    bool CreateBackground();
    Rect WholeArea() const;
    bool IsStill() const;
    void DrawBackdrop(Bitmap& bitmap);
    Bitmap* MakeFineFrame(Bitmap& bitmap);
    void DrawObjects();
    void DrawDebugText(Bitmap& bitmap);
    void Record(Bitmap& bitmap);
    bool IsTimeToWatch();

    DisplaySettings settings_;
    Rect targetRectangle_;
    bool opensMaximised_ = false; ///< as soon as it has stood in its frame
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

/// The recorder of the movie that is being written, or null.
extern FrameRecorder*& frameRecorder;
/// Texts shown on top of everything; normally empty.
extern WString (&DebugText)[2];
/// The editor's tiled ground around the canvas; a plain colour without it. It goes while the editor plays or
/// prints, and altogether when the user prefers that.
extern bool &ShowBackdrop, &PreferBackdrop;
/// What a new screen is filled with behind all objects.
extern Colour& ScreenBackground;
/// True while Screen::Resize runs.
extern bool& ScreenResizing;

/// A locked bitmap as the platform sees it.
platform::Frame FrameOf(const Bitmap& bitmap);

} // namespace ambrel
