#include "engine/gui/base/VeltroGUI.h"

#include "engine/display/Bank.h"
#include "engine/gui/base/MessageQueue.h"
#include "engine/gui/base/WindowPlace.h"
#include "engine/gui/base/looks/BitmapCache.h"
#include "engine/gui/base/looks/Preferences.h"
#include "engine/gui/base/screen/DisplayDevices.h"
#include "engine/gui/base/screen/Screen.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/host/log/CriticalError.h"
#include "engine/host/log/Log.h"
#include "engine/host/settings/HostProfile.h"
#include "engine/host/settings/StartOptions.h"
#include "platform/desktop/Desktop.h"

#include <exception>

namespace ambrel {

void SetMousePosition(int x, int y) {
    mouse.x = x;
    mouse.y = y;
}

bool GetMonitorRectAtCursor(Rect& out) {
    platform::Desktop& desktop = platform::Desktop::Current();
    const platform::Point pointer = desktop.PointerPosition();
    for (const platform::Monitor& monitor : desktop.Monitors()) {
        if (!monitor.area.Contains(pointer)) continue;
        out.x = monitor.area.x;
        out.y = monitor.area.y;
        out.SetRight(monitor.area.Right());
        out.SetBottom(monitor.area.Bottom());
        return true;
    }
    return false;
}

namespace VeltroGUI {

namespace {

/// Reads a resolution such as "1024x768x16" (width, height, bits per pixel). Missing or invalid numbers keep
/// their default values.
void ReadResolution(const WString& text, DisplaySettings& settings) {
    if (text[0] == u'x') return;
    int* const parts[] = {&settings.modeWidth, &settings.modeHeight, &settings.depth};
    size_t start = 0;
    for (int* part : parts) {
        const size_t end = text.Find(u'x', start);
        const int value = text.Substring(start, end == WString::npos ? end : end - start).ToInt();
        if (value > 0 && value <= 32767) *part = value;
        if (end == WString::npos) break;
        start = end + 1;
    }
}

ScreenMode ReadMode(const WString& text) {
    const WString name = text.Lowered();
    if (name == u"custom") return ScreenMode::Custom;
    if (name == u"desktop") return ScreenMode::Desktop;
    if (name == u"surface") return ScreenMode::Surfaced;
    return ScreenMode::Windowed;
}

void LogScreen(const Screen& screen, int device) {
    const DisplaySettings& settings = screen.Settings();
    const PixelFormat& format = DisplayFormat();
    const bool known = device >= 0 && device < static_cast<int>(DisplayDevices.size());
    LogPrintfLn("#screen");
    LogPrintfLn("%dx%d, %d bit (%d:%d:%d:%d) - \"%hs\" - %d buffers - monitor %d - %hs", settings.modeWidth,
                settings.modeHeight, format.bitsPerPixel, format.redBits, format.greenBits, format.blueBits,
                format.alphaBits, settings.mode == ScreenMode::Custom ? "Custom" : "Windowed",
                settings.bufferCount, device, known ? DisplayDevices[device].description : WString());
    LogPrintfLn("Pixel Shifts: %d:%d:%d:%d", format.redShift, format.greenShift, format.blueShift,
                format.alphaShift);
    LogPrintfLn("Pixel Masks: %08X:%08X:%08X:%08X", format.redMask, format.greenMask, format.blueMask,
                format.alphaMask);
    LogPrintfLn("#endscreen");
    LogPrintf("   Free Video Memory = %d bytes, Total = %d bytes\n", vscreen.GetFreeVidMem(),
              vscreen.GetTotalVidMem());
    LogPrintf("   Free Non Local Video Memory = %d bytes, Total = %d bytes\n", vscreen.GetFreeNLVidMem(),
              vscreen.GetTotalNLVidMem());
}

void PlaceTree(GObject& object) {
    object.UpdateSurfacePosition();
    for (GObject* child : object.GetChildren()) PlaceTree(*child);
}

void InvalidateVisible(GObject& object) {
    object.Invalidate();
    object.RefreshContent();
    for (size_t i = 0; i < object.GetChildren().size(); ++i) {
        GObject& child = *object.GetChildren()[i];
        if (!child.TestFlags(FLAG_HIDDEN | FLAG_SUPPRESSED)) InvalidateVisible(child);
    }
}

bool RestoreAllSurfaces() {
    const std::vector<GObject*> objects = GObject::All();
    for (GObject* object : objects)
        if (!object->RestoreSurfaces()) return false;
    reloadImages();
    // Load the other picture banks, e.g. those of controls.
    for (Bank* bank : Bank::All())
        if (Bitmap* bitmap = bank->GetBitmap(); bitmap && bitmap->HasLostPixels()) {
            if (!bitmap->RestoreSurfaces()) return false;
            bitmap->Reload();
        }
    return true;
}

} // namespace

bool InitDisplay(platform::Size window) {
    CallTrace trace("VeltroGUI::InitDisplay()");
    const Preference& preferences = Preferences();
    DisplaySettings settings;
    WString text;
    preferences.GetItemString(u"System", u"Resolution", text);
    ReadResolution(text, settings);
    // If the user has not chosen a resolution, the full screen uses 32 bits per pixel. In the editor, it also
    // uses the monitor's current resolution.
    if (text.ToInt() <= 0 || text == UnchosenResolution) {
        settings.depth = 32;
        if (Host().IsEditor()) settings.modeWidth = settings.modeHeight = 0;
    }
    text.Clear();
    preferences.GetItemString(u"System", u"Location", text);
    settings.mode = ReadMode(text);
    // Normally, the player ignores this setting, because it belongs to the editor. Only use it if the player
    // was started with its own preference file.
    if (Host().kind == HostProfile::Kind::FullPlayer && Options().preferenceFile.IsEmpty())
        settings.mode = ScreenMode::Windowed;
    if (const std::optional<bool> fullScreen = WindowPlace::LoadSavedPlace().fullScreen)
        settings.mode = *fullScreen ? ScreenMode::Custom : ScreenMode::Windowed;
    settings.bufferCount = 2;
    preferences.GetItemInt(u"System", u"Buffers", settings.bufferCount);
    preferences.GetItemInt(u"System", u"Monitor", settings.monitor);
    preferences.GetItemBool(u"System", u"SafeMode", settings.safeMode);
    settings.framedWidth = window.width;
    settings.framedHeight = window.height;
    if (settings.mode == ScreenMode::Windowed) {
        settings.modeWidth = window.width;
        settings.modeHeight = window.height;
    }
    settings.screenWidth = settings.modeWidth;
    settings.screenHeight = settings.modeHeight;

    const Screen* screen = vscreen.OpenScreen(settings);
    if (!screen) CriticalAbort("Could not Open Screen");
    LogScreen(*screen, settings.monitor);
    return true;
}

void RedrawAllGObjects() {
    PumpMessages();
    if (Screen* screen = vscreen.GetScreen()) {
        PlaceTree(*screen);
        InvalidateVisible(*screen);
    }
    vscreen.Draw();
}

bool RemakeEverything() {
    CallTrace trace("VeltroGUI::RemakeEverything()");
    try {
        if (!RestoreAllSurfaces()) {
            LogPrintfLn("failed to RestoreAllSurfaces");
            return false;
        }
        const std::vector<GObject*> objects = GObject::All();
        for (GObject* object : objects)
            if (object->GetType() != ObjectType::Screen) PostGUIMessage(object, nullptr, MSG_UPDATEOBJECT);
        for (GObject* object : objects) object->UpdateSurfacePosition();
        PostGUIMessage(vscreen.GetScreen(), nullptr, MSG_SCREENREMADE);
        return true;
    } catch (const std::exception& failure) {
        LogPrintfLn("Exception caught whilst remaking the DD surfaces: %hs", failure.what());
        CriticalAbort("Failed to remake DD surfaces");
    }
}

void ClampWindowPosition(double* x, double* y, double width, double height) {
    const auto clamp = [](double& start, double length, int limit) {
        if (start < 0) start = 0;
        if (limit < start + length) start = limit - length;
    };
    clamp(*x, width, vscreen.GetScreenWidth());
    clamp(*y, height, vscreen.GetScreenHeight());
}

void ClampMenuPosition(double* x, double* y, double width, double height) {
    *x = mouse.x;
    *y = mouse.y;
    ClampWindowPosition(x, y, width, height);
}

} // namespace VeltroGUI

} // namespace ambrel
