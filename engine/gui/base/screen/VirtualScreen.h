#pragma once

#include "engine/gui/base/screen/DisplaySettings.h"
#include "engine/host/Geometry.h"

#include <array>
#include <cstdint>

namespace ambrel::platform {
class Window;
}

namespace ambrel {

class Bitmap;
class Screen;

/// The list of open screens, and the part of the canvas that the main screen shows.
class VirtualScreen {
public:
    static constexpr int MaxScreens = 9;

    bool Initialise();
    bool CloseAll();

    /// Opens a screen. Returns null and writes to the log if that fails.
    Screen* OpenScreen(const DisplaySettings& settings, platform::Window* window = nullptr,
                       const Rect& target = {});
    bool CloseScreen(Screen* screen);
    bool ChangeScreen(int index, const DisplaySettings& settings);
    void Draw();

    /// Returns an open screen, or null if it does not exist. Screen 0 is the main screen.
    Screen* GetScreen(int index = 0) const;
    Screen* FindScreenByWindow(uint32_t windowId) const;
    Bitmap* GetScreenBitmap(int index = 0) const;
    int GetScreenWidth(int index = 0) const;
    int GetScreenHeight(int index = 0) const;
    bool IsScreenMode(ScreenMode mode) const;

    /// Stores the area of the screen that shows the canvas in `area`, and the number of hidden pixels of the
    /// canvas in `cut`: x on the left, y at the top. Width and height are the hidden pixels on both sides
    /// together, as negative numbers. Returns true if pixels are hidden on the left or at the top.
    bool GetVisibleArea(Rect& area, Rect& cut) const;

    int64_t GetFreeVidMem() const;
    int64_t GetTotalVidMem() const;
    int64_t GetFreeNLVidMem() const;
    int64_t GetTotalNLVidMem() const;

    /// Position and zoom of the canvas on the screen
    int viewX = 0;
    int viewY = 0;
    double scaleX = 1;
    double scaleY = 1;
    int canvasWidth = 0;
    int canvasHeight = 0;
    /// True if the editor shows a single scene, false if it shows the overview of all scenes.
    bool sceneEditing = false;

private:
    std::array<Screen*, MaxScreens> screens_{};
    int count_ = 0;
};

extern VirtualScreen vscreen;

/// Returns how much larger new actors and the on-screen keyboard are on a canvas of this size than on the
/// usual one of 800 x 600. They are never smaller.
double ScaleForCanvas(double width, double height);

} // namespace ambrel
