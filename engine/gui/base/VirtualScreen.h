#pragma once

#include "engine/gui/base/DisplaySettings.h"
#include "engine/host/Geometry.h"

#include <array>
#include <cstdint>

namespace ambrel::platform {
class Window;
}

namespace ambrel {

class Bitmap;
class Screen;

/// The open screens, and which part of the presentation's canvas the main one shows.
class VirtualScreen {
public:
    static constexpr int MaxScreens = 9;

    bool Initialise();
    bool CloseAll();

    /// Null when it could not be opened; the reason stands in the log.
    Screen* OpenScreen(const DisplaySettings& settings, platform::Window* window = nullptr,
                       const Rect& target = {});
    bool CloseScreen(Screen* screen);
    bool ChangeScreen(int index, const DisplaySettings& settings);
    void Draw();

    /// Screen 0 is the main one; null where none is open.
    Screen* GetScreen(int index = 0) const;
    Screen* FindScreenByWindow(uint32_t windowId) const;
    Bitmap* GetScreenBitmap(int index = 0) const;
    int GetScreenWidth(int index = 0) const;
    int GetScreenHeight(int index = 0) const;
    bool IsScreenMode(ScreenMode mode) const;

    /// The part of the canvas that falls on the main screen, and what was cut off. True when something was
    /// cut on the left or at the top.
    bool GetVisibleArea(Rect& area, Rect& cut) const;

    uint32_t GetFreeVidMem(int index = 0) const;
    uint32_t GetTotalVidMem(int index = 0) const;
    uint32_t GetFreeNLVidMem(int index = 0) const;
    uint32_t GetTotalNLVidMem(int index = 0) const;

    /// Origin and zoom of the view on the canvas.
    int viewX = 0;
    int viewY = 0;
    double scaleX = 1;
    double scaleY = 1;
    int canvasWidth = 0;
    int canvasHeight = 0;
    /// The editor shows one scene, not the storyboard.
    bool sceneEditing = false;

private:
    std::array<Screen*, MaxScreens> screens_{};
    int count_ = 0;
};

extern VirtualScreen vscreen;

/// While it is clear, frames are drawn but not shown.
extern bool& PresentFrames;

} // namespace ambrel
