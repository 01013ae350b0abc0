#include "engine/presentation/EditorPrefs.h"

#include "engine/gui/base/Preferences.h"
#include "engine/gui/base/Screen.h"
#include "engine/gui/base/VirtualScreen.h"
#include "engine/host/Registry.h"

#include <algorithm>

namespace ambrel {

namespace {

/// A member with its key in the preference file. `missing` counts when there is no such key.
template <class T>
struct Item {
    T EditorPrefs::*member;
    const char* section;
    const char* key;
    T missing;
};

constexpr Item<int> Numbers[] = {
    {&EditorPrefs::undoLimit, "Editor", "UndoLimit", 16384},
    {&EditorPrefs::defaultCanvasWidth, "Editor", "DefaultCanvasWidth", 800},
    {&EditorPrefs::defaultCanvasHeight, "Editor", "DefaultCanvasHeight", 600},
    {&EditorPrefs::autoSaveTime, "Editor", "AutoSaveTime", 5},
    {&EditorPrefs::numberRecentFiles, "Editor", "NumberRecentFiles", 4},
    {&EditorPrefs::gridX, "Editor", "GridX", 5},
    {&EditorPrefs::gridY, "Editor", "GridY", 5},
    {&EditorPrefs::pathRed, "Editor", "PathRed", 255},
    {&EditorPrefs::pathGreen, "Editor", "PathGreen", 255},
    {&EditorPrefs::pathBlue, "Editor", "PathBlue", 255},
    {&EditorPrefs::pathHighRed, "Editor", "PathHighRed", 255},
    {&EditorPrefs::pathHighGreen, "Editor", "PathHighGreen", 255},
    {&EditorPrefs::pathHighBlue, "Editor", "PathHighBlue", 0},
    {&EditorPrefs::scrollSpeed, "Editor", "ScrollSpeed", 5},
    {&EditorPrefs::mouseAlphaValue, "Editor", "MouseAlphaValue", 255},
    {&EditorPrefs::sliderAlphaValue, "Editor", "SliderAlphaValue", 255},
    {&EditorPrefs::requesterAlphaValue, "Editor", "RequesterAlphaValue", 255},
    {&EditorPrefs::menuAlphaValue, "Editor", "MenuAlphaValue", 255},
};

constexpr Item<bool> Switches[] = {
    {&EditorPrefs::loadLastFile, "Editor", "LoadLastFile", false},
    {&EditorPrefs::defaultPlayFullScreen, "Editor", "DefaultPlayFullScreen", false},
    {&EditorPrefs::defaultMaintainAspect, "Editor", "DefaultMainainAspect", true}, // spelled so in every file
    {&EditorPrefs::defaultUseScreenSizes, "Editor", "DefaultUseScreenSizes", false},
    {&EditorPrefs::showCreateWin, "Editor", "ShowCreateWin", true},
    {&EditorPrefs::autoSave, "Editor", "AutoSave", true},
    {&EditorPrefs::stretchToWindow, "System", "StretchToWindow", false},
    {&EditorPrefs::forceSoftware3D, "Editor", "ForceSoftware3D", false},
    {&EditorPrefs::disable3D, "Editor", "Disable3D", false},
    {&EditorPrefs::disable3DZBuffer, "Editor", "Disable3DZBuffer", false},
    {&EditorPrefs::disable3DTextures, "Editor", "Disable3DTextures", false},
    {&EditorPrefs::disableMedia, "Editor", "DisableMedia", false},
    {&EditorPrefs::disableSound, "Editor", "DisableSound", false},
    {&EditorPrefs::noHardware, "Editor", "NoHardware", false},
    {&EditorPrefs::useGrid, "Editor", "UseGrid", true},
    {&EditorPrefs::showGrid, "Editor", "ShowGrid", true},
    {&EditorPrefs::showBounds, "Editor", "ShowBounds", true},
    {&EditorPrefs::scrollOnBounds, "Editor", "ScrollOnBounds", false},
    {&EditorPrefs::lockBounds, "Editor", "LockBounds", false},
    {&EditorPrefs::hideEndPoints, "Editor", "HideEndPoints", true},
    {&EditorPrefs::usePathShadow, "Editor", "UsePathShadow", false},
    {&EditorPrefs::alphaMouse, "Editor", "AlphaMouse", true},
    {&EditorPrefs::alphaSliders, "Editor", "AlphaSliders", true},
    {&EditorPrefs::alphaRequesters, "Editor", "AlphaRequesters", true},
    {&EditorPrefs::alphaMenus, "Editor", "AlphaMenus", true},
    {&EditorPrefs::useSoftwareMouse, "Editor", "UseSoftwareMouse", false},
    {&EditorPrefs::useHardwareMouse, "Editor", "UseHardwareMouse", true},
    {&EditorPrefs::useSoftwareMouseFullScreen, "Editor", "UseSoftwareMouseFS", false},
    {&EditorPrefs::useHardwareMouseFullScreen, "Editor", "UseHardwareMouseFS", true},
    {&EditorPrefs::drawGUIShadows, "Editor", "DrawGUIShadows", true},
    {&EditorPrefs::drawGUITextures, "Editor", "DrawGUITextures", true},
};

/// Folders, in the settings that all programs share. What is missing lies below the search path.
struct FolderItem {
    WString EditorPrefs::*member;
    const char* name;
    const char* underSearchPath;
};
constexpr FolderItem FolderItems[] = {
    {&EditorPrefs::tempFolder, "TempFolder", nullptr},
    {&EditorPrefs::pictureLoaders, "gfxLoaders", "\\Plugins\\Filters"},
    {&EditorPrefs::plugins3D, "3dPlugins", "\\Plugins\\Ambrel3d"},
    {&EditorPrefs::effects, "Effects", "\\Plugins\\Effects"},
};

/// Fainter than this a control cannot be seen; 0 turns translucency off.
constexpr int FaintestAlpha = 60;
constexpr int EditorPrefs::*Alphas[] = {&EditorPrefs::mouseAlphaValue, &EditorPrefs::sliderAlphaValue,
                                        &EditorPrefs::requesterAlphaValue, &EditorPrefs::menuAlphaValue};

void ReadDisplay(EditorPrefs& prefs) {
    const Preference& file = Preferences();
    if (const Screen* screen = vscreen.GetScreen()) {
        const DisplaySettings& settings = screen->Settings();
        prefs.monitor = settings.monitor;
        prefs.screenWidth = settings.modeWidth;
        prefs.screenHeight = settings.modeHeight;
        prefs.colourDepth = settings.depth;
        prefs.windowed = settings.mode == ScreenMode::Windowed;
        prefs.safeMode = settings.safeMode;
    } else {
        prefs.safeMode = true;
    }
    file.GetItemInt("System", "Monitor", prefs.monitor);
    file.GetItemBool("System", "SafeMode", prefs.safeMode);
    WString text;
    if (file.GetItemString("System", "Resolution", text)) {
        for (int* number : {&prefs.screenWidth, &prefs.screenHeight, &prefs.colourDepth}) {
            if (const int value = text.ToInt(); value > 0) *number = value;
            const size_t end = text.Find(u'x');
            text = end == WString::npos ? WString() : text.Substring(end + 1);
        }
    }
    if (file.GetItemString("System", "Location", text)) {
        prefs.windowed = text.Lowered() == "windowed";
    }
    int buffers = 1;
    file.GetItemInt("System", "Buffers", buffers);
    prefs.doubleBuffered = buffers > 1;
}

} // namespace

void EditorPrefs::Read() {
    const Preference& file = Preferences();
    for (const auto& item : Numbers) {
        this->*item.member = item.missing;
        file.GetItemInt(item.section, item.key, this->*item.member);
    }
    for (const auto& item : Switches) {
        this->*item.member = item.missing;
        file.GetItemBool(item.section, item.key, this->*item.member);
    }
    for (auto alpha : Alphas) {
        if (this->*alpha != 0) this->*alpha = std::max(this->*alpha, FaintestAlpha);
    }
    WString searchPath;
    GetRegistryValue("Search Path", searchPath);
    for (const FolderItem& item : FolderItems) {
        this->*item.member = item.underSearchPath ? searchPath + item.underSearchPath : WString();
        GetRegistryValue(item.name, this->*item.member);
    }
    ReadDisplay(*this);
}

void EditorPrefs::Write() const {
    Preference& file = Preferences();
    for (const auto& item : Numbers) file.SetItemInt(item.section, item.key, this->*item.member);
    for (const auto& item : Switches) file.SetItemBool(item.section, item.key, this->*item.member);
    for (const FolderItem& item : FolderItems) SetRegistryValue(item.name, this->*item.member);
    file.SetItemInt("System", "Monitor", monitor);
    file.SetItemBool("System", "SafeMode", safeMode);
    file.SetItemString("System", "Resolution",
                       WString(screenWidth) + "x" + WString(screenHeight) + "x" + WString(colourDepth));
    file.SetItemString("System", "Location", windowed ? "Windowed" : "Custom");
    file.SetItemInt("System", "Buffers", doubleBuffered ? 2 : 1);
}

} // namespace ambrel
