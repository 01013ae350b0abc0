#include "engine/presentation/EditorPrefs.h"

#include "engine/gui/base/looks/Preferences.h"
#include "engine/gui/base/screen/DisplayDevices.h"
#include "engine/gui/base/screen/Screen.h"
#include "engine/gui/base/screen/VirtualScreen.h"

#include <algorithm>

namespace ambrel {

namespace {

/// Connects a member of EditorPrefs with the name under which it is stored in the preference file.
template <class T>
struct Item {
    T EditorPrefs::*member;
    const char* key;
};
constexpr char Section[] = "Editor";

constexpr Item<int> Numbers[] = {
    {&EditorPrefs::undoLimit, "UndoLimit"},
    {&EditorPrefs::autoSaveTime, "AutoSaveTime"},
    {&EditorPrefs::numberRecentFiles, "NumberRecentFiles"},
    {&EditorPrefs::gridX, "GridX"},
    {&EditorPrefs::gridY, "GridY"},
    {&EditorPrefs::pathRed, "PathRed"},
    {&EditorPrefs::pathGreen, "PathGreen"},
    {&EditorPrefs::pathBlue, "PathBlue"},
    {&EditorPrefs::pathHighRed, "PathHighRed"},
    {&EditorPrefs::pathHighGreen, "PathHighGreen"},
    {&EditorPrefs::pathHighBlue, "PathHighBlue"},
    {&EditorPrefs::scrollSpeed, "ScrollSpeed"},
    {&EditorPrefs::mouseAlphaValue, "MouseAlphaValue"},
    {&EditorPrefs::sliderAlphaValue, "SliderAlphaValue"},
    {&EditorPrefs::requesterAlphaValue, "RequesterAlphaValue"},
    {&EditorPrefs::menuAlphaValue, "MenuAlphaValue"},
};

constexpr Item<bool> Switches[] = {
    {&EditorPrefs::loadLastFile, "LoadLastFile"},
    {&EditorPrefs::showCreateWin, "ShowCreateWin"},
    {&EditorPrefs::autoSave, "AutoSave"},
    {&EditorPrefs::disable3D, "Disable3D"},
    {&EditorPrefs::disable3DTextures, "Disable3DTextures"},
    {&EditorPrefs::disableMedia, "DisableMedia"},
    {&EditorPrefs::disableSound, "DisableSound"},
    {&EditorPrefs::useGrid, "UseGrid"},
    {&EditorPrefs::showGrid, "ShowGrid"},
    {&EditorPrefs::showBounds, "ShowBounds"},
    {&EditorPrefs::scrollOnBounds, "ScrollOnBounds"},
    {&EditorPrefs::lockBounds, "LockBounds"},
    {&EditorPrefs::hideEndPoints, "HideEndPoints"},
    {&EditorPrefs::usePathShadow, "UsePathShadow"},
    {&EditorPrefs::alphaMouse, "AlphaMouse"},
    {&EditorPrefs::alphaSliders, "AlphaSliders"},
    {&EditorPrefs::alphaRequesters, "AlphaRequesters"},
    {&EditorPrefs::alphaMenus, "AlphaMenus"},
    {&EditorPrefs::useSoftwareMouse, "UseSoftwareMouse"},
    {&EditorPrefs::useHardwareMouse, "UseHardwareMouse"},
    {&EditorPrefs::useSoftwareMouseFullScreen, "UseSoftwareMouseFS"},
    {&EditorPrefs::useHardwareMouseFullScreen, "UseHardwareMouseFS"},
    {&EditorPrefs::drawGUIShadows, "DrawGUIShadows"},
    {&EditorPrefs::drawGUITextures, "DrawGUITextures"},
};

/// Lowest opacity of controls. With lower values, they would be almost invisible. Exception: 0 means opaque.
constexpr int FaintestAlpha = 60;
constexpr int EditorPrefs::*Alphas[] = {&EditorPrefs::mouseAlphaValue, &EditorPrefs::sliderAlphaValue,
                                        &EditorPrefs::requesterAlphaValue, &EditorPrefs::menuAlphaValue};

void ReadDisplay(EditorPrefs& prefs) {
    const Preference& file = Preferences();
    if (const Screen* screen = vscreen.GetScreen()) {
        const DisplaySettings& settings = screen->Settings();
        prefs.monitor = settings.monitor;
        prefs.colourDepth = settings.depth;
        prefs.windowed = settings.mode == ScreenMode::Windowed;
        prefs.safeMode = settings.safeMode;
    }
    file.GetItemInt("System", "Monitor", prefs.monitor);
    file.GetItemBool("System", "SafeMode", prefs.safeMode);
    WString text;
    if (file.GetItemString("System", "Resolution", text) && text != UnchosenResolution) {
        for (int* number : {&prefs.screenWidth, &prefs.screenHeight, &prefs.colourDepth}) {
            if (const int value = text.ToInt(); value > 0) *number = value;
            const size_t end = text.Find(u'x');
            text = end == WString::npos ? WString() : text.Substring(end + 1);
        }
    }
    if (file.GetItemString("System", "Location", text)) {
        prefs.windowed = text.Lowered() == "windowed";
    }
    if (int buffers = 0; file.GetItemInt("System", "Buffers", buffers)) prefs.doubleBuffered = buffers > 1;
}

} // namespace

void EditorPrefs::Read() {
    *this = {};
    const Preference& file = Preferences();
    for (const auto& [member, key] : Numbers) file.GetItemInt(Section, key, this->*member);
    for (const auto& [member, key] : Switches) file.GetItemBool(Section, key, this->*member);
    for (auto alpha : Alphas) {
        if (this->*alpha != 0) this->*alpha = std::max(this->*alpha, FaintestAlpha);
    }
    ReadDisplay(*this);
}

void EditorPrefs::Write() const {
    // The preferences that this program has last read or saved. Only values that differ from them are
    // written, because another running editor may have changed the other values in the file.
    EditorPrefs before;
    before.Read();
    Preference& file = Preferences();
    for (const auto& [member, key] : Numbers)
        if (this->*member != before.*member) file.SetItemInt(Section, key, this->*member);
    for (const auto& [member, key] : Switches)
        if (this->*member != before.*member) file.SetItemBool(Section, key, this->*member);
    if (monitor != before.monitor) file.SetItemInt("System", "Monitor", monitor);
    if (safeMode != before.safeMode) file.SetItemBool("System", "SafeMode", safeMode);
    WString size = UnchosenResolution, present;
    if (screenWidth > 0) size = DisplayModeText({screenWidth, screenHeight, colourDepth});
    // In the file, the text "800x600x16" means that the user has not chosen a resolution. If he has really
    // chosen this one, write it without the colour depth.
    if (screenWidth > 0 && size == UnchosenResolution) size = "800x600";
    // The file may contain the word "Prompt" instead of a resolution. The user is then asked for a resolution
    // at the next start. Only replace this word if he has chosen a resolution now.
    file.GetItemString("System", "Resolution", present);
    const bool isNewSize = screenWidth != before.screenWidth || screenHeight != before.screenHeight ||
                           (screenWidth > 0 && colourDepth != before.colourDepth);
    if (isNewSize && (screenWidth > 0 || present.ToInt() > 0))
        file.SetItemString("System", "Resolution", size);
    if (windowed != before.windowed)
        file.SetItemString("System", "Location", windowed ? "Windowed" : "Custom");
    if (doubleBuffered != before.doubleBuffered) file.SetItemInt("System", "Buffers", doubleBuffered ? 2 : 1);
}

} // namespace ambrel
