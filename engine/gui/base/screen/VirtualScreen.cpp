#include "engine/gui/base/screen/VirtualScreen.h"

#include "engine/display/Bitmap.h"
#include "engine/display/text/TextFormat.h"
#include "engine/display/text/TextMarkup.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/gui/base/ObjectTimer.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/base/input/MouseTracking.h"
#include "engine/gui/base/input/Pointers.h"
#include "engine/gui/base/looks/BitmapCache.h"
#include "engine/gui/base/looks/Preferences.h"
#include "engine/gui/base/screen/Screen.h"
#include "engine/host/log/Log.h"
#include "engine/host/settings/HostProfile.h"

#include <algorithm>
#include <memory>

namespace ambrel {

VirtualScreen vscreen;

double ScaleForCanvas(double width, double height) {
    return std::max(1.0, std::min(width / 800, height / 600));
}

bool VirtualScreen::Initialise() {
    Preferences().SetDefaults();
    TextureSource::Load = [](const WString& name) { return VeltroGUI::loadBitmap(name); };
    return true;
}

bool VirtualScreen::CloseAll() {
    while (count_ > 0) {
        CloseScreen(screens_[count_ - 1]);
        screens_[--count_] = nullptr;
    }
    ClearHotKeys();
    FontList::FreeAll();
    return true;
}

Screen* VirtualScreen::OpenScreen(const DisplaySettings& given, platform::Window* window,
                                  const Rect& target) {
    if (count_ == MaxScreens) return nullptr;
    DisplaySettings settings = given;
    if (settings.screenWidth == 0) settings.screenWidth = settings.modeWidth;
    if (settings.screenHeight == 0) settings.screenHeight = settings.modeHeight;
    auto screen = std::make_unique<Screen>();
    if (window) screen->SetWindow(window);
    screen->SetForeignWindowRectangle(target);
    // Add the screen to the list before opening it, because objects created meanwhile need it.
    screens_[count_] = screen.get();
    if (!screen->Open(settings)) {
        screens_[count_] = nullptr;
        return nullptr;
    }
    ++count_;
    return screen.release();
}

bool VirtualScreen::CloseScreen(Screen* screen) {
    if (!screen) return true;
    screen->Close();
    screen->Hide();
    if (screen->HasTimer()) screen->GetOrCreateTimer().Stop();
    if (GOver == screen) GOver = nullptr;
    QueueObjectForDeletion(screen);
    return true;
}

bool VirtualScreen::ChangeScreen(int index, const DisplaySettings& settings) {
    Screen* screen = GetScreen(index);
    return screen && screen->Change(settings);
}

void VirtualScreen::Draw() {
    const CallTrace trace("VirtualScreen::Draw()", this);
    Screen* screen = GetScreen();
    if (!screen) return;
    if (screen->IsMinimised() && !frameRecorder) return;
    if (PresentationPointer >= 0 && PresentationPointer != CurrentMousePointer())
        VeltroGUI::SetCursor(PresentationPointer);
    // Do not draw if the editor's window is too small to show anything useful.
    const bool tiny = screen->GetWidth() < 300 || screen->GetHeight() < 100;
    if (Host().IsEditor() && screen->Mode() == ScreenMode::Windowed && tiny) return;
    if (const Bitmap* bitmap = screen->GetBitmap(); bitmap && bitmap->HasLostPixels())
        VeltroGUI::RemakeEverything();
    screen->Draw();
    AllowNextMouseMove();
}

Screen* VirtualScreen::GetScreen(int index) const {
    return index >= 0 && index < MaxScreens ? screens_[index] : nullptr;
}

Screen* VirtualScreen::FindScreenByWindow(uint32_t windowId) const {
    for (int i = 0; i < count_; ++i)
        if (const platform::Window* window = screens_[i]->Window(); window && window->Id() == windowId)
            return screens_[i];
    return nullptr;
}

Bitmap* VirtualScreen::GetScreenBitmap(int index) const {
    const Screen* screen = GetScreen(index);
    return screen ? screen->GetBitmap() : nullptr;
}

int VirtualScreen::GetScreenWidth(int index) const {
    const Screen* screen = GetScreen(index);
    return screen ? static_cast<int>(screen->GetWidth()) : 0;
}

int VirtualScreen::GetScreenHeight(int index) const {
    const Screen* screen = GetScreen(index);
    return screen ? static_cast<int>(screen->GetHeight()) : 0;
}

bool VirtualScreen::IsScreenMode(ScreenMode mode) const {
    const Screen* screen = GetScreen();
    return screen && screen->Mode() == mode;
}

bool VirtualScreen::GetVisibleArea(Rect& area, Rect& cut) const {
    area = {static_cast<double>(viewX), static_cast<double>(viewY),
            static_cast<double>(RoundCoordinate(canvasWidth * scaleX)),
            static_cast<double>(RoundCoordinate(canvasHeight * scaleY))};
    cut = {0, 0, 0, 0};
    bool before = false;
    const auto cutOne = [&](double& start, double& length, double& cutStart, double& cutLength, int limit) {
        if (start < 0) {
            cutStart = -start;
            cutLength = start;
            length += start;
            start = 0;
            before = true;
        }
        if (const double over = start + length - limit; over > 0) {
            cutLength -= over;
            length -= over;
        }
    };
    cutOne(area.x, area.width, cut.x, cut.width, GetScreenWidth());
    cutOne(area.y, area.height, cut.y, cut.height, GetScreenHeight());
    return before;
}

int64_t VirtualScreen::GetFreeVidMem() const {
    return GetScreen() ? VideoMemory::AvailableMemory(SurfacePool::Video) : 0;
}
int64_t VirtualScreen::GetTotalVidMem() const {
    return GetScreen() ? VideoMemory::Total(SurfacePool::Video) : 0;
}
int64_t VirtualScreen::GetFreeNLVidMem() const {
    return GetScreen() ? VideoMemory::AvailableMemory(SurfacePool::Agp) : 0;
}
int64_t VirtualScreen::GetTotalNLVidMem() const {
    return GetScreen() ? VideoMemory::Total(SurfacePool::Agp) : 0;
}

} // namespace ambrel
