#pragma once

#include "engine/display/PixelFormat.h"
#include "engine/gui/base/DisplaySettings.h"
#include "engine/gui/base/GObject.h"
#include "platform/Window.h"

#include <functional>
#include <memory>
#include <vector>

namespace ambrel {

class Bitmap;
class ScreenEffect;

/// Takes the finished frames of the canvas, for a movie.
class FrameRecorder {
public:
    virtual ~FrameRecorder() = default;
    /// False when the frame could not be written; recording then ends.
    virtual bool AddFrame(Bitmap& frame) = 0;
    /// Shown on the screen but kept out of the frames; may be null.
    virtual GObject* ProgressBar() { return nullptr; }
};

/// The root of everything that is drawn, and the window it is shown in.
class Screen : public GObject {
public:
    Screen();
    ~Screen() override;

    bool Open(const DisplaySettings& settings);
    void Close();
    /// Opens the display anew with other settings. All objects stay.
    bool Change(const DisplaySettings& settings);
    void Activated(bool previous, bool now);

    const DisplaySettings& Settings() const { return settings_; }
    ScreenMode Mode() const { return settings_.mode; }
    const PixelFormat& Format() const { return format_; }
    platform::Window* Window() const { return window_; }
    /// Draws into a window that somebody else owns; before Open, for the surfaced mode.
    void SetWindow(platform::Window* window) { window_ = window; }
    void SetTargetRectangle(const Rect& rectangle) { targetRectangle_ = rectangle; }
    /// Whether the window shows pictures of another size than its own, in a full screen.
    bool IsFullScreen() const { return settings_.mode == ScreenMode::Custom; }

    // GObject
    bool RestoreSurfaces() override;
    void DestroySurfaces() override;
    void Draw() override;
    void Resize(const Rect& placement) override;
    int GetBufferCount() override { return settings_.bufferCount; }
    void AdjustWindow(int x, int y, int width, int height) override;

    /// Makes the finished frame visible.
    void ShowFrame();
    /// Copies an area of the screen's picture to the display; without an area, all of it.
    bool CopyToWindow(const Rect* area = nullptr);
    void UpdateSurface(const Rect& area);

    void SetBackgroundColour(const Colour& colour);
    Colour GetBackgroundColour() const;
    void ClearToBackground();
    /// A work bitmap of at least this size, good for one call.
    Bitmap* GetScratchBitmap(int width, int height);

    /// Painted behind the canvas of the next frames; not owned.
    void SetEffect(ScreenEffect* effect) { effect_ = effect; }
    ScreenEffect* GetEffect() const { return effect_; }

    uint32_t GetTotalVidMem() const;
    uint32_t GetFreeVidMem() const;
    uint32_t GetTotalNLVidMem() const;
    uint32_t GetFreeNLVidMem() const;

private:
    friend class VirtualScreen;

    bool SetupDisplay();
    bool OpenWindow();
    bool CreateBitmap();
    bool CreateBackground();
    void LoadPointers();
    void DropToWhatFits();
    void RestoreWindowPlacement();
    void DrawBackdrop();
    void DrawDebugText();
    void Record();

    DisplaySettings settings_;
    PixelFormat format_;
    Rect targetRectangle_;
    std::unique_ptr<platform::Window> ownWindow_;
    platform::Window* window_ = nullptr;
    std::unique_ptr<GObject> background_;
    std::unique_ptr<Bitmap> scratch_;
    ScreenEffect* effect_ = nullptr;
    int index_ = 0;
    bool open_ = false;
};

/// The recorder of the movie that is being written, or null.
extern FrameRecorder* frameRecorder;
/// Two texts shown on top of everything; normally empty.
extern WString DebugText[2];
/// The editor's tiled ground around the canvas.
struct Backdrop {
    bool wanted = false;
    bool textured = true;
};
extern Backdrop backdrop;
/// True while Screen::Resize runs.
extern bool ScreenResizing;
/// True while Screen::Change opens the display anew.
extern bool ScreenChanging;

} // namespace ambrel
